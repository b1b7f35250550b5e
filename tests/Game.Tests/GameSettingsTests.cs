namespace Morvane.Game.Tests;

public sealed class GameSettingsTests
{
    [Theory]
    [InlineData("{}", false, "")]
    [InlineData("{\"Development\":true,\"LiveServer\":\"wss://example.org:8443\"}", true, "wss://example.org:8443")]
    [InlineData("{\"Development\":true,", false, "")]
    public void The_home_folder_can_replace_any_value(string own, bool development, string server)
    {
        using var app = new App(Play.Options with { SteadyClock = DateTime.UnixEpoch });
        var reports = 0;
        app.Failed += _ => reports++;
        Directory.CreateDirectory(app.Storage.Home);
        File.WriteAllText(app.Storage.Home + "/settings.json", own);
        var settings = GameSettings.Load(app);
        Assert.Equal((development, server, 24, own.EndsWith(',') ? 1 : 0), (settings.Development, settings.LiveServer, settings.Salt.Length, reports));
    }
}
