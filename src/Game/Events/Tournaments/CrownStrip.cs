using System.Globalization;

namespace Morvane.Game;

/// <summary>
/// Row with the fifteen crowns that players can win in a season. A bar below the crowns shows how many flowers the player has collected. If the
/// window is too narrow for all crowns, the row can be scrolled.
/// </summary>
/// <param name="top">Distance of the row from the top of the page.</param>
public sealed class CrownStrip(float top) : Behaviour, IUpdate
{
    private const int CrownCount = GoldenTileTournamentSO.TOTAL_CROWNS_PER_SEASON;

    // Distance between two crowns while the row can be scrolled.
    private const float CrownSpacing = 517.8f,
        // Minimum distance between two crowns. If all crowns fit into the window with at least this distance, the row doesn't scroll.
        MinCrownSpacing = 130;

    /// <summary>
    /// Maximum visible width of the scrollable row. A wider view would show too much empty space beyond the first and the last crown.
    /// </summary>
    private const float MaxViewWidth = 1512;

    private const float CrownSize = 370, FullBarWidth = 7757.6f, BarHeight = 56, FlowerSize = 132, FillDuration = 1.4f;

    private readonly List<GoldenTileTournamentCrown> _crowns = [];
    private readonly List<(Image Stone, Label Number)> _stones = [];
    private readonly List<Image> _rays = [];
    private ScrollView _scrollView = null!;
    private UIRect _highlight = null!, _bar = null!, _barFilling = null!;
    private LabelPanel _flowerCountPanel = null!;
    private int _displayedFlowerCount, _wonCrownCount;
    private bool _showsAllCrowns;
    private float _firstCrownX, _currentSpacing = CrownSpacing;

    /// <summary>Index of the highlighted crown. It is fractional while the highlight moves to another crown.</summary>
    private float _highlightPosition;

    /// <summary>Raised after the layout was updated. The height of the row may have changed.</summary>
    public event Action? Arranged;

    /// <summary>Icon to which newly won flowers fly.</summary>
    public UIRect FlowersIcon { get; private set; } = null!;

    protected override void OnCreated()
    {
        _highlight = Rect.AddRect("Light");
        _highlight.AddPicture(Picture.glow).Sized(1300, 1100).Centred().Color = Color.FromHex("#FFF2D0").WithAlpha(0.8f);
        // Two layers of rays that rotate in opposite directions.
        foreach (var turn in (float[])[-10, 7])
        {
            var rays = _highlight.AddPicture(Picture.sun_rays).Sized(1240, 1240).Centred();
            rays.Object.RotateTo(turn, 1).SetRelative().SetEase(Ease.Linear).SetLoops(-1, LoopMode.Increment).SetTarget(this);
            _rays.Add(rays);
        }
        _scrollView = Rect.AddScroll(isHorizontal: true).Fill();
        for (var crown = 1; crown <= CrownCount; crown++)
            _crowns.Add(_scrollView.Content.AddRect($"Crown {crown}").Add<GoldenTileTournamentCrown>());
        // The bar begins to the left of the first crown.
        _bar = _scrollView.Content.AddRect("Flowers").Sized(FullBarWidth, BarHeight);
        _bar.AddPicture(Picture.bar).Fill(new Edges(-30, 0));
        _barFilling = _bar.AddPicture(Picture.filling_coral).At(-20, 0, 100, BarHeight).Rect;
        // Draw the flower behind the stones with the numbers. Otherwise it would cover part of the next number shortly before the player reaches it.
        FlowersIcon = _bar.AddPicture(Picture.flower).Centred(0, BarHeight / 2).Rect;
        _flowerCountPanel = FlowersIcon.AddPill("0", isDark: true);
        for (var crown = 0; crown < CrownCount; crown++)
        {
            var stone = _bar.AddBox(Color.White, 50).Centred(CrownSpacing * (crown + 1), BarHeight / 2, 100, 100);
            var number = stone.AddLabel($"{GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(crown)}", Theme.StyleText);
            number.FontSize = 40;
            number.Weight = FontWeight.Black;
            number.Centred(50, 49);
            stone.BorderWidth = 5;
            stone.BorderColor = Theme.DarkPaper;
            _stones.Add((stone, number));
        }
        Rect.AddWindowLayout(Arrange);
    }

    private void Arrange()
    {
        var windowWidth = App.Camera.CanvasSize.X;
        var pageWidth = App.Options.DesignSize.Width;
        // One step for each crown, and 1.5 for the margins: 0.75 steps before the bar, and 0.75 after the last crown.
        var step = windowWidth / (CrownCount + 1.5f);
        _showsAllCrowns = step >= MinCrownSpacing;
        _currentSpacing = _showsAllCrowns ? MathF.Min(step, CrownSpacing) : CrownSpacing;
        var width = _showsAllCrowns ? windowWidth : MathF.Min(windowWidth, MaxViewWidth);
        // Smaller crowns need less height. The numbers below them keep their size.
        var scale = MathF.Min(1, 0.95f * _currentSpacing / CrownSize);
        var crownY = 30 + 202 * scale;
        var barY = 50 + 432 * scale;
        Rect.At((pageWidth - width) / 2, top, width, barY + 158);
        _firstCrownX = _showsAllCrowns ? (width - _currentSpacing * (CrownCount - 2)) / 2 : width / 2;
        _scrollView.Content.Width = _showsAllCrowns ? width : width + CrownSpacing * (CrownCount - 1);
        _scrollView.Offset = _highlightPosition * CrownSpacing;
        // Fade the ends of the row, unless the window itself cuts them off.
        _scrollView.FadeLength = width < windowWidth ? 120 : 0;
        for (var i = 0; i < CrownCount; i++)
        {
            _crowns[i].Centred(_firstCrownX + _currentSpacing * i, crownY, CrownSize * scale, CrownSize * scale);
            _stones[i].Stone.Centred(_currentSpacing * (i + 1), BarHeight / 2);
        }
        _bar.At(_firstCrownX - _currentSpacing, barY, FullBarWidth * _currentSpacing / CrownSpacing, BarHeight);
        // If the numbers are close together, use a smaller flower, so that it doesn't cover the neighbouring numbers.
        var flower = FlowerSize * MathF.Min(1, _currentSpacing / 215);
        FlowersIcon.Sized(flower, flower);
        _flowerCountPanel.Rect.Centred(flower / 2, flower / 2 + 84);
        UpdateBar(GetBarWidth(_displayedFlowerCount), _displayedFlowerCount);
        _highlight.Centred(0, crownY).LocalScale = new(scale);
        Arranged?.Invoke();
    }

