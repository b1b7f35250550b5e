using System.Globalization;
using System.Numerics;
using System.Runtime.CompilerServices;
using Morvane.Base;
using Morvane.Game.DevTools;
using Morvane.Rules;

namespace Morvane.Game.Tests;

/// <summary>
/// Whole careers, by taps alone. The long ones run when they are asked for: <c>dotnet test tests/Game.Tests -- xUnit.Explicit=only</c>.
/// </summary>
public sealed class LongPlayTests(ITestOutputHelper output) : IDisposable
{
    private readonly Pilot _pilot = Play.Guest();

    private static PlayerProfileData Profile => Stores.Profile.selfPlayerProfileData;
    private static int Reported => Requests.Sent.Count(request => request.StartsWith(PlayerProgressAPI.LevelComplete));

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void A_new_player_wins_the_first_levels() => PlayCareer(3);

    [Fact(Explicit = true)]
    public void A_player_wins_two_hundred_levels() => PlayCareer(200);

    /// <summary>Somebody has to look at them: artifacts/groups.png has a row for each group.</summary>
    [Fact(Explicit = true)]
    public void Players_of_all_groups_leave_pictures_of_a_level_a_loss_and_a_result()
    {
        var (sheet, player) = (new ContactSheet(columns: 4), new LevelPlayer(_pilot));
        _pilot.Do("wait for playing 20", "reach 40");
        for (var group = 0; group < TestGroups.Count; group++)
        {
            _pilot.ComeBackInGroup(group);
            output.WriteLine(_pilot.Do("home", "groups")!);
            // Not every level has tiles that hide what they are.
            do
                _pilot.Do($"level {Progress.LastAvailableLevel + 1}", "wait 1");
            while (ABTests.ShouldUseQuestionMarkTiles && !MorvaneBoardManager.Instance!.levelLoader.AllTiles.Any(static tile => tile.IsQuestionMarkTile));
            player.PassAd();
            _pilot.Do("wait for playing 20", "wait 1");
            sheet.Add(_pilot.Picture());
            _pilot.Do("lose", "wait 1");
            sheet.Add(_pilot.Picture());
            _pilot.Do("wait 1");
            player.PassAd();
            _pilot.Do("wait for NoMoreMoves 5", "wait 1");
            sheet.Add(_pilot.Picture());
            _pilot.Do("autoplay", "wait 1");
            if (!ScreensManager.IsFree)
                _pilot.Do("key escape", "wait 0.5");
            sheet.Add(_pilot.Picture());
        }
        using var drawn = sheet.Draw();
        var artifacts = Directory.CreateDirectory(Path.Combine(Path.GetDirectoryName(Here())!, "../../artifacts"));
        drawn.Save($"{artifacts}/groups.png");

        static string Here([CallerFilePath] string here = "") => here;
    }

    /// <summary>From the first start on, always by the button that leads on, and each week in another group.</summary>
    private void PlayCareer(int levels)
    {
        const int LevelsInAWeek = 25;
        for (var level = 1; level <= levels; level++)
        {
            if (level % LevelsInAWeek == 0)
            {
                _pilot.ComeBackInGroup(level / LevelsInAWeek);
                _pilot.Do("home");
            }
            if (level > 1)
                new LevelPlayer(_pilot).GoOn();
            _pilot.Do("wait for playing 20");
            Assert.Equal((level, level), (Progress.CurrentlyPlayingLevel, Progress.LastAvailableLevel));
            var (wisdom, reported) = (Inventory.Wisdom, Reported);
            output.WriteLine($"level {level}: {_pilot.Do("autoplay")}");
            Assert.Equal((level, level, 1, level + 1),
                (Profile.levelsCompleted, Profile.gamesPlayed, Reported - reported, Progress.LastAvailableLevel));
            Assert.True(Inventory.Wisdom > wisdom);
            Assert.Null(Progress.LoadCurrentLevelState());
        }
    }

