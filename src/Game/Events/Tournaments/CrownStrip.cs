using System.Globalization;

namespace Morvane.Game;

/// <summary>
/// Row with the fifteen crowns that players can win in a season. A bar below it shows how many flowers the player
/// has collected for them. The whole row is visible in windows with enough space; in others it can be scrolled.
/// </summary>
/// <param name="top">Distance of the row from the top of the page.</param>
public sealed class CrownStrip(float top) : Behaviour, IUpdate
{
    private const int Crowns = GoldenTileTournamentSO.TOTAL_CROWNS_PER_SEASON;

    /// <summary>Distance between two crowns if the row can be scrolled, and minimum distance for showing the whole row.</summary>
    private const float Step = 517.8f, LeastStep = 130;

    /// <summary>
    /// Maximum visible width of the scrollable row. A wider view would show too much empty space beyond the first and the last crown.
    /// </summary>
    private const float WidestView = 1512;

    private const float CrownSize = 370, FullBar = 7757.6f, BarHeight = 56, FlowerSize = 132, FillSeconds = 1.4f;

    private readonly List<GoldenTileTournamentCrown> _crowns = [];
    private readonly List<(Image Stone, Label Number)> _stones = [];
    private readonly List<Image> _rays = [];
    private ScrollView _scroll = null!;
    private UIRect _light = null!, _bar = null!, _filling = null!;
    private Plaque _number = null!;
    private int _flowers, _won;
    private bool _isWhole;
    private float _first, _step = Step;

    /// <summary>Index of the highlighted crown, from 0. It is fractional while the highlight moves to another crown.</summary>
    private float _lit;

    /// <summary>Raised when the row has a new layout. Its height depends on the window.</summary>
    public event Action? Arranged;

    /// <summary>The icon that won flowers fly to.</summary>
    public UIRect FlowersIcon { get; private set; } = null!;

    protected override void OnCreated()
    {
        _light = Rect.AddRect("Light");
        _light.AddPicture(Picture.glow).Sized(1300, 1100).Centred().Color = Color.Hex("#FFF2D0").WithAlpha(0.8f);
        // Two layers of rays that rotate in opposite directions.
        foreach (var turn in (float[])[-10, 7])
        {
            var rays = _light.AddPicture(Picture.sun_rays).Sized(1240, 1240).Centred();
            rays.Object.RotateTo(turn, 1).Relative().Ease(Ease.Linear).Loops(-1, Loop.Increment).On(this);
            _rays.Add(rays);
        }
        _scroll = Rect.AddScroll(horizontal: true).Fill();
        for (var crown = 1; crown <= Crowns; crown++)
            _crowns.Add(_scroll.Content.AddRect($"Crown {crown}").Add<GoldenTileTournamentCrown>());
        // The bar begins to the left of the first crown.
        _bar = _scroll.Content.AddRect("Flowers").Sized(FullBar, BarHeight);
        _bar.AddPicture(Picture.bar).Fill(new Edges(-30, 0));
        _filling = _bar.AddPicture(Picture.filling_coral).At(-20, 0, 100, BarHeight).Rect;
        // Draw the flower behind the stones with the numbers. Otherwise it would cover part of the next number shortly before the player reaches it.
        FlowersIcon = _bar.AddPicture(Picture.flower).Centred(0, BarHeight / 2).Rect;
        _number = FlowersIcon.AddPill("0", dark: true);
        for (var crown = 0; crown < Crowns; crown++)
        {
            var stone = _bar.AddBox(Color.White, 50).Centred(Step * (crown + 1), BarHeight / 2, 100, 100);
            var number = stone.AddLabel($"{GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(crown)}", Look.Text);
            (number.Size, number.Weight) = (40, Weight.Black);
            number.Centred(50, 49);
            (stone.Border, stone.BorderColor) = (5, Look.SecondPaper);
            _stones.Add((stone, number));
        }
        Rect.FitBy(Arrange);
    }

