using Morvane.Engine;
using static Morvane.Game.E_CurrentGameState;

namespace Morvane.Game.Tests.Dashboard;

public class SidebarTests
{
    private sealed class Place : ScreenBase
    {
        protected override void Build(UIRect page) => page.AddRibbon("PLACE").At(261, 140);
    }

    /// <summary>The sidebars alone, with a screen behind every button.</summary>
    private static Pilot Bars(int level)
    {
        var pilot = Play.Part(page => page.App.Scenes.Active!.AddMasterCanvas());
        foreach (var screen in (E_ScreenName[])[E_ScreenName.Settings, E_ScreenName.ChapterOverview, E_ScreenName.WeeklyObjectives,
            E_ScreenName.PlayerProfile, E_ScreenName.ClubOverview, E_ScreenName.Leaderboards])
            ScreensManager.Instance!.Add(screen, E_ScreenType.BehindUI, new Place());
        DataManager.Instance.Progress.LastAvailableLevel = level;
        TutorialSO.MarkSeen(TutorialSO.Leaderboard);
        return pilot;
    }

    /// <summary>The way on which a player gets there.</summary>
    private static E_CurrentGameState[] WayTo(E_CurrentGameState place) => place switch
    {
        dashboard => [game, dashboard],
        game => [dashboard, game],
        game_result_final => [dashboard, game, game_result, game_result_final],
        subchapterChange => [game, game_result, game_result_final, subchapterChange],
        _ => [dashboard, place],
    };

    private static string Shown(Pilot pilot) => string.Join(" ", new[] { "Settings", "Chapters", "Back", "LevelSettings", "Objectives", "Offer", "Coins",
        "ZenSilver", "Profile", "Club", "Leaderboards", "Play" }.Where(name => pilot.Sight.Find(name is "Coins" or "ZenSilver" ? name : $"{name}Button") is not null));

    [Theory]
    [InlineData(1, dashboard, "Settings Chapters Offer Profile Play")]
    [InlineData(5, dashboard, "Settings Chapters Offer Coins Profile Play")]
    [InlineData(60, dashboard, "Settings Chapters Objectives Offer Coins Profile Club Leaderboards Play")]
    [InlineData(1, game, "Back")]
    [InlineData(2, game, "Back LevelSettings")]
    [InlineData(4, game, "Back LevelSettings Coins")]
    [InlineData(60, game_result_final, "Settings Chapters Objectives Coins Profile Club Leaderboards")]
    [InlineData(60, settings, "Back")]
    [InlineData(60, chapter_overview, "Back")]
    [InlineData(60, edit_tileset, "Back ZenSilver Profile Club Leaderboards")]
    [InlineData(60, subchapterChange, "Coins")]
    public void Each_state_has_its_buttons(int level, E_CurrentGameState state, string buttons)
    {
        using var pilot = Bars(level);
        foreach (var step in WayTo(state))
        {
            GameManager.Instance.MoveToGameState(step);
            pilot.Do("wait 0.25");
        }
        pilot.Do("wait 1.2");
        Assert.Equal(buttons, Shown(pilot));
    }
}
