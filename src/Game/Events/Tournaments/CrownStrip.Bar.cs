using System.Globalization;

namespace Morvane.Game;

// The bar below the crowns. It grows with the number of flowers, and reaches a stone with a number when the player wins the crown above.
public sealed partial class CrownStrip
{
    /// <summary>Length of the bar while the row can be scrolled.</summary>
    private const float FullBarWidth = 7757.6f;

    private const float BarHeight = 56, FlowerSize = 132, FillDuration = 1.4f;

    private UIRect _bar = null!, _barFilling = null!;

    /// <summary>Stones on the bar with the numbers of flowers that the crowns require.</summary>
    private readonly List<(Image Stone, Label Number)> _stones = [];
    private LabelPanel _flowerCountPanel = null!;
    private int _displayedFlowerCount;

    /// <summary>Number of crowns that the player has won with the displayed flowers.</summary>
    private int _wonCrownCount;

    /// <summary>Icon at the end of the filled part, to which newly won flowers fly.</summary>
    public UIRect FlowersIcon { get; private set; } = null!;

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
