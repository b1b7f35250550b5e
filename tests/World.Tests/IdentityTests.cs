using System.Buffers.Text;
using System.Security.Cryptography;
using System.Text;

namespace Morvane.World.Tests;

public sealed class IdentityTests : IDisposable
{
    private static readonly DateTime Now = new(2026, 12, 23, 12, 0, 0, DateTimeKind.Utc);

    private readonly RSA _provider = RSA.Create(2048);

    public void Dispose() => _provider.Dispose();

    [Theory]
    [InlineData(true)]
    [InlineData(false, "apple")]
    [InlineData(false, "google", "Mallory")]
    [InlineData(false, "google", "Mira", "https://accounts.example")]
    [InlineData(false, "google", "Mira", "https://id.example", "another game")]
    [InlineData(false, "google", "Mira", "https://id.example", "tiles", -1)]
    [InlineData(false, "google", "Mira", "https://id.example", "tiles", 60, true)]
    public void Identity_tokens_must_be_signed_and_current_and_match_provider_user_and_game(bool isGood, string provider = "google",
        string subject = "Mira", string issuer = "https://id.example", string audience = "tiles", int secondsLeft = 60, bool isForged = false)
    {
        using var forger = RSA.Create(2048);
        var tokens = new IdentityTokens(
        [
            new() { Name = "apple", Issuer = "https://apple.example", Audience = "tiles", Keys = [forger.ExportSubjectPublicKeyInfoPem()] },
            new() { Name = "google", Issuer = "https://id.example", Audience = "tiles", Keys = [_provider.ExportSubjectPublicKeyInfoPem()] },
        ], signingKey: null);
        var expires = (long)(Now.AddSeconds(secondsLeft) - DateTime.UnixEpoch).TotalSeconds;
        var text = $"{Encode("""{"alg":"RS256"}""")}.{Encode($$"""{"iss":"{{issuer}}","aud":"{{audience}}","sub":"Mira","exp":{{expires}}}""")}";
        var signature = (isForged ? forger : _provider).SignData(Encoding.ASCII.GetBytes(text), HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1);
        Assert.Equal(isGood, tokens.IsValid(provider, subject, $"{text}.{Base64Url.EncodeToString(signature)}", Now));
    }

    private static string Encode(string text) => Base64Url.EncodeToString(Encoding.UTF8.GetBytes(text));
}
