using System.Diagnostics;

namespace Morvane.Server.Tests;

public sealed class SettingsTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory().FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    [Theory]
    [InlineData("""{ "Certifcate": "fullchain.pem" }""", "Certifcate")]
    [InlineData("""{ "Port": 99999 }""", "Port can't be 99999")]
    [InlineData("""{ "Proxies": ["nginx"] }""", "nginx")]
    [InlineData("""{ "Address": "games.example.org" }""", "wss://example.org:8443")]
    [InlineData("""{ "IdentityProviders": [{ "Name": "google", "Isuer": "https://accounts.example" }] }""", "Isuer")]
    [InlineData("""{ "Port": 443, }""", "server.json")]
    public void A_slip_is_named(string settings, string named)
    {
        File.WriteAllText(Path.Combine(_folder, "server.json"), settings);
        Assert.Contains(named, Assert.Throws<InvalidDataException>(() => ServerSettings.Load(_folder, Assert.Fail)).Message);
    }

    /// <summary>Whatever it would keep from players, or give them wrongly, stops the world: see its own tests.</summary>
    [Fact]
    public void What_is_odd_about_an_announcement_is_named_and_stops_nobody()
    {
        File.WriteAllText(Path.Combine(_folder, "server.json"),
            """{ "Announcements": [{ "id": "snow", "title": "announcement_news_title", "note": "Off again in March" }] }""");
        var told = new List<string>();
        Assert.Equal("snow", Assert.Single(ServerSettings.Load(_folder, told.Add).Announcements).id);
        Assert.Collection(told, static line => Assert.Contains("has note", line), static line => Assert.Contains("snow has no description", line));
    }

    /// <summary>Not what a container system says of services, of which one is called "morvane" and one "morvane-web".</summary>
    [Fact]
    public void A_slip_in_the_environment_is_named()
    {
        using var server = Process.Start(new ProcessStartInfo("dotnet", [Path.Combine(AppContext.BaseDirectory, "Morvane.Server.dll"), _folder])
        {
            RedirectStandardError = true,
            Environment =
            {
                ["MORVANE_SERVICE_HOST"] = "10.0.0.7", ["MORVANE_SERVICE_PORT"] = "8443", ["MORVANE_SERVICE_PORT_GAMES"] = "8443",
                ["MORVANE_PORT"] = "tcp://10.0.0.7:8443", ["MORVANE_PORT_8443_TCP"] = "tcp://10.0.0.7:8443", ["MORVANE_PORT_8443_TCP_PROTO"] = "tcp",
                ["MORVANE_PORT_8443_TCP_PORT"] = "8443", ["MORVANE_PORT_8443_TCP_ADDR"] = "10.0.0.7",
                ["MORVANE_WEB_SERVICE_HOST"] = "10.0.0.8", ["MORVANE_WEB_PORT"] = "tcp://10.0.0.8:80",
                ["MORVANE_PLAYMONY"] = "true",
            },
        })!;
        Assert.Contains("MORVANE_PLAYMONY", server.StandardError.ReadToEnd());
    }

    [Fact]
    public void What_the_operator_says_goes_before_what_came_with_the_program()
    {
        File.WriteAllText(Path.Combine(_folder, "server.json"), """{ "Port": 444, "People": false }""");
        var settings = ServerSettings.Load(_folder, Assert.Fail);
        Assert.Equal((444, false, true, Path.Combine(_folder, "world.db")), (settings.Port, settings.People, settings.PlayMoney, settings.DataFile));
    }
}
