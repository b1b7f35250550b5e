namespace Morvane.Game.Tests.Services;

public class ReviewTests
{
    /// <summary>What the player does, and whether the question may come again after some days.</summary>
    [Theory]
    [InlineData("key escape", "6 no, 8 yes")]
    [InlineData("tap Star4; tap Rate; wait 1; tap OK", "8 no, 40 no")]
    public void Players_are_asked_again_only_if_they_gave_no_answer(string taps, string later)
    {
        using var pilot = Play.Home();
        pilot.Do("open AskForReview", "wait 1");
        pilot.Do(taps.Split("; "));
        var start = pilot.App.Clock.UtcNow;
        foreach (var (days, asked) in later.Split(", ").Select(part => part.Split(' ')).Select(part => (int.Parse(part[0]), part[1] == "yes")))
        {
            pilot.Do($"clock {start.AddDays(days):yyyy-MM-dd HH:mm}");
            Assert.Equal(asked, AskForReviewManager.Instance.CanShowAskForReview);
        }
    }

    [Fact]
    public void All_stars_lead_to_where_the_game_is_sold()
    {
        using var pilot = Play.Home();
        MorvaneGame.Settings.StorePage = "https://example.org/morvane";
        pilot.Do("open AskForReview", "wait 1", "tap Star5", "tap Rate");
        Assert.Equal("https://example.org/morvane", pilot.App.Device.OpenedLink);
    }
}
