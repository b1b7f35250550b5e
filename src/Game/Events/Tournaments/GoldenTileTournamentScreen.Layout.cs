using Morvane.Engine;

namespace Morvane.Game;

public sealed partial class GoldenTileTournamentScreen
{
    private const float FootHeight = 286, SheetTop = 1040;

    private CanvasGroup _content = null!;
    private Label _title = null!, _dates = null!, _timeLeft = null!;
    private UIRect _clock = null!, _sheet = null!, _foot = null!;
    private SeasonPicture _colors = null!;
    private CrownStrip _crowns = null!;
    private RankingList<GoldenTileTournamentRankingsItem, GoldenTileTournamentRankingCellView> _rankings = null!;
    private LoaderController _loader = null!;

    /// <summary>The colours of the season, in the shade: only the crown in the middle is lit.</summary>
    protected override Visual BuildUnderlay(UIRect canvas)
    {
        var ground = canvas.AddBox(Color.Hex("#D2AECF")).Fill();
        _colors = ground.Object.Add<SeasonPicture>();
        ground.SpriteOnly = false;
        return ground;
    }

    protected override void Build(UIRect page)
    {
        _flowersAnimation = new TaskSlot(App);
        var content = page.AddRect("Tournament").Fill();
        _content = content.Add<CanvasGroup>();
        content.AddPicture(Picture.glow).Centred(621, 612, 1300, 1100).Color = Color.Hex("#FFF2D0").WithAlpha(0.8f);
        _crowns = content.AddRect("Crowns").Add(new CrownStrip(380));
        _title = content.AddRibbon("").At(241, 104, 760).Object.GetAll<Label>()[0];
        var pills = content.AddRow(spacing: 30).Centred(621, 328, 1100, 90);
        _dates = pills.AddPill("", dark: true).Object.GetAll<Label>()[0];
        var time = pills.AddPill("", Picture.clock);
        (_timeLeft, _clock) = (time.Object.GetAll<Label>()[0], time.Object.GetAll<Image>()[^1].Rect);

        content.AddBox(Look.Paper, 64).Fill(new Edges(0, SheetTop, 0, -80)).Shadow = new Shadow(Look.Ink.WithAlpha(0.35f), new(0, 10), 34);
        _sheet = content.AddRect("Sheet").Fill(new Edges(0, SheetTop, 0, 0));
        _rankings = _sheet.AddRankingList<GoldenTileTournamentRankingsItem, GoldenTileTournamentRankingCellView>(30);
        _foot = content.AddRect("Foot").At(0, 2688 - FootHeight, 1242, FootHeight).Pin(Side.Bottom);
        _foot.AddPebble(Look.Jade, Text("continue_upper"), ContinueButtonPressed, size: 84).At(311, 44, 620, 184);
        _loader = page.AddRect("Loader").Sized(700, 120).Centred().Add<LoaderController>();
    }
}
