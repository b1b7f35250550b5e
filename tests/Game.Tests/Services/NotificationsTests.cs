namespace Morvane.Game.Tests.Services;

public sealed class NotificationsTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartOnDashboard();

    public void Dispose() => _pilot.Dispose();

    private int GiftMessageCount => File.Exists(LogPath)
        ? TestGame.ReadLog(LogPath).Split('\n').Count(static line => line.EndsWith("message Your gift of the day is ready.")) : 0;
    private string LogPath => Path.Combine(_pilot.App.Storage.Home, "logs", "events.log");

    [Fact]
    public void One_notification_is_sent_when_a_gift_becomes_available_in_the_background()
    {
        _pilot.Execute("reach 10", "restart", "wait for dashboard 5", "wait 1", "minimise", "wait 1", "restore", "wait 1");
        // The player has already seen the gift that was available on the dashboard.
        Assert.Equal(0, GiftMessageCount);

        DailyReward.ReceiveDailyReward(Rules.E_RewardType.coin, 5, 1);
        _pilot.Execute("clock +1d", "wait 2");
        Assert.Equal(0, GiftMessageCount);

        DailyReward.ReceiveDailyReward(Rules.E_RewardType.coin, 5, 1);
        _pilot.Execute("wait 1", "minimise", "wait 1", "clock +1d", "wait 3");
        Assert.Equal(1, GiftMessageCount);
    }

    [Fact]
    public void No_notifications_are_sent_if_they_are_switched_off()
    {
        _pilot.Execute("reach 10", "restart", "wait for dashboard 5", "wait 1");
        DailyReward.ReceiveDailyReward(Rules.E_RewardType.coin, 5, 1);
        Settings.TogglePushNotifications();
        _pilot.Execute("wait 1", "minimise", "clock +1d", "wait 3");
        Assert.Equal(0, GiftMessageCount);
    }
}
