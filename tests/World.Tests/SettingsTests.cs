/*
 * Starts a server with one questionable setting at a time and checks whether it refuses to start
 * with a message that names the mistake. Both tests hand their settings to GetStartError, which
 * turns a refusal into a string and a successful start into null. An expected text of null
 * therefore stands for valid settings.
 */
using System.Security.Cryptography;

namespace Morvane.World.Tests;

/// <summary>The server operator must learn of mistakes in the settings when the server starts, before they affect players.</summary>
public sealed class SettingsTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("world").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    /// <summary>Starts a server with these settings. Returns the error message, or null if they are valid.</summary>
    private string? GetStartError(IReadOnlyList<Announcement> announcements, IReadOnlyList<IdentityProvider> providers)
    {
        try
        {
            // A server that does start is disposed at once, so that its file is closed before the
            // folder is deleted.
            new GameWorld(new()
            {
                DataFile = Path.Combine(_folder, "world.db"), SignatureSalt = TestClient.Salt, Announcements = announcements, IdentityProviders = providers,
            }).Dispose();
            return null;
        }
        catch (InvalidDataException error)
        {
            // Only this exception type counts as a complaint about the settings. Any other one
            // passes through and fails the test.
            return error.Message;
        }
    }

    [Theory]
    [InlineData(null, "snow", "announcement_gift_title", "coins", 100)]
    [InlineData(null, "snow", "announcement_news_title", "", 0)]
    [InlineData("gift_type \"coin\", which", "snow", "announcement_gift_title", "coin", 100)]
    [InlineData("gift_type \"coins\", but gift_amount 0", "snow", "announcement_gift_title", "coins", 0)]
    [InlineData("gift_type \"\", but gift_amount 100", "snow", "announcement_gift_title", "", 100)]
    [InlineData("text \"announcement_gift_titel\"", "snow", "announcement_gift_titel", "coins", 100)]
    [InlineData("text \"\"", "snow", null, "", 0)]
    [InlineData("id \"\"", "", "announcement_news_title", "", 0)]
    [InlineData("id \"hello\"", "hello", "announcement_news_title", "", 0)]
    [InlineData("id \"first\"", "first", "announcement_news_title", "", 0)]
    public void Invalid_announcements_keep_the_server_from_starting_and_are_explained(
        string? expected, string id, string? title, string gift, int amount)
    {
        // This announcement is valid by itself. It is there so that the case with the id "first"
        // is a duplicate.
        var first = new Announcement("first", "announcement_news_title");
        var error = GetStartError([first, new(id, title!, "announcement_gift_desc", gift, amount)], []);
        Assert.Equal(expected is null, error is null);
        // For valid settings both sides become empty strings and this check passes, so the one
        // before it is what catches an unexpected error.
        Assert.Contains(expected ?? "", error ?? "");
    }

    [Theory]
    [InlineData(null, "google", true)]
    [InlineData("\"gogle\"", "gogle", true)]
    [InlineData("A key of the identity provider google", "google", false)]
    public void Invalid_identity_providers_keep_the_server_from_starting_and_are_explained(string? expected, string name, bool hasKey)
    {
        // Attributes can only contain constants, so the cases carry a flag and the key is
        // generated here. The server gets just the public half.
        using var key = RSA.Create(2048);
        var error = GetStartError([], [new()
        {
            Name = name, Issuer = "https://accounts.example", Audience = "morvane", Keys = [hasKey ? key.ExportSubjectPublicKeyInfoPem() : "no key at all"],
        }]);
        Assert.Equal(expected is null, error is null);
        Assert.Contains(expected ?? "", error ?? "");
    }
}
