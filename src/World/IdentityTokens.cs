using System.Buffers.Text;
using System.Security.Cryptography;
using System.Text;
using Morvane.Base;

namespace Morvane.World;

/// <summary>An external service with which players can sign in.</summary>
public sealed record IdentityProvider
{
    /// <summary>"apple" or "google".</summary>
    public string Name { get; init; } = "";

    /// <summary>How the provider names itself in the "iss" claim of its tokens.</summary>
    public string Issuer { get; init; } = "";

    /// <summary>Client id under which this game is registered with the provider. It is the "aud" claim of the tokens.</summary>
    public string Audience { get; init; } = "";

    /// <summary>Public keys of the provider in PEM format, to verify the signatures of its tokens.</summary>
    public List<string> Keys { get; init; } = [];
}

/// <summary>Verifies the signed tokens of identity providers: the user, the game and the time of expiry.</summary>
/// <param name="providers">Identity providers whose tokens are accepted.</param>
/// <param name="ownKey">Key for tokens that the server itself issues. Null if it must not issue any.</param>
internal sealed class IdentityTokens(IReadOnlyList<IdentityProvider> providers, byte[]? ownKey)
{
    private const string OwnIssuer = "morvane";

    private static readonly TimeSpan _ownTokenLifetime = TimeSpan.FromDays(30);

    /// <summary>Validates the settings when the server starts, as a mistake would keep players from signing in.</summary>
    /// <exception cref="InvalidDataException">A provider is invalid.</exception>
    public static void Validate(IReadOnlyList<IdentityProvider> providers)
    {
        foreach (var one in providers)
        {
            if (one.Name is not ("apple" or "google") || one.Issuer.Length == 0 || one.Audience.Length == 0 || one.Keys.Count == 0)
                throw new InvalidDataException(
                    $"The identity provider \"{one.Name}\" must be named \"apple\" or \"google\", and needs Issuer, Audience and Keys");
            try
            {
                one.Keys.ForEach(static key => IsSignedBy(key, [], []));
            }
            catch (Exception error) when (error is ArgumentException or CryptographicException)
            {
                throw new InvalidDataException($"A key of the identity provider {one.Name} isn't a valid PEM text: {error.Message}", error);
            }
        }
    }

    public bool IsValid(string provider, string subject, string token, DateTime now)
    {
        if (subject.Length == 0 || token.Split('.') is not [var head, var body, var signature] || !JsonData.TryParse(Decode(body), out var claims)
            || claims["sub"].Text != subject || !(claims["exp"].Double >= (now - DateTime.UnixEpoch).TotalSeconds))
            return false;
        var (signed, signatureBytes) = (Encoding.ASCII.GetBytes($"{head}.{body}"), DecodeBytes(signature));
        if (claims["iss"].Text == OwnIssuer)
            return ownKey is not null && claims["aud"].Text == provider
                && CryptographicOperations.FixedTimeEquals(HMACSHA256.HashData(ownKey, signed), signatureBytes);
        return providers.Any(known => known.Name == provider && known.Issuer == claims["iss"].Text && known.Audience == claims["aud"].Text
            && known.Keys.Any(key => IsSignedBy(key, signed, signatureBytes)));
    }

    private static bool IsSignedBy(string key, byte[] signed, byte[] signature)
    {
        using var rsa = RSA.Create();
        rsa.ImportFromPem(key);
        return rsa.VerifyData(signed, signature, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1);
    }

    /// <summary>Whether the server issues tokens to players who only enter a name.</summary>
    public bool CanIssue => ownKey is not null;

    /// <summary>Issues a token to a player who only enters a name. Null if that isn't allowed.</summary>
    public (string Subject, string Token)? Issue(string provider, string name, DateTime now)
    {
        if (ownKey is null)
            return null;
        var subject = Convert.ToHexStringLower(HMACSHA256.HashData(ownKey, Encoding.UTF8.GetBytes($"{provider} {name}")))[..24];
        var expiry = (long)(now + _ownTokenLifetime - DateTime.UnixEpoch).TotalSeconds;
        var claims = $$"""{"iss":"{{OwnIssuer}}","aud":{{Json.Write(provider)}},"sub":"{{subject}}","exp":{{expiry}}}""";
        var text = $"{Encode("{}")}.{Encode(claims)}";
        return (subject, $"{text}.{Base64Url.EncodeToString(HMACSHA256.HashData(ownKey, Encoding.ASCII.GetBytes(text)))}");
    }

    private static string Encode(string text) => Base64Url.EncodeToString(Encoding.UTF8.GetBytes(text));
    private static string Decode(string text) => Encoding.UTF8.GetString(DecodeBytes(text));
    private static byte[] DecodeBytes(string text) => Base64Url.IsValid(text) ? Base64Url.DecodeFromChars(text) : [];
}
