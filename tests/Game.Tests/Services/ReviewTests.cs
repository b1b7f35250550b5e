namespace Morvane.Game.Tests.Services;

public class ReviewTests
{
    /// <summary>The taps that close the question, and whether it may appear again after the given numbers of days.</summary>
    [Theory]
    [InlineData("key escape", "6 no, 8 yes")]
    [InlineData("tap Star4; tap Rate; wait 1; tap OK", "8 no, 40 no")]
    public void Players_are_asked_for_a_review_again_only_if_they_gave_no_answer(string taps, string expectedByDay)
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("open AskForReview", "wait 1");
        pilot.Execute(taps.Split("; "));
        var start = pilot.App.Clock.UtcNow;
        foreach (var (days, asked) in expectedByDay.Split(", ").Select(part => part.Split(' ')).Select(part => (int.Parse(part[0]), part[1] == "yes")))
        {
            pilot.Execute($"clock {start.AddDays(days):yyyy-MM-dd HH:mm}");
            Assert.Equal(asked, AskForReviewManager.Instance.CanShowAskForReview);
        }
    }

    [Fact]
    public void A_five_star_rating_opens_the_store_page()
    {
        using var pilot = TestGame.StartOnDashboard();
        MorvaneGame.Settings.StorePage = "https://example.org/morvane";
        pilot.Execute("open AskForReview", "wait 1", "tap Star5", "tap Rate");
        Assert.Equal("https://example.org/morvane", pilot.App.Device.LastOpenedLink);
    }
}
