using System.Buffers.Text;
using System.Security.Cryptography;
using System.Text;
using Morvane.Base;

namespace Morvane.World;

/// <summary>An external service with which players can sign in.</summary>
public sealed record IdentityProvider
{
    /// <summary>Name of the provider: "apple" or "google".</summary>
    public string Name { get; init; } = "";

    /// <summary>How the provider names itself in the "iss" claim of its tokens.</summary>
    public string Issuer { get; init; } = "";

    /// <summary>Client id under which this game is registered with the provider. It is the "aud" claim of the tokens.</summary>
    public string Audience { get; init; } = "";

    /// <summary>Public keys of the provider in PEM format, to verify the signatures of its tokens.</summary>
    public List<string> Keys { get; init; } = [];
}

/// <summary>Verifies tokens from identity providers: their signature, their expiry time, and that they were issued for this user and this game.</summary>
/// <param name="providers">Identity providers whose tokens are accepted.</param>
/// <param name="signingKey">Key for tokens that the server itself issues. Null if it must not issue any.</param>
internal sealed class IdentityTokens(IReadOnlyList<IdentityProvider> providers, byte[]? signingKey)
{
    private const string ServerIssuer = "morvane";

    private static readonly TimeSpan _issuedTokenLifetime = TimeSpan.FromDays(30);

    /// <summary>Validates the settings when the server starts, as a mistake would keep players from signing in.</summary>
    /// <exception cref="InvalidDataException">A provider is invalid.</exception>
    public static void ValidateProviders(IReadOnlyList<IdentityProvider> providers)
    {
        foreach (var provider in providers)
        {
            if (provider.Name is not ("apple" or "google") || provider.Issuer.Length == 0 || provider.Audience.Length == 0 || provider.Keys.Count == 0)
                throw new InvalidDataException(
                    $"The identity provider \"{provider.Name}\" must be named \"apple\" or \"google\", and needs Issuer, Audience and Keys");
            try
            {
                provider.Keys.ForEach(static key => IsSignedBy(key, [], []));
            }
            catch (Exception error) when (error is ArgumentException or CryptographicException)
            {
                throw new InvalidDataException($"A key of the identity provider {provider.Name} isn't a valid PEM text: {error.Message}", error);
            }
        }
    }

    /// <param name="subject">The provider's id of the user.</param>
    /// <param name="token">A JSON Web Token: three parts, separated by dots.</param>
    public bool IsValid(string providerName, string subject, string token, DateTime now)
    {
        if (token.Split('.') is not [var head, var body, var signature] || !JsonData.TryParse(DecodeBase64UrlText(body), out var claims))
            return false;
        var isForUser = subject.Length > 0 && claims["sub"].Text == subject;
        // The expiry time is 0 if it is missing.
        var isCurrent = claims["exp"].Double >= (now - DateTime.UnixEpoch).TotalSeconds;
        if (!isForUser || !isCurrent)
            return false;

        var issuer = claims["iss"].Text;
        var audience = claims["aud"].Text;
        var signedBytes = Encoding.ASCII.GetBytes($"{head}.{body}");
        var signatureBytes = DecodeBase64Url(signature);
        if (issuer == ServerIssuer)
            return audience == providerName && IsSignedByServer(signedBytes, signatureBytes);
        return providers.Any(provider => provider.Name == providerName && provider.Issuer == issuer && provider.Audience == audience
            && provider.Keys.Any(key => IsSignedBy(key, signedBytes, signatureBytes)));
    }

    private bool IsSignedByServer(byte[] signedBytes, byte[] signature) =>
        signingKey is not null && CryptographicOperations.FixedTimeEquals(HMACSHA256.HashData(signingKey, signedBytes), signature);

    private static bool IsSignedBy(string publicKey, byte[] signedBytes, byte[] signature)
    {
        using var rsa = RSA.Create();
        rsa.ImportFromPem(publicKey);
        return rsa.VerifyData(signedBytes, signature, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1);
    }

    /// <summary>Whether the server issues tokens to players who sign in with just a name.</summary>
    public bool CanIssueTokens => signingKey is not null;

    /// <summary>Issues a token to a player who signs in with just a name. Null if the server doesn't allow that.</summary>
    public (string Subject, string Token)? IssueToken(string providerName, string name, DateTime now)
    {
        if (signingKey is null)
            return null;
        // The same name always results in the same user id.
        var nameHash = HMACSHA256.HashData(signingKey, Encoding.UTF8.GetBytes($"{providerName} {name}"));
        var subject = Convert.ToHexStringLower(nameHash)[..24];
        var expiry = (long)(now + _issuedTokenLifetime - DateTime.UnixEpoch).TotalSeconds;
        var claims = $$"""{"iss":"{{ServerIssuer}}","aud":{{Json.Write(providerName)}},"sub":"{{subject}}","exp":{{expiry}}}""";
        var signedText = $"{EncodeBase64Url("{}")}.{EncodeBase64Url(claims)}";
        var signature = HMACSHA256.HashData(signingKey, Encoding.ASCII.GetBytes(signedText));
        return (subject, $"{signedText}.{Base64Url.EncodeToString(signature)}");
    }

    private static string EncodeBase64Url(string text) => Base64Url.EncodeToString(Encoding.UTF8.GetBytes(text));
    private static string DecodeBase64UrlText(string text) => Encoding.UTF8.GetString(DecodeBase64Url(text));
    private static byte[] DecodeBase64Url(string text) => Base64Url.IsValid(text) ? Base64Url.DecodeFromChars(text) : [];
}
