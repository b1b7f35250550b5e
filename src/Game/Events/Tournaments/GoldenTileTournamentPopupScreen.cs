namespace Morvane.Game;

/// <summary>
/// Introduces a tournament. For the first one of a season, the window shows the best crown that can be won; for later ones, the time left. Players
/// take part by winning a level with golden tiles.
/// </summary>
public sealed class GoldenTileTournamentPopupScreen : TournamentIntroWindow
{
    protected override Tournament Tournament => GoldenTileTournament;

    protected override void BuildWindow(UIRect page)
    {
        var season = GoldenTileTournament.CurrentSeason;
        var wasSeasonIntroduced = season == GoldenTileTournament.GoldenTileTournamentLastSeasonIntroduced;
        if (wasSeasonIntroduced)
            BuildTournamentIntro(page, season);
        else
        {
            BuildSeasonIntro(page, season);
            TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
            GoldenTileTournament.GoldenTileTournamentLastSeasonIntroduced = season;
        }
    }

    private void BuildSeasonIntro(UIRect page, string season)
    {
        var window = page.AddWindow(Text($"{season}_upper"), 1030, 1366, CloseScreen);
        window.AddCrownPanel(season, GoldenTileTournamentSO.TOTAL_CROWNS_PER_SEASON, 796);
        window.AddMessage(Text("seasons_intro_message", ("color_open_tag", Theme.HighlightStartTag), ("color_close_tag", Theme.HighlightEndTag)), 876);
        window.AddWindowLevelButton(E_LevelButtonLocation.GoldenTournamentIntroPopup, "GTT Popup", 1366);
    }

    private void BuildTournamentIntro(UIRect page, string season)
    {
        var window = page.AddWindow(Text("new_tournament_upper"), 1030, 1104, CloseScreen);
        window.AddSeasonPanel(season, 558).AddPicture(Picture.golden_tiles).Sized(420, 420).Centred();
        AddTimeLeftLabel(window, 600);
        var description = window.AddLabel(Text("golden_tile_tournament_desc"), Theme.StyleText);
        description.FontSize = 50;
        description.WrapEvenly(860).At(85, 688);
        window.AddWindowLevelButton(E_LevelButtonLocation.GoldenTournamentIntroPopup, "GTT Popup", 1104);
    }
}