    private void Arrange()
    {
        var (window, page) = (App.Camera.CanvasSize.X, App.Options.Design.Width);
        // The bar begins one step before the first crown. The space before the bar is as wide as the space after the last crown.
        var step = window / (Crowns + 1.5f);
        _isWhole = step >= LeastStep;
        _step = _isWhole ? MathF.Min(step, Step) : Step;
        var width = _isWhole ? window : MathF.Min(window, WidestView);
        // Smaller crowns need less height. The numbers below them keep their size.
        var scale = MathF.Min(1, 0.95f * _step / CrownSize);
        var (crownY, barY) = (30 + 202 * scale, 50 + 432 * scale);
        Rect.At((page - width) / 2, top, width, barY + 158);
        _first = _isWhole ? (width - _step * (Crowns - 2)) / 2 : width / 2;
        _scroll.Content.Width = _isWhole ? width : width + Step * (Crowns - 1);
        _scroll.Offset = _lit * Step;
        // Fade the ends of the row, unless the window itself cuts them off.
        _scroll.Fade = width < window ? 120 : 0;
        for (var i = 0; i < Crowns; i++)
        {
            _crowns[i].Centred(_first + _step * i, crownY, CrownSize * scale, CrownSize * scale);
            _stones[i].Stone.Centred(_step * (i + 1), BarHeight / 2);
        }
        _bar.At(_first - _step, barY, FullBar * _step / Step, BarHeight);
        // If the numbers are close together, use a smaller flower, so that it doesn't cover the neighbouring numbers.
        var flower = FlowerSize * MathF.Min(1, _step / 215);
        FlowersIcon.Sized(flower, flower);
        _number.Rect.Centred(flower / 2, flower / 2 + 84);
        Fill(WidthAt(_flowers), _flowers);
        _light.Centred(0, crownY).LocalScale = new(scale);
        Arranged?.Invoke();
    }

    public void Update(float seconds)
    {
        if (!_isWhole)
            _lit = (float)_scroll.Offset / Step;
        for (var i = 0; i < Crowns; i++)
            _crowns[i].Light(1 - MathF.Abs(i - _lit), isWon: _isWhole && i < _won);
        _light.AnchoredPosition = _light.AnchoredPosition with { X = _isWhole ? _first + _step * _lit : _first };
        var lit = Color.White.WithAlpha(0.5f * _crowns.Max(static crown => crown.Closeness));
        foreach (var rays in _rays)
            rays.Color = lit;
    }

    /// <summary>Shows the crowns of a season. An empty string removes them.</summary>
    public void SetSeason(string season)
    {
        for (var i = 0; i < Crowns; i++)
            _crowns[i].SetCrown(season, i + 1);
    }

    public Image CrownImage(int level) => _crowns[level - 1].crownImage;

    /// <summary>Length of the bar for a number of flowers: one step for each won crown, and a part of the next.</summary>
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

    /// <summary>Highlights a crown, and scrolls to it if the row can be scrolled.</summary>
    /// <param name="level">From 1 to 15; other values are clamped.</param>
    /// <param name="seconds">Duration of the animation; 0 for none.</param>
    public void ScrollToCrown(int level, float seconds)
    {
        var crown = Math.Clamp(level, 1, Crowns) - 1;
        App.Tweens.Kill(_scroll);
        if (seconds <= 0)
            (_lit, _scroll.Offset) = (crown, crown * Step);
        else if (_isWhole)
            App.Tweens.Value(_lit, crown, seconds, at => _lit = at).Ease(Ease.InOutSine).On(_scroll);
        else
            _scroll.ScrollTo(crown * Step, seconds).Ease(Ease.InOutSine);
    }

    public void SetFlowers(int flowers)
    {
        App.Tweens.Kill(_filling);
        Fill(WidthAt(flowers), flowers);
    }

    private void Fill(float width, int flowers)
    {
        (_flowers, _won) = (flowers, 0);
        _filling.Sized(width * _step / Step + 20);
        FlowersIcon.AnchoredPosition = FlowersIcon.AnchoredPosition with { X = width * _step / Step };
        _number.Label.Text = flowers.ToString(CultureInfo.InvariantCulture);
        foreach (var (i, (stone, number)) in _stones.Index())
        {
            var reached = width >= Step * (i + 1) - 1;
            if (reached)
                _won = i + 1;
            (stone.Color, number.Color) = (reached ? Look.Gold.Face : Color.White, reached ? Color.White : Look.Ink);
        }
    }

    private Tween FillTo(int flowers)
    {
        var (from, width, to) = (_flowers, WidthAt(_flowers), WidthAt(flowers));
        return App.Tweens.Value(0, 1, FillSeconds, part => Fill(width + (to - width) * part, (int)(from + (flowers - from) * part)))
            .Ease(Ease.InOutSine).On(_filling);
    }

    /// <summary>Animates the bar for flowers that were won in a tournament, pausing at each new crown.</summary>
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
