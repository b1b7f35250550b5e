using System.Numerics;

namespace Morvane.Game;

/// <summary>Warning that only one slot of the queue bar is left. It appears near that slot, where it covers no tiles.</summary>
public sealed class LowOnSpace : Behaviour
{
    private const string SHOW_ID = "LowOnSpace_Show", HIDE_ID = "LowOnSpace_Hide";

    private const float WarningScale = 0.8f;

    private UIRect _warning = null!;

    public bool Shown { get; private set; }

    protected override void OnCreated()
    {
        _warning = Rect.AddPill(Text("low_on_space_upper"), Picture.warning).Centred().Rect;
        // The warning overlaps the title or the remaining time if the bar is right below them. Draw it in front, so that it stays readable.
        Object.Add(new SortingGroup { SortingLayer = "UI", SortingOrder = 1 });
        Object.LocalScale = Vector2.Zero;
    }

    /// <summary>Places the warning beside the queue bar in wide windows, and above or below the bar in other windows.</summary>
    public void SetPosition()
    {
        var barEndX = QueueBarVisualController.Width / 2;
        var halfWidth = WarningScale * _warning.Width / 2;
        if (WideLayout.IsActive(App))
        {
            // If the bar is at the top of a wide window, place the warning lower. Otherwise, the player's coins
            // would overlap the warning in windows that are just wide enough for this layout.
            var y = Settings.queueBarOnTop ? -86 : -56;
            Rect.AnchoredPosition = new Vector2(barEndX + halfWidth + 36, y);
        }
        else
        {
            var awayFromBoard = Settings.queueBarOnTop ? 1 : -1;
            Rect.AnchoredPosition = new Vector2(barEndX - halfWidth, awayFromBoard * (QueueBarVisualController.Height / 2 + 16));
        }
    }

    public void ShowLowOnSpace(bool show)
    {
        if (Shown == show)
            return;
        Shown = show;
        App.Tweens.Kill(Object);
        if (show)
            Object.ScaleTo(WarningScale, 0.2f).SetEase(Ease.OutBack).SetId(SHOW_ID);
        else
            Object.ScaleTo(0, 0.2f).SetEase(Ease.InBack).SetId(HIDE_ID);
    }
}
