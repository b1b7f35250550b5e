using System.Globalization;

namespace Morvane.Game;

/// <summary>
/// The fifteen crowns of a season side by side, to be moved by hand, and below them how many flowers the player has for the next.
/// </summary>
/// <param name="top">Where it stands on its page.</param>
public sealed class CrownStrip(float top) : Behaviour, IUpdate
{
    /// <summary>From one crown to the next.</summary>
    public const float Step = 517.8f;

    private const int Crowns = GoldenTileTournamentSO.TOTAL_CROWNS_PER_SEASON;
    private const float FullBar = 7757.6f, BarY = 482, BarHeight = 56, FillSeconds = 1.4f;

    private readonly List<GoldenTileTournamentCrown> _crowns = [];
    private readonly List<(Image Stone, Label Number)> _stones = [];
    private readonly List<Image> _rays = [];
    private ScrollView _scroll = null!;
    private UIRect _bar = null!, _filling = null!;
    private Label _number = null!;
    private int _flowers;

    /// <summary>Flowers fly there.</summary>
    public UIRect FlowersIcon { get; private set; } = null!;

    protected override void OnCreated()
    {
        // Two layers that turn against each other, behind whatever crown stands in the middle.
        foreach (var turn in (float[])[-10, 7])
        {
            var rays = Rect.AddPicture(Picture.sun_rays).Sized(1240, 1240);
            rays.Object.RotateTo(turn, 1).Relative().Ease(Ease.Linear).Loops(-1, Loop.Increment).On(this);
            _rays.Add(rays);
        }
        _scroll = Rect.AddScroll(horizontal: true).Fill();
        for (var crown = 1; crown <= Crowns; crown++)
            _crowns.Add(_scroll.Content.AddRect($"Crown {crown}").Add<GoldenTileTournamentCrown>());
        // Before the first crown, the bar begins.
        _bar = _scroll.Content.AddRect("Flowers").Sized(FullBar, BarHeight);
        _bar.AddPicture(Picture.bar).Fill(new Edges(-30, 0));
        _filling = _bar.AddPicture(Picture.filling_coral).At(-20, 0, 100, BarHeight).Rect;
        for (var crown = 0; crown < Crowns; crown++)
        {
            var stone = _bar.AddBox(Color.White, 50).Centred(Step * (crown + 1), BarHeight / 2, 100, 100);
            var number = stone.AddLabel($"{GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(crown)}", Look.Text);
            (number.Size, number.Weight) = (40, Weight.Black);
            number.Centred(50, 49);
            (stone.Border, stone.BorderColor) = (5, Look.SecondPaper);
            _stones.Add((stone, number));
        }
        FlowersIcon = _bar.AddPicture(Picture.flower).Sized(132, 132).Centred(0, BarHeight / 2).Rect;
        _number = FlowersIcon.AddPill("0", dark: true).Centred(66, 150).Label;
        Rect.FitBy(Arrange);
    }

    /// <summary>As wide as the window; each crown can stand in its middle.</summary>
    private void Arrange()
    {
        var beside = (App.Camera.CanvasSize.X - App.Options.Design.Width) / 2;
        Rect.At(-beside, top, App.Options.Design.Width + 2 * beside, 640);
        var middle = Rect.Width / 2;
        _scroll.Content.Width = 2 * middle + Step * (Crowns - 1);
        foreach (var rays in _rays)
            rays.Centred(middle, 232);
        for (var i = 0; i < Crowns; i++)
            _crowns[i].Centred(middle + Step * i, 232);
        _bar.At(middle - Step, BarY);
    }

    public void Update(float seconds)
    {
        var lit = Color.White.WithAlpha(0.5f * _crowns.Max(static crown => crown.Closeness));
        foreach (var rays in _rays)
            rays.Color = lit;
    }

    /// <summary>An empty text takes all crowns away.</summary>
    public void SetSeason(string season)
    {
        for (var i = 0; i < Crowns; i++)
            _crowns[i].SetCrown(season, i + 1);
    }

    public Image CrownImage(int level) => _crowns[level - 1].crownImage;

    /// <summary>How long the bar is: one step for each crown that is won, and a part of the next.</summary>
    public static float WidthAt(int flowers)
    {
        if (flowers <= 0)
            return 0;
        var won = GoldenTileTournament.GetNextCrownIndexAccordingToFlowersAmount(flowers) + 1;
        if (won == Crowns)
            return FullBar;
        float from = GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(won - 1), to = GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(won);
        return Step * (won + (flowers - from) / (to - from));
    }

    /// <summary>Brings a crown into the middle.</summary>
    /// <param name="level">Others than 1 to 15 stop at the ends.</param>
    /// <param name="seconds">0: at once.</param>
    public void ScrollToCrown(int level, float seconds)
    {
        var offset = Step * (Math.Clamp(level, 1, Crowns) - 1);
        if (seconds > 0)
            _scroll.ScrollTo(offset, seconds).Ease(Ease.InOutSine);
        else
            _scroll.Offset = offset;
    }

    public void SetFlowers(int flowers)
    {
        App.Tweens.Kill(_filling);
        Fill(WidthAt(flowers), flowers);
    }

    private void Fill(float width, int flowers)
    {
        _flowers = flowers;
        _filling.Sized(width + 20);
        FlowersIcon.AnchoredPosition = FlowersIcon.AnchoredPosition with { X = width };
        _number.Text = flowers.ToString(CultureInfo.InvariantCulture);
        foreach (var (i, (stone, number)) in _stones.Index())
        {
            var reached = width >= Step * (i + 1) - 1;
            (stone.Color, number.Color) = (reached ? Look.Gold.Face : Color.White, reached ? Color.White : Look.Ink);
        }
    }

    private Tween FillTo(int flowers)
    {
        var (from, width, to) = (_flowers, WidthAt(_flowers), WidthAt(flowers));
        return App.Tweens.Value(0, 1, FillSeconds, part => Fill(width + (to - width) * part, (int)(from + (flowers - from) * part)))
            .Ease(Ease.InOutSine).On(_filling);
    }

    /// <summary>Plays the flowers that a tournament has brought, crown by crown.</summary>
    public IEnumerator<Wait> C_FlowersEarnedAnimation()
    {
        yield return Wait.Seconds(1.2f);
        var to = GoldenTileTournament.CurrentFlowers;
        var crown = GoldenTileTournament.GetNextCrownIndexAccordingToFlowersAmount(_flowers) + 1;
        var last = GoldenTileTournament.GetNextCrownIndexAccordingToFlowersAmount(to);
        for (; crown <= last; crown++)
        {
            yield return Wait.For(FillTo(GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(crown)));
            _crowns[crown].JumpAnimation();
            yield return Wait.Seconds(0.8f);
            ScrollToCrown(crown + 2, FillSeconds);
            yield return Wait.Seconds(0.3f);
        }
        yield return Wait.For(FillTo(to));
    }
}
