using System.Globalization;
using System.Numerics;
using System.Runtime.CompilerServices;
using Morvane.Base;
using Morvane.Game.DevTools;
using Morvane.Rules;

namespace Morvane.Game.Tests;

/// <summary>
/// Plays many levels in a row, only by taps. The long tests are explicit: <c>dotnet test tests/Game.Tests -- xUnit.Explicit=only</c>.
/// </summary>
public sealed class LongPlayTests(ITestOutputHelper output) : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartWithAdsAndNews();

    private static PlayerProfileData Profile => DataStores.Profile.selfPlayerProfileData;
    private static int ReportedWinCount => Requests.Sent.Count(request => request.StartsWith(PlayerProgressAPI.LevelCompleteRequest));

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void The_first_three_levels_can_be_won_and_each_is_recorded_once() => WinLevels(3);

    [Fact(Explicit = true)]
    public void Two_hundred_levels_can_be_won_and_each_is_recorded_once() => WinLevels(200);

    /// <summary>The pictures have to be checked by eye: artifacts/groups.png has a row for each combination of test groups.</summary>
    [Fact(Explicit = true)]
    public void A_level_a_loss_and_a_result_can_be_drawn_in_all_test_groups()
    {
        var sheet = new ContactSheet(columns: 4);
        var player = new LevelPlayer(_pilot);
        _pilot.Execute("wait for playing 20", "reach 40");
        for (var group = 0; group < TestGroups.CombinationCount; group++)
        {
            _pilot.RestartInGroups(group);
            output.WriteLine(_pilot.Execute("home", "groups")!);
            // Not every level has question mark tiles.
            do
                _pilot.Execute($"level {Progress.LastAvailableLevel + 1}", "wait 1");
            while (ABTests.ShouldUseQuestionMarkTiles && !MorvaneBoardManager.Instance!.levelLoader.AllTiles.Any(static tile => tile.IsQuestionMarkTile));
            player.CloseAd();
            _pilot.Execute("wait for playing 20", "wait 1");
            sheet.Add(_pilot.TakeScreenshot());
            _pilot.Execute("lose", "wait 1");
            sheet.Add(_pilot.TakeScreenshot());
            _pilot.Execute("wait 1");
            player.CloseAd();
            _pilot.Execute("wait for NoMoreMoves 5", "wait 1");
            sheet.Add(_pilot.TakeScreenshot());
            _pilot.Execute("autoplay", "wait 1");
            if (!ScreensManager.IsNothingOpen)
                _pilot.Execute("key escape", "wait 0.5");
            sheet.Add(_pilot.TakeScreenshot());
        }
        using var drawn = sheet.Draw();
        var artifacts = Directory.CreateDirectory(Path.Combine(Path.GetDirectoryName(GetSourcePath())!, "../../artifacts"));
        drawn.Save($"{artifacts}/groups.png");

        static string GetSourcePath([CallerFilePath] string here = "") => here;
    }

    /// <summary>Starts as a new player, always continues with the level button, and changes the A/B test groups now and then.</summary>
    private void WinLevels(int levelCount)
    {
        const int LevelsPerCombination = 25;
        for (var level = 1; level <= levelCount; level++)
        {
            if (level % LevelsPerCombination == 0)
            {
                _pilot.RestartInGroups(level / LevelsPerCombination);
                _pilot.Execute("home");
            }
            if (level > 1)
                new LevelPlayer(_pilot).StartNextLevel();
            _pilot.Execute("wait for playing 20");
            Assert.Equal((level, level), (Progress.CurrentlyPlayingLevel, Progress.LastAvailableLevel));
            var wisdom = Inventory.Wisdom;
            var previousWinCount = ReportedWinCount;
            output.WriteLine($"level {level}: {_pilot.Execute("autoplay")}");
            Assert.Equal((level, level, 1, level + 1),
                (Profile.levelsCompleted, Profile.gamesPlayed, ReportedWinCount - previousWinCount, Progress.LastAvailableLevel));
            Assert.True(Inventory.Wisdom > wisdom);
            Assert.Null(Progress.LoadCurrentLevelState());
        }
    }

    [Fact(Explicit = true)]
    public void All_daily_challenges_of_a_month_can_be_won_and_bring_a_trophy()
    {
        _pilot.Execute("level 20", "wait for playing 20");
        for (var day = 1; day <= 30; day++)
        {
            _pilot.Execute(string.Create(CultureInfo.InvariantCulture, $"daily 2025-11-{day:00}"));
            output.WriteLine($"day {day}: {_pilot.Execute("autoplay")}");
            Assert.Equal((day, day, day, day == 30 ? 1 : 0),
                (Profile.dailyChallengesCompleted, Profile.gamesPlayed, ReportedWinCount, Profile.trophiesWon));
        }
    }

    [Fact]
    public void The_next_level_can_be_won_after_20_seconds_of_random_input() => PlayRandomly(20, seed: 1);

    [Theory(Explicit = true)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    [InlineData(6)]
    public void The_next_level_can_be_won_after_ten_minutes_of_random_input(int seed) => PlayRandomly(600, seed);

    /// <summary>
    /// Plays with random taps, boosters, the back key, other window sizes, and time in the background. Afterwards it must be possible to win the next
    /// level.
    /// </summary>
    private void PlayRandomly(float seconds, int seed)
    {
        var random = new RandomSource(seed);
        _pilot.Execute("reach 6", "level 6", "wait for playing 20");
        while (seconds > 0)
        {
            // A random tap has confirmed the exit dialog.
            if (_pilot.App.QuitRequested)
                _pilot.Restart();
            var app = _pilot.App;
            switch (random.Range(0, 40))
            {
                case 0:
                    _pilot.Execute("key escape");
                    break;
                case 1:
                    _pilot.Execute($"size {random.Range(300, 2000)}x{random.Range(400, 1500)}");
                    break;
                case 2:
                    app.SetBackground(true);
                    _pilot.RunFrame();
                    // The game restarts if it was in the background for long.
                    _pilot.Execute($"clock +{random.Range(0, 10) * random.Range(0, 10)}m");
                    app.SetBackground(false);
                    break;
                case 3 when Gameplay.playerIsInGameplay && !MorvaneBoardManager.ArePicksBlocked:
                    MorvaneBoardManager.Instance!.GameFunctionTriggered((E_BoosterName)random.Range(0, 3), E_BoosterOrigin.inventory, 0);
                    break;
                default:
                    Tap(random.Range(0, 3) > 0 ? FindFreeTile() : null);
                    break;
            }
            for (var pause = random.Range(0.05f, 0.4f); pause > 0 && !app.QuitRequested; seconds -= 1 / 60f)
                pause -= _pilot.RunFrame();
        }
        if (_pilot.App.QuitRequested)
            _pilot.Restart();
        // An ad may be asking whether to close it.
        if (_pilot.Screen.Find("LeaveAd") is not null)
            _pilot.Execute("tap LeaveAd");
        _pilot.Execute("size 540x1170", "wait for GameDashboard 20", "wait 10");
        // A level may be open, or about to start.
        if (Gameplay.Status is not (E_GameplayStatus.none or E_GameplayStatus.finished))
            _pilot.Execute("autoplay");
        new LevelPlayer(_pilot).StartNextLevel();
        var next = Progress.LastAvailableLevel;
        output.WriteLine($"level {next}: {_pilot.Execute("autoplay")}");
        Assert.Equal(next + 1, Progress.LastAvailableLevel);

        void Tap(SceneObject? thing)
        {
            var app = _pilot.App;
            app.Pointer.Press(thing is not null ? app.Camera.WorldToScreen(thing.Position)
                : app.Camera.ScreenSize * new Vector2(random.Fraction, random.Fraction));
            _pilot.RunFrame();
            app.Pointer.Release(app.Pointer.ScreenPosition);
        }

        SceneObject? FindFreeTile() => MorvaneBoardManager.Instance?.levelLoader.AllTiles.FindAll(tile => tile.IsUncovered) is { Count: > 0 } free
            ? free[random.Range(0, free.Count)].Object : _pilot.Screen.Find("PlayButton") ?? _pilot.Screen.Find("LevelButton");
    }
}