    public void Update(float seconds)
    {
        if (!_showsAllCrowns)
            _highlightPosition = (float)_scrollView.Offset / CrownSpacing;
        for (var i = 0; i < CrownCount; i++)
            _crowns[i].SetHighlight(1 - MathF.Abs(i - _highlightPosition), isWon: _showsAllCrowns && i < _wonCrownCount);
        _highlight.AnchoredPosition = _highlight.AnchoredPosition with
        { X = _showsAllCrowns ? _firstCrownX + _currentSpacing * _highlightPosition : _firstCrownX };
        var lit = Color.White.WithAlpha(0.5f * _crowns.Max(static crown => crown.HighlightStrength));
        foreach (var rays in _rays)
            rays.Color = lit;
    }

    /// <summary>Shows the crowns of a season. An empty string removes them.</summary>
    public void SetSeason(string season)
    {
        for (var i = 0; i < CrownCount; i++)
            _crowns[i].SetCrown(season, i + 1);
    }

    public Image GetCrownImage(int level) => _crowns[level - 1].crownImage;

    /// <summary>
    /// Returns the length of the bar in a scrollable row: one <see cref="CrownSpacing"/> for each crown won, plus the progress towards the next crown.
    /// </summary>
    public static float GetBarWidth(int flowerCount)
    {
        if (flowerCount <= 0)
            return 0;
        var won = GoldenTileTournament.GetNextCrownIndexAccordingToFlowersAmount(flowerCount) + 1;
        if (won == CrownCount)
            return FullBarWidth;
        float from = GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(won - 1), to = GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(won);
        return CrownSpacing * (won + (flowerCount - from) / (to - from));
    }

    /// <summary>Highlights a crown, and scrolls to it if the row can be scrolled.</summary>
    /// <param name="level">From 1 to 15; other values are clamped.</param>
    /// <param name="seconds">Duration of the animation; 0 for none.</param>
    public void ScrollToCrown(int level, float seconds)
    {
        var crown = Math.Clamp(level, 1, CrownCount) - 1;
        App.Tweens.Kill(_scrollView);
        if (seconds <= 0)
        {
            _highlightPosition = crown;
            _scrollView.Offset = crown * CrownSpacing;
        }
        else if (_showsAllCrowns)
            App.Tweens.AnimateValue(_highlightPosition, crown, seconds, at => _highlightPosition = at).SetEase(Ease.InOutSine).SetTarget(_scrollView);
        else
            _scrollView.ScrollTo(crown * CrownSpacing, seconds).SetEase(Ease.InOutSine);
    }

    public void SetFlowerCount(int flowerCount)
    {
        App.Tweens.Kill(_barFilling);
        UpdateBar(GetBarWidth(flowerCount), flowerCount);
    }

    private void UpdateBar(float width, int flowerCount)
    {
        _displayedFlowerCount = flowerCount;
        _wonCrownCount = 0;
        _barFilling.Sized(width * _currentSpacing / CrownSpacing + 20);
        FlowersIcon.AnchoredPosition = FlowersIcon.AnchoredPosition with { X = width * _currentSpacing / CrownSpacing };
        _flowerCountPanel.Label.Text = flowerCount.ToString(CultureInfo.InvariantCulture);
        foreach (var (i, (stone, number)) in _stones.Index())
        {
            var reached = flowerCount >= GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(i);
            if (reached)
                _wonCrownCount = i + 1;
            stone.Color = reached ? Theme.Gold.MainColor : Color.White;
            number.Color = reached ? Color.White : Theme.Ink;
        }
    }

    private Tween AnimateBarTo(int flowerCount)
    {
        var from = _displayedFlowerCount;
        var width = GetBarWidth(_displayedFlowerCount);
        var to = GetBarWidth(flowerCount);
        return App.Tweens.AnimateValue(0, 1, FillDuration, part => UpdateBar(width + (to - width) * part, (int)(from + (flowerCount - from) * part)))
            .SetEase(Ease.InOutSine).SetTarget(_barFilling);
    }

    /// <summary>Animates the bar for flowers that were won in a tournament, pausing at each new crown.</summary>
    public IEnumerator<Wait> C_FlowersEarnedAnimation()
    {
        yield return Wait.Seconds(1.2f);
        var to = GoldenTileTournament.CurrentFlowers;
        var crown = GoldenTileTournament.GetNextCrownIndexAccordingToFlowersAmount(_displayedFlowerCount) + 1;
        var last = GoldenTileTournament.GetNextCrownIndexAccordingToFlowersAmount(to);
        for (; crown <= last; crown++)
        {
            yield return Wait.For(AnimateBarTo(GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(crown)));
            _crowns[crown].JumpAnimation();
            yield return Wait.Seconds(0.8f);
            ScrollToCrown(crown + 2, FillDuration);
            yield return Wait.Seconds(0.3f);
        }
        yield return Wait.For(AnimateBarTo(to));
    }
}
