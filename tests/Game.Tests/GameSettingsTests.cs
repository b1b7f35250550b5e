/*
 * Tests how settings.json changes the settings of the game, and how the server address decides on
 * the home folder and the device id. Each test writes its own settings or creates them in memory,
 * then compares what GameSettings derives from them.
 */
namespace Morvane.Game.Tests;

public sealed class GameSettingsTests
{
    /// <summary>
    /// Names are case-sensitive: liveServer is reported as invalid and not applied, just like the
    /// unknown name Server. JSON that breaks off leaves the defaults in place, with an empty
    /// invalid name and one reported failure.
    /// </summary>
    [Theory]
    [InlineData("{}", false, "")]
    [InlineData("{\"liveServer\":\"wss://example.org:8443\"}", false, "", "liveServer")]
    [InlineData("{\"Server\":\"wss://example.org:8443\"}", false, "", "Server")]
    [InlineData("{\"Development\":true,\"LiveServer\":\"wss://example.org:8443\"}", true, "wss://example.org:8443")]
    [InlineData("{\"Development\":true,", false, "", "")]
    public void The_home_folder_can_override_settings_and_mistakes_are_reported(string ownSettings, bool development, string server, string? invalidName = null)
    {
        using var app = new App(TestGame.Options with { SimulatedStartTime = DateTime.UnixEpoch });
        var errorCount = 0;
        app.Failed += _ => errorCount++;
        // The folder must exist, because File.WriteAllText creates only the file.
        Directory.CreateDirectory(app.Storage.Home);
        File.WriteAllText(app.Storage.Home + "/settings.json", ownSettings);
        var settings = GameSettings.Load(app);
        // Only the damaged case ends with a comma, so that is the one case in which an error is
        // expected. The salt has 24 elements in all cases, though none of the texts sets it.
        Assert.Equal((development, server, 24, invalidName, ownSettings.EndsWith(',') ? 1 : 0),
            (settings.Development, settings.LiveServer, settings.Salt.Length, settings.InvalidSettingName, errorCount));
    }

    [Fact]
    public void Each_server_has_its_own_home_folder_and_the_old_shared_one_goes_to_the_last_played_server()
    {
        var defaultHome = Directory.CreateTempSubdirectory().FullName;
        var sharedHome = Path.Combine(defaultHome, "servers", "example.org_443");
        Directory.CreateDirectory(Path.Combine(sharedHome, "logs"));
        try
        {
            // The folder is named after host and port. An address without a port gets 443, the
            // default of wss.
            Assert.Equal(sharedHome, GetHomeFolder("wss://example.org"));
            File.WriteAllText(Path.Combine(sharedHome, "logs", "morvane.log"), "played here");
            // GetHomeFolder writes settings.json anew at each call, so this log is older than the
            // settings and the shared folder stays where it is. With the later time below, the log
            // is newer, and the folder moves to the server in the settings.
            File.SetLastWriteTimeUtc(Path.Combine(sharedHome, "logs", "morvane.log"), DateTime.UtcNow.AddMinutes(-1));
            Assert.False(Directory.Exists(GetHomeFolder("wss://example.org/other")));
            File.SetLastWriteTimeUtc(Path.Combine(sharedHome, "logs", "morvane.log"), DateTime.UtcNow.AddMinutes(1));
            var one = GetHomeFolder("wss://example.org/one");
            Assert.Equal((true, false), (File.Exists(Path.Combine(one, "logs", "morvane.log")), Directory.Exists(sharedHome)));
            // A slash at the end makes no difference to the folder.
            Assert.Equal(one, GetHomeFolder("wss://example.org/one/"));
        }
        finally
        {
            Directory.Delete(defaultHome, recursive: true);
        }

        string GetHomeFolder(string server)
        {
            // With two dollar signs, only double braces insert a value, and the single ones remain
            // part of the JSON.
            File.WriteAllText(Path.Combine(defaultHome, "settings.json"), $$"""{"LiveServer":"{{server}}"}""");
            return GameSettings.GetHomeFolder(new AppOptions { Name = defaultHome })!;
        }
    }

    /// <summary>If all servers got the same device id, one of them could use it to take over the player's account on another.</summary>
    [Theory]
    [InlineData("wss://example.org", "wss://example.org:443/", true)]
    [InlineData("wss://example.org", "wss://example.org:8443", false)]
    [InlineData("wss://example.org/one", "wss://EXAMPLE.org/one/", true)]
    [InlineData("wss://example.org/one", "wss://example.org/two", false)]
    [InlineData("wss://example.org", "", false)]
    public void Each_server_address_gets_its_own_constant_device_id(string one, string other, bool isSame)
    {
        var id = new string('a', 32);
        var here = new GameSettings { LiveServer = one }.GetDeviceId(id);
        var there = new GameSettings { LiveServer = other }.GetDeviceId(id);
        // An explicit default port, capitals in the host and a final slash keep the id the same.
        // Another port, another path or no server at all changes it. The id keeps its 32
        // characters, but must differ from the one passed in.
        Assert.Equal((32, true, isSame), (here.Length, here != id, here == there));
    }
}
