/*
 * Builds the tournament page: a tinted season background, the ribbon title and pills, the row of
 * crowns, and the ranking list on a paper sheet. Title and dates start empty. The sheet and list
 * share one parent, which moves down whenever the crowns raise Arranged.
 */
namespace Morvane.Game;

public sealed partial class GoldenTileTournamentScreen
{
    /// <summary>
    /// Positions the crowns and also offsets the rankings below them. At full crown size the row is
    /// 640 high, so the rankings start at 380 + 640 + 20 = 1040.
    /// </summary>
    private const float CrownsTop = 380;

    private Label _title = null!, _seasonDatesLabel = null!;
    private SeasonPicture _seasonBackground = null!;
    private CrownStrip _crowns = null!;
    private RankingList<GoldenTileTournamentRankingsItem, GoldenTileTournamentRankingCellView> _rankings = null!;

    /// <summary>Background in the colours of the season. It is tinted darker, so that the highlighted crown stands out.</summary>
    protected override Visual BuildUnderlay(UIRect canvas)
    {
        var ground = canvas.AddBox(Color.FromHex("#D2AECF")).Fill();
        _seasonBackground = ground.Object.Add<SeasonPicture>();
        ground.HidesWithoutSprite = false;
        return ground;
    }

    protected override void BuildTournamentContent(UIRect content)
    {
        _flowersTask = new TaskSlot(App);
        _crowns = content.AddRect("Crowns").Add(new CrownStrip(top: CrownsTop));
        _title = content.AddRibbon("").At(241, 104, 760).Label;
        var pills = content.AddRow(spacing: 30).Centred(621, 328, 1100, 90);
        _seasonDatesLabel = pills.AddPill("", isDark: true).Label;
        AddTimeLeftLabel(pills);

        var below = content.AddRect("Below").Fill();
        // Extends 80 past the bottom, more than the corner radius of 64, so the lower rounded
        // corners fall outside the parent.
        var sheet = below.AddBox(Theme.Paper, 64).Fill(new Edges(0, 0, 0, -80));
        sheet.Shadow = new Shadow(Theme.Ink.WithAlpha(0.35f), new(0, 10), 34);
        RankingsContainer = below.AddRect("Sheet").Fill();
        _rankings = RankingsContainer.AddRankingList<GoldenTileTournamentRankingsItem, GoldenTileTournamentRankingCellView>(30);
        // The height of the crowns depends on the width of the window.
        _crowns.Arranged += () => below.Fill(new Edges(0, CrownsTop + _crowns.Rect.Height + 20, 0, 0));
    }
}
