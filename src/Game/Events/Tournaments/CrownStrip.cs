using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Row with the fifteen crowns that players can win in a season. One of them is highlighted. A bar below the crowns shows how many flowers the player has
/// collected. If the window is too narrow for all crowns, the row can be scrolled, and the crown in the centre is highlighted.
/// </summary>
/// <param name="top">Distance of the row from the top of the page.</param>
public sealed class CrownStrip(float top) : Behaviour, IUpdate
{
    internal const int CrownCount = GoldenTileTournamentSO.TOTAL_CROWNS_PER_SEASON;

    /// <summary>Distance between two crowns while the row can be scrolled.</summary>
    internal const float CrownSpacing = 517.8f;

    /// <summary>Minimum distance between two crowns. If all crowns fit into the window with at least this distance, the row doesn't scroll.</summary>
    private const float MinCrownSpacing = 130;

    /// <summary>
    /// Maximum visible width of the scrollable row. A wider view would show too much empty space beyond the first and the last crown.
    /// </summary>
    private const float MaxViewWidth = 1512;

    private const float CrownSize = 370;

    /// <summary>Seconds in which the bar grows to the next crown, and in which the row scrolls to it.</summary>
    private const float FillDuration = 1.4f;

    private ScrollView _scrollView = null!;
    private readonly List<GoldenTileTournamentCrown> _crowns = [];
    private FlowerBar _flowerBar = null!;

    /// <summary>Light behind the highlighted crown.</summary>
    private UIRect _highlight = null!;
    private readonly List<Image> _rays = [];

    /// <summary>Whether the window is wide enough for all crowns. If not, the row can be scrolled.</summary>
    private bool _showsAllCrowns;

    /// <summary>Current distance between two crowns.</summary>
    private float _currentSpacing = CrownSpacing;
    private float _firstCrownX;

    /// <summary>Index of the highlighted crown. It is fractional while the highlight moves to another crown.</summary>
    private float _highlightPosition;

    /// <summary>Level that was last passed to <see cref="ScrollToCrown"/>. The player may have scrolled to another crown since.</summary>
    private int _chosenLevel = 1;

    /// <summary>Icon on the bar, to which newly won flowers fly.</summary>
    public UIRect FlowersIcon => _flowerBar.FlowersIcon;

    /// <summary>Raised after the layout was updated. The height of the row may have changed.</summary>
    public event Action? Arranged;

    protected override void OnCreated()
    {
        AddHighlight();
        _scrollView = Rect.AddScroll(isHorizontal: true).Fill();
        for (var level = 1; level <= CrownCount; level++)
            _crowns.Add(_scrollView.Content.AddRect($"Crown {level}").Add<GoldenTileTournamentCrown>());
        _flowerBar = new FlowerBar(_scrollView.Content);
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

    /// <summary>Adapts the row to the width of the window.</summary>
    private void Arrange()
    {
        var windowWidth = App.Camera.CanvasSize.X;
        // One step for each crown, and 1.5 for the margins: 0.75 steps before the bar, and 0.75 after the last crown.
        var step = windowWidth / (CrownCount + 1.5f);
        var showedAllCrowns = _showsAllCrowns;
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
        _flowerBar.Arrange(_firstCrownX, barY, _currentSpacing);
        // While the row can be scrolled, its offset doesn't depend on the window's width. Setting it again would stop the row on the way to a crown.
        // If the new width makes the row scrollable, or no longer scrollable, complete a running animation. Otherwise, the highlight would stay between two
        // crowns.
        if (_showsAllCrowns != showedAllCrowns)
            ScrollToCrown(_chosenLevel, seconds: 0);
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
        // Fade the ends of the row, unless the window itself cuts them off.
        _scrollView.FadeLength = width < windowWidth ? 120 : 0;
    }

    public void Update(float seconds)
    {
        if (!_showsAllCrowns)
            _highlightPosition = (float)_scrollView.Offset / CrownSpacing;
        // If all crowns are visible, the player can see at a glance which of them they have won.
        var brightCrownCount = _showsAllCrowns ? _flowerBar.WonCrownCount : 0;
        for (var i = 0; i < CrownCount; i++)
        {
            var distance = MathF.Abs(i - _highlightPosition);
            _crowns[i].SetHighlight(1 - distance, isWon: i < brightCrownCount);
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

    /// <summary>Highlights a crown, and scrolls to it if the row can be scrolled.</summary>
    /// <param name="level">From 1 to 15; other values are clamped.</param>
    /// <param name="seconds">Duration of the animation; 0 for none.</param>
    public void ScrollToCrown(int level, float seconds)
    {
        _chosenLevel = level;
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

    public void SetFlowerCount(int flowerCount) => _flowerBar.SetFlowerCount(flowerCount);

    /// <summary>Animates the bar for flowers that were won in a tournament, pausing at each new crown.</summary>
    public IEnumerator<Wait> C_FlowersEarnedAnimation()
    {
        yield return Wait.Seconds(1.2f);
        var flowerCount = GoldenTileTournament.CurrentFlowers;
        var newCrownCount = Crowns.GetCrownLevel(flowerCount);
        for (var index = _flowerBar.WonCrownCount; index < newCrownCount; index++)
        {
            yield return Wait.For(_flowerBar.AnimateTo(GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(index), FillDuration));
            _crowns[index].JumpAnimation();
            yield return Wait.Seconds(0.8f);
            // Highlight the next crown, which the player can win now.
            ScrollToCrown(index + 2, FillDuration);
            yield return Wait.Seconds(0.3f);
        }
        yield return Wait.For(_flowerBar.AnimateTo(flowerCount, FillDuration));
    }
}
