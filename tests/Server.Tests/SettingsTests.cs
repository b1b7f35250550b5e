using System.Diagnostics;

namespace Morvane.Server.Tests;

public sealed class SettingsTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory().FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    [Theory]
    [InlineData("""{ "Certifcate": "fullchain.pem" }""", "Certifcate")]
    [InlineData("""{ "Port": 99999 }""", "Port is 99999")]
    [InlineData("""{ "Proxies": ["nginx"] }""", "nginx")]
    [InlineData("""{ "Address": "games.example.org" }""", "wss://example.org:8443")]
    [InlineData("""{ "OldestVersion": "2" }""", "OldestVersion is \"2\"")]
    [InlineData("""{ "NewestVersion": "v1.3" }""", "NewestVersion is \"v1.3\"")]
    [InlineData("""{ "IdentityProviders": [{ "Name": "google", "Isuer": "https://accounts.example" }] }""", "Isuer")]
    [InlineData("""{ "Port": 443, }""", "server.json")]
    public void Mistakes_in_the_settings_file_are_named_in_the_error(string settings, string named)
    {
        File.WriteAllText(Path.Combine(_folder, "server.json"), settings);
        Assert.Contains(named, Assert.Throws<InvalidDataException>(() => ServerSettingsLoader.Load(_folder, Assert.Fail)).Message);
    }

    /// <summary>With mistakes that affect players, the server doesn't start: see SettingsTests in World.Tests.</summary>
    [Fact]
    public void Minor_mistakes_in_an_announcement_are_reported_without_stopping_the_server()
    {
        File.WriteAllText(Path.Combine(_folder, "server.json"),
            """{ "Announcements": [{ "id": "snow", "title": "announcement_news_title", "note": "Off again in March" }] }""");
        var messages = new List<string>();
        Assert.Equal("snow", Assert.Single(ServerSettingsLoader.Load(_folder, messages.Add).Announcements).id);
        Assert.Collection(messages, static line => Assert.Contains("contains note", line), static line => Assert.Contains("snow has no description", line));
    }

    /// <summary>Variables in which container systems describe services, here "morvane" and "morvane-web", are no mistakes.</summary>
    [Fact]
    public void Misspelled_settings_in_environment_variables_are_reported()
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
    public void Settings_in_server_json_override_those_of_the_program()
    {
        File.WriteAllText(Path.Combine(_folder, "server.json"), """{ "Port": 444, "People": false }""");
        var settings = ServerSettingsLoader.Load(_folder, Assert.Fail);
        Assert.Equal((444, false, true, Path.Combine(_folder, "world.db")), (settings.Port, settings.People, settings.PlayMoney, settings.DataFile));
    }
}
