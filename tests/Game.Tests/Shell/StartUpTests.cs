/*
 * Checks the way from the loading screen into a level or to the dashboard: for new and returning
 * players, after restarts, with outdated content, and without a font for the chosen language. A
 * fresh game is started for each test, and the pilot drives it with text commands or single
 * frames. Tests that need a returning player first wait for the level that a new player gets, and
 * then restart. Most checks depend on the moment at which they run, so the waits and the frame
 * loops are part of what is tested.
 */
using Morvane.Rules;

namespace Morvane.Game.Tests.Shell;

public sealed class StartUpTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.Start();

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void For_new_players_the_loading_bar_fills_smoothly_and_the_first_level_opens()
    {
        var finished = 0;
        GameManager.GameHasFinishedLoading.Add(() => finished++);
        _pilot.Execute("wait for LoadingScene 1");
        var bar = _pilot.App.Scenes.Active!.Root.GetBehavioursInTree<ProgressBar>().Single();
        var progressValues = new List<float> { 0 };
        // Samples the bar once before each frame until the scene is gone, so the last value is
        // what the player saw just before the level replaced the loading screen.
        while (_pilot.App.Scenes.IsLoaded("LoadingScene"))
        {
            progressValues.Add(bar.Progress);
            _pilot.RunFrame();
        }
        Assert.Equal(1, progressValues[^1]);
        // Compares neighbouring samples: the bar may neither move back nor jump by more than 4 %.
        // The list starts with 0, so the first visible value is limited as well.
        Assert.All(progressValues.Zip(progressValues.Skip(1)), pair => Assert.InRange(pair.Second - pair.First, 0, 0.04f));
        // Steps of at most 0.04 need at least 25 frames to reach 1. This range also demands that
        // the loading takes neither much less nor much more than that.
        Assert.InRange(progressValues.Count, 30, 60);
        _pilot.Execute("wait for MainGame 0.3", "wait for game 0");
        Assert.Equal(1, finished);
        Assert.Equal(1, GameManager.Instance.CurrentGameSessions);
        Assert.True(DataManager.Instance.PlayerInfoSaved);
    }

    [Fact]
    public void The_loading_bar_continues_where_it_was_after_a_failed_authentication()
    {
        _pilot.Execute("wait for MainGame 3", "restart");
        Assert.True(_pilot.WaitFor(static () => Progress.IsInLoadingScreen, 3));
        // Both loading screens have the same scene name. Only the reference tells the new one from
        // the one whose authentication was rejected.
        var rejectedScene = _pilot.App.Scenes.Active;
        APIManager.MessageReceivedHandler("""{"response":"error","error":"authentication_failure"}""");
        Assert.True(_pilot.WaitFor(() => _pilot.App.Scenes.Active != rejectedScene && _pilot.App.Scenes.IsLoaded("LoadingScene"), 3));
        var bar = _pilot.App.Scenes.Active!.Root.GetBehavioursInTree<ProgressBar>().Single();
        // The new bar must start at 6/14 (about 0.43) or above instead of at 0, but must not be
        // nearly full either.
        Assert.InRange(bar.Progress, 6 / 14f, 0.7f);
        _pilot.Execute("wait for MainGame 4");
    }

    [Fact]
    public void Returning_players_start_on_the_dashboard_and_can_enter_and_leave_a_level()
    {
        _pilot.Execute("wait for MainGame 3", "restart", "wait for PlayButton 4", "tap PlayButton", "wait for OK 4", "tap OK", "wait 0.3");
        // The button must be out of reach now; the command throws if it can't tap its target.
        Assert.Throws<PilotException>(() => _pilot.Execute("tap PlayButton"));
        _pilot.Execute("tap BackButton", "wait for PlayButton 1");
        Assert.Equal(E_CurrentGameState.dashboard, GameManager.CurrentGameState);
        _pilot.Execute("wait 1");
        Assert.False(_pilot.App.Scenes.IsLoaded("MainGame"));
    }

    [Fact]
    public void Levels_that_the_server_sends_while_earlier_ones_are_being_applied_are_applied_as_well()
    {
        _pilot.Execute("wait for MainGame 3");
        // While the connection is cut, the test plays the part of the server by calling
        // ApplyServerLevels itself.
        APIManager.Instance.webSocketManager.Simulation.IsDisconnected = true;
        GameManager.Instance.RestartGame();
        Assert.True(_pilot.WaitFor(static () => Progress.IsInLoadingScreen, 3));
        Progress.ApplyServerLevels(new LevelsInfoList([new LevelInfo(60, 3, 0)]));
        // Runs while the first list is being applied. Level 60 makes level 61 available, so a
        // value below 61 means that the first list is unfinished and the second one arrives in the
        // middle of it. If both are applied, level 90 leads to 91.
        PlayerProgressSO.LevelDownloadProgressed.Add(_ =>
        {
            if (Progress.LastAvailableLevel < 61)
                Progress.ApplyServerLevels(new LevelsInfoList([new LevelInfo(90, 3, 0)]));
        });
        _pilot.Execute("wait for dashboard 10");
        Assert.Equal(91, Progress.LastAvailableLevel);
    }

    [Theory]
    [InlineData("540x1170")]
    [InlineData("1920x1080")]
    public void The_logo_on_the_dashboard_starts_where_it_was_on_the_loading_screen(string window)
    {
        Box LogoBounds() => _pilot.App.Scenes.Active!.Root.GetBehavioursInTree<MorvaneLogoAnimations>().Single().Rect.WorldBounds;
        _pilot.Execute($"size {window}", "wait for MainGame 3", "restart", "wait for LoadingScene 1", "wait 0.5");
        var loadingBounds = LogoBounds();
        // Stops at the first frame in which the dashboard is loaded. A longer wait would give the
        // logo time to move away from its starting place.
        while (!_pilot.App.Scenes.IsLoaded("GameDashboard"))
            _pilot.RunFrame();
        var dashboardBounds = LogoBounds();
        // Adds the change in size to the distance between the centres, so one small tolerance
        // covers both.
        Assert.InRange((dashboardBounds.Size - loadingBounds.Size).Length() + (dashboardBounds.Centre - loadingBounds.Centre).Length(), 0, 0.02f);
    }

    [Fact]
    public void After_an_update_a_level_can_be_played_at_once_although_all_chapters_are_outdated()
    {
        string GetVersionFile(int chapter) => Path.Combine(_pilot.App.Storage.Home, "packs", $"Chapter_{chapter}", ".version");
        _pilot.Execute("reach 200", "level 200", "wait for playing 5", "win", "wait for game_result_final 10", "wait 3");
        ContentPacksManager.Instance.AutoDLCDownload();
        _pilot.Execute("wait 3");
        // Covers chapters 3 to 6, as the second argument of Range is a count. A different text in
        // the version file makes a chapter count as outdated.
        foreach (var chapter in Enumerable.Range(3, 4))
            File.WriteAllText(GetVersionFile(chapter), "an older one");

        _pilot.Execute("restart", "wait for dashboard 10", "wait 1");
        // Call the action of the play button directly, because a hint may cover the button.
        SidebarsManager.Instance!.sidebarCenterGroupController.LoadLevelButtonPressed();
        _pilot.Execute("wait for playing 5", "wait 3");
        Assert.Equal(201, Progress.CurrentlyPlayingLevel);
        Assert.All(Enumerable.Range(1, 6), chapter => Assert.True(ContentPacksManager.Instance.IsChapterDownloaded(chapter)));
        // The version file is written again when a chapter is updated, so its time reveals the
        // order. The chapter of level 201 must come before chapter 3, although its number is
        // higher.
        Assert.True(File.GetLastWriteTimeUtc(GetVersionFile(4)) < File.GetLastWriteTimeUtc(GetVersionFile(3)), "The chapter of the next level was not first");
    }

    [Fact]
    public void The_game_can_be_restarted_while_a_tileset_is_loading()
    {
        _pilot.Execute("wait for MainGame 3");
        Settings.UpdateSelectedTileset(E_TilesetName.candy);
        // Starts loading another tileset than the selected one, and restarts without waiting for
        // it.
        ContentPacksManager.Instance.LoadTilesetTileSprite("lemon");
        GameManager.Instance.RestartGame();
        _pilot.Execute("wait for dashboard 3");
    }

    [Theory]
    [InlineData(true, "लेवल 1")]
    [InlineData(false, "LEVEL 1")]
    public void English_is_used_if_no_font_supports_the_chosen_language(bool hasSystemFonts, string buttonText)
    {
        _pilot.Execute("wait for MainGame 3");
        _pilot.App.Fonts.UseSystemFonts = hasSystemFonts;
        // Only this case depends on the typefaces of the machine. The other one switches them off
        // and can run everywhere.
        if (hasSystemFonts && !SpecialFonts.CanDisplay(E_GameLanguage.Hindi))
            Assert.Skip("This machine has no typeface for Hindi");
        Settings.ChangeLanguage(E_GameLanguage.Hindi);
        GameManager.Instance.RestartGame();
        if (!hasSystemFonts)
            _pilot.Execute("wait for Yes 3", "tap Yes");
        _pilot.Execute("wait for dashboard 3", $"wait for {buttonText} 0.5");
        // The choice is kept even if the texts are English for lack of a font.
        Assert.Equal("Hindi", Settings.language);
        // The message does not appear again.
        _pilot.Execute("restart", "wait for dashboard 3");
    }

    [Fact]
    public void New_players_without_a_font_for_their_language_are_told_why_English_is_used()
    {
        // The game from the field was started without the Hindi culture, so it is replaced. xUnit
        // still calls Dispose of this class afterwards, which means that the pilot must tolerate
        // being disposed twice.
        _pilot.Dispose();
        using var pilot = TestGame.Start(culture: "hi");
        pilot.App.Fonts.UseSystemFonts = false;
        pilot.Execute("wait for Yes 3", "tap Yes", "wait for MainGame 3");
        Assert.Equal("Hindi", Settings.language);
    }
}
