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

    /// <summary>Distance between two crowns while the row can be scrolled.</summary>
    private const float CrownSpacing = 517.8f;

    /// <summary>Minimum distance between two crowns. If all crowns fit into the window with at least this distance, the row doesn't scroll.</summary>
    private const float MinCrownSpacing = 130;

    /// <summary>
    /// Maximum visible width of the scrollable row. A wider view would show too much empty space beyond the first and the last crown.
    /// </summary>
    private const float MaxViewWidth = 1512;

    /// <summary>Length of the bar while the row can be scrolled.</summary>
    private const float FullBarWidth = 7757.6f;

    private const float CrownSize = 370, BarHeight = 56, FlowerSize = 132, FillDuration = 1.4f;

    private ScrollView _scrollView = null!;
    private readonly List<GoldenTileTournamentCrown> _crowns = [];

    /// <summary>Light behind the highlighted crown.</summary>
    private UIRect _highlight = null!;
    private readonly List<Image> _rays = [];

    private UIRect _bar = null!, _barFilling = null!;

    /// <summary>Stones on the bar with the numbers of flowers that the crowns require.</summary>
    private readonly List<(Image Stone, Label Number)> _stones = [];
    private LabelPanel _flowerCountPanel = null!;
    private int _displayedFlowerCount;
    private int _wonCrownCount;

    /// <summary>Whether the window is wide enough for all crowns. If not, the row can be scrolled.</summary>
    private bool _showsAllCrowns;
    private float _currentSpacing = CrownSpacing;
    private float _firstCrownX;

    /// <summary>Index of the highlighted crown. It is fractional while the highlight moves to another crown.</summary>
    private float _highlightPosition;

    /// <summary>Raised after the layout was updated. The height of the row may have changed.</summary>
    public event Action? Arranged;

    /// <summary>Icon to which newly won flowers fly.</summary>
    public UIRect FlowersIcon { get; private set; } = null!;

    protected override void OnCreated()
    {
        AddHighlight();
        _scrollView = Rect.AddScroll(isHorizontal: true).Fill();
        for (var level = 1; level <= CrownCount; level++)
            _crowns.Add(_scrollView.Content.AddRect($"Crown {level}").Add<GoldenTileTournamentCrown>());
        AddBar();
        Rect.AddWindowLayout(Arrange);
    }

    private void AddHighlight()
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
    }

    private void AddBar()
    {
        _bar = _scrollView.Content.AddRect("Flowers").Sized(FullBarWidth, BarHeight);
        _bar.AddPicture(Picture.bar).Fill(new Edges(-30, 0));
        _barFilling = _bar.AddPicture(Picture.filling_coral).At(-20, 0, 100, BarHeight).Rect;
        // Draw the flower behind the stones with the numbers. Otherwise it would cover part of the next number shortly before the player reaches it.
        FlowersIcon = _bar.AddPicture(Picture.flower).Centred(0, BarHeight / 2).Rect;
        _flowerCountPanel = FlowersIcon.AddPill("0", isDark: true);
        for (var i = 0; i < CrownCount; i++)
        {
            var stone = _bar.AddBox(Color.White, 50).Centred(CrownSpacing * (i + 1), BarHeight / 2, 100, 100);
            stone.BorderWidth = 5;
            stone.BorderColor = Theme.DarkPaper;
            var number = stone.AddLabel($"{GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(i)}", Theme.StyleText);
            number.FontSize = 40;
            number.Weight = FontWeight.Black;
            number.Centred(50, 49);
            _stones.Add((stone, number));
        }
    }

    /// <summary>Adapts the row to the width of the window.</summary>
    private void Arrange()
    {
        var windowWidth = App.Camera.CanvasSize.X;
        // One step for each crown, and 1.5 for the margins: 0.75 steps before the bar, and 0.75 after the last crown.
        var step = windowWidth / (CrownCount + 1.5f);
        _showsAllCrowns = step >= MinCrownSpacing;
        _currentSpacing = _showsAllCrowns ? MathF.Min(step, CrownSpacing) : CrownSpacing;
        // Smaller crowns need less height. The numbers below them keep their size.
        var scale = MathF.Min(1, 0.95f * _currentSpacing / CrownSize);
        var crownY = 30 + 202 * scale;
        var barY = 50 + 432 * scale;

        ArrangeView(windowWidth, height: barY + 158);
        for (var i = 0; i < CrownCount; i++)
            _crowns[i].Centred(_firstCrownX + _currentSpacing * i, crownY, CrownSize * scale, CrownSize * scale);
        _highlight.Centred(0, crownY).LocalScale = new(scale);
        ArrangeBar(barY);
        Arranged?.Invoke();
    }

    private void ArrangeView(float windowWidth, float height)
    {
        var width = _showsAllCrowns ? windowWidth : MathF.Min(windowWidth, MaxViewWidth);
        var pageWidth = App.Options.DesignSize.Width;
        Rect.At((pageWidth - width) / 2, top, width, height);
        if (_showsAllCrowns)
        {
            _firstCrownX = (width - _currentSpacing * (CrownCount - 2)) / 2;
            _scrollView.Content.Width = width;
        }
        else
        {
            // Let the first and the last crown scroll to the centre.
            _firstCrownX = width / 2;
            _scrollView.Content.Width = width + CrownSpacing * (CrownCount - 1);
        }
        _scrollView.Offset = _highlightPosition * CrownSpacing;
        // Fade the ends of the row, unless the window itself cuts them off.
        _scrollView.FadeLength = width < windowWidth ? 120 : 0;
    }

    private void ArrangeBar(float y)
    {
        // The bar begins one step to the left of the first crown.
        _bar.At(_firstCrownX - _currentSpacing, y, ScaleToSpacing(FullBarWidth), BarHeight);
        for (var i = 0; i < CrownCount; i++)
            _stones[i].Stone.Centred(_currentSpacing * (i + 1), BarHeight / 2);
        // If the numbers are close together, use a smaller flower, so that it doesn't cover the neighbouring numbers.
        var flowerSize = FlowerSize * MathF.Min(1, _currentSpacing / 215);
        FlowersIcon.Sized(flowerSize, flowerSize);
        _flowerCountPanel.Rect.Centred(flowerSize / 2, flowerSize / 2 + 84);
        UpdateBar(GetBarWidth(_displayedFlowerCount), _displayedFlowerCount);
    }

    /// <summary>Converts a length on the bar of a scrollable row to the current distance between the crowns.</summary>
    private float ScaleToSpacing(float length) => length * _currentSpacing / CrownSpacing;

    public void Update(float seconds)
    {
        if (!_showsAllCrowns)
            _highlightPosition = (float)_scrollView.Offset / CrownSpacing;
        for (var i = 0; i < CrownCount; i++)
        {
            var distance = MathF.Abs(i - _highlightPosition);
            _crowns[i].SetHighlight(1 - distance, isWon: _showsAllCrowns && i < _wonCrownCount);
        }
        // In a scrollable row, the light stays in the centre, and the crowns move.
        var highlightX = _showsAllCrowns ? _firstCrownX + _currentSpacing * _highlightPosition : _firstCrownX;
        _highlight.AnchoredPosition = _highlight.AnchoredPosition with { X = highlightX };
        var rayOpacity = 0.5f * _crowns.Max(static crown => crown.HighlightStrength);
        foreach (var rays in _rays)
            rays.Color = Color.White.WithAlpha(rayOpacity);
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
        var wonCrownCount = GetCrownCount(flowerCount);
        if (wonCrownCount == CrownCount)
            return FullBarWidth;
        float lastGoal = GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(wonCrownCount - 1);
        float nextGoal = GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(wonCrownCount);
        return CrownSpacing * (wonCrownCount + (flowerCount - lastGoal) / (nextGoal - lastGoal));
    }

    /// <summary>Returns how many crowns the player wins with this number of flowers.</summary>
    private static int GetCrownCount(int flowerCount) => GoldenTileTournament.GetNextCrownIndexAccordingToFlowersAmount(flowerCount) + 1;

    /// <summary>Highlights a crown, and scrolls to it if the row can be scrolled.</summary>
    /// <param name="level">From 1 to 15; other values are clamped.</param>
    /// <param name="seconds">Duration of the animation; 0 for none.</param>
    public void ScrollToCrown(int level, float seconds)
    {
        var index = Math.Clamp(level, 1, CrownCount) - 1;
        App.Tweens.Kill(_scrollView);
        if (seconds <= 0)
        {
            _highlightPosition = index;
            _scrollView.Offset = index * CrownSpacing;
        }
        else if (_showsAllCrowns)
            App.Tweens.AnimateValue(_highlightPosition, index, seconds, position => _highlightPosition = position)
                .SetEase(Ease.InOutSine).SetTarget(_scrollView);
        else
            _scrollView.ScrollTo(index * CrownSpacing, seconds).SetEase(Ease.InOutSine);
    }

    public void SetFlowerCount(int flowerCount)
    {
        App.Tweens.Kill(_barFilling);
        UpdateBar(GetBarWidth(flowerCount), flowerCount);
    }

    /// <param name="width">Length of the filled part in a scrollable row.</param>
    private void UpdateBar(float width, int flowerCount)
    {
        _displayedFlowerCount = flowerCount;
        _wonCrownCount = GetCrownCount(flowerCount);
        var currentWidth = ScaleToSpacing(width);
        _barFilling.Sized(currentWidth + 20);
        FlowersIcon.AnchoredPosition = FlowersIcon.AnchoredPosition with { X = currentWidth };
        _flowerCountPanel.Label.Text = flowerCount.ToString(CultureInfo.InvariantCulture);
        foreach (var (i, (stone, number)) in _stones.Index())
        {
            var isReached = i < _wonCrownCount;
            stone.Color = isReached ? Theme.Gold.MainColor : Color.White;
            number.Color = isReached ? Color.White : Theme.Ink;
        }
    }

    private Tween AnimateBarTo(int flowerCount)
    {
        var startCount = _displayedFlowerCount;
        var startWidth = GetBarWidth(startCount);
        var endWidth = GetBarWidth(flowerCount);
        return App.Tweens.AnimateValue(0, 1, FillDuration, ShowPart).SetEase(Ease.InOutSine).SetTarget(_barFilling);

        void ShowPart(float part)
        {
            var width = startWidth + (endWidth - startWidth) * part;
            var count = startCount + (flowerCount - startCount) * part;
            UpdateBar(width, (int)count);
        }
    }

    /// <summary>Animates the bar for flowers that were won in a tournament, pausing at each new crown.</summary>
    public IEnumerator<Wait> C_FlowersEarnedAnimation()
    {
        yield return Wait.Seconds(1.2f);
        var flowerCount = GoldenTileTournament.CurrentFlowers;
        var newCrownCount = GetCrownCount(flowerCount);
        for (var index = GetCrownCount(_displayedFlowerCount); index < newCrownCount; index++)
        {
            yield return Wait.For(AnimateBarTo(GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(index)));
            _crowns[index].JumpAnimation();
            yield return Wait.Seconds(0.8f);
            // Highlight the next crown, which the player can win now.
            ScrollToCrown(index + 2, FillDuration);
            yield return Wait.Seconds(0.3f);
        }
        yield return Wait.For(AnimateBarTo(flowerCount));
    }
}
