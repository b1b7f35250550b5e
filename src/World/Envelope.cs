using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Morvane.Base;

namespace Morvane.World;

/// <summary>A request in the form in which the game sends it: a flat JSON object of strings, with an id, a time and a signature.</summary>
/// <remarks>
/// The signature only proves that the message is undamaged. It doesn't prove who has sent it, as anybody can read the salt from the game's files.
/// </remarks>
public sealed class Envelope
{
    /// <summary>Maximum number of characters in a message. Real messages are far shorter.</summary>
    private const int MaxLength = 1 << 16;

    /// <summary>Maximum number of characters in the name of a request. All existing names are shorter.</summary>
    private const int MaxRequestNameLength = 40;

    private const string SignaturePrefix = ",\"request_signature\":\"", MessageEnd = "\"}";
    private const int SignatureLength = 40;

    /// <summary>Number of characters from the start of <see cref="SignaturePrefix"/> to the end of the message.</summary>
    private static readonly int _trailerLength = SignaturePrefix.Length + SignatureLength + MessageEnd.Length;

    private readonly Dictionary<string, string?> _valuesByName;

    private Envelope(Dictionary<string, string?> valuesByName, string signature)
    {
        _valuesByName = valuesByName;
        Signature = signature;
    }

    public string RequestName => this["request"];
    public string Id => this["request_id"];
    public string Signature { get; }

    /// <summary>Value of a member; empty if it is missing.</summary>
    public string this[string name] => _valuesByName.GetValueOrDefault(name) ?? "";

    /// <param name="id">Number of the request. The response contains the same number.</param>
    /// <param name="parameters">
    /// Parameters of the request, in the order in which they are written. Their names must differ from those of the envelope's own members.
    /// </param>
    /// <param name="time">The player's local time.</param>
    public static string CreateMessage(string request, int id, IEnumerable<KeyValuePair<string, string?>> parameters, DateTime time, string salt)
    {
        OrderedDictionary<string, string?> members = new() { { "request", request } };
        foreach (var (key, value) in parameters)
            members.Add(key, value);
        members.Add("request_id", id.ToString(CultureInfo.InvariantCulture));
        members.Add("request_time", time.ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture));
        members.Add("request_signature", Sha1.ComputeHex(Json.WriteMap(members) + salt));
        return Json.WriteMap(members);
    }

    /// <summary>Whether the text has the length and the ending of a message. Doesn't verify the signature.</summary>
    public static bool IsWellFormed(string text) => text.Length > _trailerLength && text.Length <= MaxLength
        && text.EndsWith(MessageEnd, StringComparison.Ordinal) && text.AsSpan(text.Length - _trailerLength).StartsWith(SignaturePrefix);

    /// <summary>Signs a message again, in case the game's salt was corrected after the message was stored.</summary>
    public static string ReplaceSignature(string salt, string text) =>
        text[..^(SignatureLength + MessageEnd.Length)] + ComputeSignature(text, salt) + MessageEnd;

    /// <param name="text">A text for which <see cref="IsWellFormed"/> is true.</param>
    public static string GetSignature(string text) => text.Substring(text.Length - MessageEnd.Length - SignatureLength, SignatureLength);

    private static string ComputeSignature(string text, string salt) => Sha1.ComputeHex(text[..^_trailerLength] + "}" + salt);

    /// <returns>Null if the text is damaged, too long or no message at all.</returns>
    public static Envelope? Read(string text, string salt)
    {
        if (!IsWellFormed(text))
            return null;
        var signature = GetSignature(text);
        var expectedSignature = ComputeSignature(text, salt);
        if (!CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(expectedSignature), Encoding.UTF8.GetBytes(signature)))
            return null;
        var members = ParseMembers(text);
        if (members is null)
            return null;
        var hasValidName = members.GetValueOrDefault("request") is { Length: <= MaxRequestNameLength };
        var hasValidId = int.TryParse(members.GetValueOrDefault("request_id"), CultureInfo.InvariantCulture, out _);
        return hasValidName && hasValidId ? new(members, signature) : null;
    }

    /// <returns>Null unless the text is a JSON object whose members are strings or null, and have different names.</returns>
    private static Dictionary<string, string?>? ParseMembers(string text)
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
                var isStringOrNull = reader.Read() && reader.TokenType is JsonTokenType.String or JsonTokenType.Null;
                if (!isStringOrNull || !members.TryAdd(name, reader.GetString()))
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
