using Morvane.Game.DevTools;

namespace Morvane.Game.Tests.Services;

public sealed class FirebaseTests : IDisposable
{
    private readonly string _home = Directory.CreateTempSubdirectory("firebase-").FullName;
    private readonly Pilot _pilot;

    public FirebaseTests()
    {
        File.WriteAllText(_home + "/settings.json", "{\"Development\":true}");
        _pilot = TestGame.StartPart(_ => { }, TestGame.Options with { Home = _home });
    }

    private string LogText => TestGame.ReadLog(_home + "/logs/morvane.log");

    public void Dispose()
    {
        _pilot.Dispose();
        Directory.Delete(_home, true);
    }

    [Fact]
    public void Exception_reports_contain_custom_keys_with_their_latest_values()
    {
        FirebaseManager.CrashlyticsLog("[Test] a crumb");
        FirebaseManager.CrashlyticsCustomKey("coins", "4");
        FirebaseManager.CrashlyticsCustomKey("coins", "5");
        _pilot.App.ReportError(new InvalidOperationException("survived"));
        Assert.Contains("[Test] a crumb\n", LogText);
        Assert.Matches(@"survived\n    with .*coins = 5", LogText);
        Assert.Throws<PilotException>(() => _pilot.Execute("wait 0"));
    }

    [Fact]
    public async Task Exceptions_can_be_reported_on_another_thread_while_custom_keys_change()
    {
        var others = Task.Run(() =>
        {
            for (var i = 0; i < 300; i++)
                FirebaseManager.LogException(new InvalidOperationException($"failure {i}."));
        }, TestContext.Current.CancellationToken);
        for (var i = 0; !others.IsCompleted; i++)
            FirebaseManager.CrashlyticsCustomKey($"key {i % 100}", $"{i}");
        await others;
        Assert.Contains("failure 299.", LogText);
    }

    [Fact]
    public void Only_exceptions_that_are_always_reported_are_logged_if_crash_collection_is_off()
    {
        FirebaseManager.Instance!.IsCrashReportingEnabled = false;
        FirebaseManager.CrashlyticsLog("crumb");
        FirebaseManager.CrashlyticsCustomKey("key-1", "value-1");
        FirebaseManager.CrashlyticsLogException(new InvalidOperationException("failure"));
        FirebaseManager.LogNoInternetConnectionException(new InvalidOperationException("no_internet_connection"));
        FirebaseManager.LogException(new InvalidOperationException("any"));
        Assert.Equal("no_internet_connection any", string.Join(' ',
            new[] { "crumb", "key-1", "failure", "no_internet_connection", "any" }.Where(text => LogText.Contains(text))));
    }

    [Fact]
    public void Uploaded_developer_logs_contain_only_the_newest_lines_and_no_secrets()
    {
        _pilot.App.Preferences.Set(APIManager.PLAYER_ALREADY_REGISTERED_FLAG, "100007");
        _pilot.App.Preferences.Set("volume", "0.5");
        DebugUploader.ActivateLogsLimit = true;
        DebugUploader.Initialize();
        DebugUploader.Initialize();
        var lines = DebugUploader.ParseLogsAndClean();
        Assert.Contains("volume = 0.5", lines);
        Assert.DoesNotContain("100007", lines);

        for (var i = 0; i <= 100; i++)
            Morvane.Player.Log.Warning($"number {i};");
        lines = DebugUploader.ParseLogsAndClean();
        Assert.Equal((false, true, true), (lines.Contains("number 0;"), lines.Contains("number 1;"), lines.Contains("[Warning]")));
        DebugUploader.RegisteringLogEvents(false);
        FirebaseManager.CrashlyticsLog("later");
        Assert.Equal("[]", DebugUploader.ParseLogsAndClean());
    }

    [Fact]
    public void The_push_token_is_passed_on_only_after_the_services_have_started()
    {
        var services = FirebaseManager.Instance!;
        services.EnablePushNotifications();
        _pilot.Execute("wait 1");
        Assert.DoesNotContain("token", LogText);
        services.StartFirebase();
        services.EnablePushNotifications();
        _pilot.Execute("wait 0.1");
        Assert.True(services.initialized);
        Assert.Single(LogText.Split('\n'), line => line.Contains("Passed on a new token"));

        Settings.firebaseToken = services.PushNotifications.DeviceToken;
        services.PushNotifications.Register();
        Assert.Single(LogText.Split('\n'), line => line.Contains("The token is known"));
        Assert.DoesNotContain(services.PushNotifications.DeviceToken, LogText);
    }
}