    [Fact(Explicit = true)]
    public void A_player_wins_thirty_days()
    {
        _pilot.Do("level 20", "wait for playing 20");
        for (var day = 1; day <= 30; day++)
        {
            _pilot.Do(string.Create(CultureInfo.InvariantCulture, $"daily 2025-11-{day:00}"));
            output.WriteLine($"day {day}: {_pilot.Do("autoplay")}");
            Assert.Equal((day, day, day, day == 30 ? 1 : 0),
                (Profile.dailyChallengesCompleted, Profile.gamesPlayed, Reported, Profile.trophiesWon));
        }
    }

    [Fact]
    public void Rough_hands_break_nothing() => PlayRoughly(20, seed: 1);

    [Theory(Explicit = true)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    [InlineData(6)]
    public void Ten_minutes_of_rough_hands_break_nothing(int seed) => PlayRoughly(600, seed);

    /// <summary>Taps anywhere, the back key, other windows, and the game in the background; then the player wins the next level.</summary>
    private void PlayRoughly(float seconds, int seed)
    {
        var random = new RandomSource(seed);
        _pilot.Do("reach 6", "level 6", "wait for playing 20");
        while (seconds > 0)
        {
            // They have even agreed to leave.
            if (_pilot.App.QuitAsked)
                _pilot.Restart();
            var app = _pilot.App;
            switch (random.Range(0, 40))
            {
                case 0:
                    _pilot.Do("key escape");
                    break;
                case 1:
                    _pilot.Do($"size {random.Range(300, 2000)}x{random.Range(400, 1500)}");
                    break;
                case 2:
                    app.SetBackground(true);
                    _pilot.Frame();
                    // Now and then they come back so late that the game starts anew.
                    _pilot.Do($"clock +{random.Range(0, 10) * random.Range(0, 10)}m");
                    app.SetBackground(false);
                    break;
                case 3 when Gameplay.playerIsInGameplay && !MorvaneBoardManager.TilesRest:
                    MorvaneBoardManager.Instance!.GameFunctionTriggered((E_BoosterName)random.Range(0, 3), E_BoosterOrigin.inventory, 0);
                    break;
                default:
                    Tap(random.Range(0, 3) > 0 ? FreeTile() : null);
                    break;
            }
            for (var pause = random.Range(0.05f, 0.4f); pause > 0 && !app.QuitAsked; seconds -= 1 / 60f)
                pause -= _pilot.Frame();
        }
        if (_pilot.App.QuitAsked)
            _pilot.Restart();
        // An ad that they were about to close asks whether to, and waits for the answer.
        if (_pilot.Sight.Find("LeaveAd") is not null)
            _pilot.Do("tap LeaveAd");
        _pilot.Do("size 540x1170", "wait for GameDashboard 20", "wait 10");
        // Wherever they have ended, perhaps on the way into a level.
        if (Gameplay.Status is not (E_GameplayStatus.none or E_GameplayStatus.finished))
            _pilot.Do("autoplay");
        new LevelPlayer(_pilot).GoOn();
        var next = Progress.LastAvailableLevel;
        output.WriteLine($"level {next}: {_pilot.Do("autoplay")}");
        Assert.Equal(next + 1, Progress.LastAvailableLevel);

        void Tap(SceneObject? thing)
        {
            var app = _pilot.App;
            app.Pointer.Press(thing is not null ? app.Camera.WorldToScreen(thing.Position)
                : app.Camera.Screen * new Vector2(random.Value, random.Value));
            _pilot.Frame();
            app.Pointer.Release(app.Pointer.Screen);
        }

        SceneObject? FreeTile() => MorvaneBoardManager.Instance?.levelLoader.AllTiles.FindAll(tile => tile.IsUncovered) is { Count: > 0 } free
            ? free[random.Range(0, free.Count)].Object : _pilot.Sight.Find("PlayButton") ?? _pilot.Sight.Find("LevelButton");
    }
}
