using System.Security.Cryptography;

namespace Morvane.World.Tests;

/// <summary>What the keeper of a world writes wrongly he hears of, and not his players.</summary>
public sealed class SettingsTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("world").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    private string? SlipIn(IReadOnlyList<Announcement> announcements, IReadOnlyList<IdentityProvider> providers)
    {
        try
        {
            new GameWorld(new()
            {
                DataFile = Path.Combine(_folder, "world.db"), Salt = Guest.Salt, Announcements = announcements, IdentityProviders = providers,
            }).Dispose();
            return null;
        }
        catch (InvalidDataException error)
        {
            return error.Message;
        }
    }

    [Theory]
    [InlineData(null, "snow", "announcement_gift_title", "coins", 100)]
    [InlineData(null, "snow", "announcement_news_title", "", 0)]
    [InlineData("gives \"coin\"", "snow", "announcement_gift_title", "coin", 100)]
    [InlineData("gives 0 of \"coins\"", "snow", "announcement_gift_title", "coins", 0)]
    [InlineData("gives 100 of \"\"", "snow", "announcement_gift_title", "", 100)]
    [InlineData("says \"announcement_gift_titel\"", "snow", "announcement_gift_titel", "coins", 100)]
    [InlineData("says \"\"", "snow", null, "", 0)]
    [InlineData("id \"\"", "", "announcement_news_title", "", 0)]
    [InlineData("id \"hello\"", "hello", "announcement_news_title", "", 0)]
    [InlineData("id \"first\"", "first", "announcement_news_title", "", 0)]
    public void Announcements(string? slip, string id, string? title, string gift, int amount)
    {
        var first = new Announcement("first", "announcement_news_title");
        var told = SlipIn([first, new(id, title!, "announcement_gift_desc", gift, amount)], []);
        Assert.Equal(slip is null, told is null);
        Assert.Contains(slip ?? "", told ?? "");
    }

    [Theory]
    [InlineData(null, "google", true)]
    [InlineData("\"gogle\"", "gogle", true)]
    [InlineData("A key of the identity provider google", "google", false)]
    public void Identity_providers(string? slip, string name, bool hasKey)
    {
        using var key = RSA.Create(2048);
        var told = SlipIn([], [new()
        {
            Name = name, Issuer = "https://accounts.example", Audience = "morvane", Keys = [hasKey ? key.ExportSubjectPublicKeyInfoPem() : "no key at all"],
        }]);
        Assert.Equal(slip is null, told is null);
        Assert.Contains(slip ?? "", told ?? "");
    }
}
