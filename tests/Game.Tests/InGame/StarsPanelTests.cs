using Morvane.Rules;

namespace Morvane.Game.Tests.InGame;

public sealed class StarsPanelTests : IDisposable
{
    private readonly Pilot _pilot;
    private StarsPanelUI _panel = null!;

    public StarsPanelTests() => _pilot = TestGame.StartPart(page => _panel = page.AddRect("Stars").Sized(StarsPanelUI.FullWidth, 30).Add<StarsPanelUI>());

    public void Dispose() => _pilot.Dispose();

    private LevelStructure StartLevel(int limitSeconds, int elapsedSeconds = 0)
    {
        var level = new LevelStructure
        {
            timeLimitFor3Stars = limitSeconds, currentStarsWon = 3, elapsedTime = elapsedSeconds, barProgress = 200, progressStarted = true,
        };
        _panel.SetStarsBar(level);
        return level;
    }

    /// <summary>
    /// The third star is lost at the limit, the second one 1.5 times the limit later, and the first one another two times the limit later. Halves are
    /// rounded to even numbers.
    /// </summary>
    [Theory]
    [InlineData(60, 60, 150, 270)]
    [InlineData(1, 1, 3, 5)]
    [InlineData(3, 3, 7, 13)]
    [InlineData(5, 5, 13, 23)]
    public void Each_star_is_lost_when_its_time_is_up(int limitSeconds, int thirdStarSeconds, int secondStarSeconds, int firstStarSeconds)
    {
        foreach (var (time, before, after) in new[] { (thirdStarSeconds, 3, 2), (secondStarSeconds, 2, 1), (firstStarSeconds, 1, 0) })
        {
            var level = StartLevel(limitSeconds, time - 1);
            Assert.Equal(before, level.currentStarsWon);
            _pilot.Wait(1.1f);
            Assert.Equal(after, level.currentStarsWon);
            Assert.Equal(after, StartLevel(limitSeconds, time).currentStarsWon);
        }
    }

    [Fact]
    public void A_star_is_lost_when_the_end_of_the_bar_reaches_it()
    {
        _panel.Show(true);
        _pilot.Wait(0.5f);
        var bar = (UIRect)_panel.Object.Find(Picture.filling_gold.Name)!;
        var leftEnd = bar.WorldBounds.Min.X;
        foreach (var (starNumber, lossSeconds) in new[] { (3, 60), (2, 150), (1, 270) })
        {
            var level = StartLevel(limitSeconds: 60, lossSeconds - 1);
            Assert.True(_pilot.WaitFor(() => level.currentStarsWon < starNumber, 2));
            var star = _panel.Object.Find($"Star{starNumber}")!;
            Assert.Equal(star.Position.X, bar.WorldBounds.Max.X, 0.02f);
            Assert.Equal(leftEnd, bar.WorldBounds.Min.X, 0.001f);
        }
    }

    [Fact]
    public void The_bar_of_stars_only_moves_after_the_first_triple_and_while_the_clock_runs()
    {
        var level = new LevelStructure { timeLimitFor3Stars = 2, currentStarsWon = 3 };
        _panel.SetStarsBar(level);
        _pilot.Wait(5);
        Assert.Equal((StarsPanelUI.FullWidth, 3), (_panel.BarProgress, level.currentStarsWon));

        level.progressStarted = true;
        _panel.SetStarsBar(level);
        _pilot.Wait(1);
        _panel.StopBarProgress();
        var left = _panel.BarProgress;
        _pilot.Wait(5);
        Assert.Equal((left, 3), (_panel.BarProgress, level.currentStarsWon));
    }

    [Fact]
    public void Levels_without_a_time_limit_keep_all_stars() => Assert.Equal(3, StartLevel(0).currentStarsWon);
}
