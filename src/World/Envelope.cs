using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Morvane.Base;

namespace Morvane.World;

/// <summary>A message of the game: one flat object of texts, numbered, dated and signed over its own letters.</summary>
/// <remarks>Everybody can read the salt out of the game: a good signature says "not damaged", never who speaks.</remarks>
public sealed class Envelope
{
    /// <summary>No honest message comes near it.</summary>
    private const int Longest = 1 << 16, LongestName = 40;

    private const string SignatureStart = ",\"request_signature\":\"", End = "\"}";
    private const int SignatureLength = 40, Tail = 22 + SignatureLength + 2;

    private readonly Dictionary<string, string?> _members;

    private Envelope(Dictionary<string, string?> members, string signature) => (_members, Signature) = (members, signature);

    public string Request => this["request"];
    public string Id => this["request_id"];
    public string Signature { get; }

    /// <summary>Empty for what did not come.</summary>
    public string this[string name] => _members.GetValueOrDefault(name) ?? "";

    /// <param name="request">Its name.</param>
    /// <param name="id">The answer brings it back.</param>
    /// <param name="parameters">They stand in the message in this order. None of them may take a name of the envelope's own.</param>
    /// <param name="time">That of the player.</param>
    /// <param name="salt">Known to game and server.</param>
    public static string Write(string request, int id, IEnumerable<KeyValuePair<string, string?>> parameters, DateTime time, string salt)
    {
        OrderedDictionary<string, string?> members = new() { { "request", request } };
        foreach (var (key, value) in parameters)
            members.Add(key, value);
        members.Add("request_id", id.ToString(CultureInfo.InvariantCulture));
        members.Add("request_time", time.ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture));
        members.Add("request_signature", Sha1.Hex(Json.WriteMap(members) + salt));
        return Json.WriteMap(members);
    }

    /// <summary>Whether it ends as messages do, whoever has signed it.</summary>
    public static bool IsWellFormed(string text) => text.Length is > Tail and <= Longest && text.EndsWith(End, StringComparison.Ordinal)
        && text.AsSpan(text.Length - Tail).StartsWith(SignatureStart);

    /// <summary>The same message, which a world with this salt takes: the game's may have been corrected since it was written.</summary>
    public static string SignedWith(string salt, string text) => text[..^(SignatureLength + End.Length)] + SignatureOf(text, salt) + End;

    /// <param name="text">Is well formed.</param>
    public static string SignatureIn(string text) => text.Substring(text.Length - End.Length - SignatureLength, SignatureLength);

    private static string SignatureOf(string text, string salt) => Sha1.Hex(text[..^Tail] + "}" + salt);

    /// <returns>None for what is damaged, too long, or no message at all.</returns>
    public static Envelope? Read(string text, string salt)
    {
        if (!IsWellFormed(text))
            return null;
        var signature = SignatureIn(text);
        if (!CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(SignatureOf(text, salt)), Encoding.UTF8.GetBytes(signature)))
            return null;
        return Members(text) is { } members && members.GetValueOrDefault("request") is { Length: <= LongestName }
            && int.TryParse(members.GetValueOrDefault("request_id"), CultureInfo.InvariantCulture, out _)
            ? new(members, signature)
            : null;
    }

    private static Dictionary<string, string?>? Members(string text)
    {
        var members = new Dictionary<string, string?>();
        try
        {
            var reader = new Utf8JsonReader(Encoding.UTF8.GetBytes(text));
            if (!reader.Read() || reader.TokenType != JsonTokenType.StartObject)
                return null;
            while (reader.Read() && reader.TokenType == JsonTokenType.PropertyName)
            {
                var name = reader.GetString()!;
                if (!reader.Read() || reader.TokenType is not (JsonTokenType.String or JsonTokenType.Null) || !members.TryAdd(name, reader.GetString()))
                    return null;
            }
            return reader.TokenType == JsonTokenType.EndObject ? members : null;
        }
        catch (Exception error) when (error is JsonException or InvalidOperationException)
        {
            return null;
        }
    }
}
