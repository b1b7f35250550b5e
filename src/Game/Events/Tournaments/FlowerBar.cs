using System.Globalization;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Bar below the crowns of a <see cref="CrownStrip"/>. It grows with the number of flowers, and reaches a stone with a number when the player wins the
/// crown above.
/// </summary>
internal sealed class FlowerBar
{
    /// <summary>Length of the bar while the row can be scrolled.</summary>
    private const float FullWidth = 7757.6f;

    private const float BarHeight = 56, FlowerSize = 132;

    private readonly UIRect _bar, _filling;

    /// <summary>Stones on the bar with the numbers of flowers that the crowns require.</summary>
    private readonly List<(Image Stone, Label Number)> _stones = [];
    private readonly LabelPanel _flowerCountPanel;
    private int _displayedFlowerCount;

    /// <summary>Current distance between two crowns.</summary>
    private float _crownSpacing = CrownStrip.CrownSpacing;

    /// <param name="row">The scrollable row with the crowns.</param>
    public FlowerBar(UIRect row)
    {
        _bar = row.AddRect("Flowers").Sized(FullWidth, BarHeight);
        _bar.AddPicture(Picture.bar).Fill(new Edges(-30, 0));
        _filling = _bar.AddPicture(Picture.filling_coral).At(-20, 0, 100, BarHeight).Rect;
        // Draw the flower behind the stones with the numbers. Otherwise it would cover part of the next number shortly before the player reaches it.
        FlowersIcon = _bar.AddPicture(Picture.flower).Centred(0, BarHeight / 2).Rect;
        _flowerCountPanel = FlowersIcon.AddPill("0", isDark: true);
        for (var i = 0; i < CrownStrip.CrownCount; i++)
        {
            var stone = _bar.AddBox(Color.White, 50).Centred(CrownStrip.CrownSpacing * (i + 1), BarHeight / 2, 100, 100);
            stone.BorderWidth = 5;
            stone.BorderColor = Theme.DarkPaper;
            var number = stone.AddLabel($"{GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(i)}", Theme.StyleText);
            number.FontSize = 40;
            number.Weight = FontWeight.Black;
            number.Centred(50, 49);
            _stones.Add((stone, number));
        }
    }

    /// <summary>Icon at the end of the filled part, to which newly won flowers fly.</summary>
    public UIRect FlowersIcon { get; }

    /// <summary>Number of crowns that the player has won with the displayed flowers.</summary>
    public int WonCrownCount { get; private set; }

    /// <summary>Adapts the bar to the current arrangement of the crowns.</summary>
    /// <param name="firstCrownX">Centre of the first crown.</param>
    public void Arrange(float firstCrownX, float y, float crownSpacing)
    {
        _crownSpacing = crownSpacing;
        // The bar begins one step to the left of the first crown.
        _bar.At(firstCrownX - crownSpacing, y, ScaleToSpacing(FullWidth), BarHeight);
        for (var i = 0; i < _stones.Count; i++)
            _stones[i].Stone.Centred(crownSpacing * (i + 1), BarHeight / 2);
        // If the numbers are close together, use a smaller flower, so that it doesn't cover the neighbouring numbers.
        var flowerSize = FlowerSize * MathF.Min(1, crownSpacing / 215);
        FlowersIcon.Sized(flowerSize, flowerSize);
        _flowerCountPanel.Rect.Centred(flowerSize / 2, flowerSize / 2 + 84);
        Show(GetWidth(_displayedFlowerCount), _displayedFlowerCount);
    }

    /// <summary>Scales a length on the bar from the crown spacing of a scrollable row to the current crown spacing.</summary>
    private float ScaleToSpacing(float length) => length * _crownSpacing / CrownStrip.CrownSpacing;

    /// <summary>
    /// Returns the length of the filled part in a scrollable row: one <see cref="CrownStrip.CrownSpacing"/> for each crown won, plus the progress towards
    /// the next crown.
    /// </summary>
    internal static float GetWidth(int flowerCount)
    {
        if (flowerCount <= 0)
            return 0;
        var wonCrownCount = Crowns.GetCrownLevel(flowerCount);
        if (wonCrownCount == CrownStrip.CrownCount)
            return FullWidth;
        float lastGoal = GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(wonCrownCount - 1);
        float nextGoal = GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(wonCrownCount);
        return CrownStrip.CrownSpacing * (wonCrownCount + (flowerCount - lastGoal) / (nextGoal - lastGoal));
    }

    public void SetFlowerCount(int flowerCount)
    {
        _filling.App.Tweens.Kill(_filling);
        Show(GetWidth(flowerCount), flowerCount);
    }

    /// <param name="width">Length of the filled part in a scrollable row.</param>
    private void Show(float width, int flowerCount)
    {
        _displayedFlowerCount = flowerCount;
        WonCrownCount = Crowns.GetCrownLevel(flowerCount);
        var currentWidth = ScaleToSpacing(width);
        _filling.Sized(currentWidth + 20);
        FlowersIcon.AnchoredPosition = FlowersIcon.AnchoredPosition with { X = currentWidth };
        _flowerCountPanel.Label.Text = flowerCount.ToString(CultureInfo.InvariantCulture);
        foreach (var (i, (stone, number)) in _stones.Index())
        {
            var isReached = i < WonCrownCount;
            stone.Color = isReached ? Theme.Gold.MainColor : Color.White;
            number.Color = isReached ? Color.White : Theme.Ink;
        }
    }

    public Tween AnimateTo(int flowerCount, float seconds)
    {
        var startCount = _displayedFlowerCount;
        var startWidth = GetWidth(startCount);
        var endWidth = GetWidth(flowerCount);
        return _filling.App.Tweens.AnimateValue(0, 1, seconds, ShowPart).SetEase(Ease.InOutSine).SetTarget(_filling);

        void ShowPart(float part)
        {
            var width = startWidth + (endWidth - startWidth) * part;
            var count = startCount + (flowerCount - startCount) * part;
            Show(width, (int)count);
        }
    }
}
