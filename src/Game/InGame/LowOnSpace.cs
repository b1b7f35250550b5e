using System.Numerics;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>Tells that the next tile without company fills the queue bar. It stands beside the bar, towards the board.</summary>
public sealed class LowOnSpace : Behaviour
{
    private const string SHOW_ID = "LowOnSpace_Show", HIDE_ID = "LowOnSpace_Hide";

    // From the middle of the bar.
    private const float BelowBar = -1.1f, AboveBar = 1.25f;

    private UIRect _pill = null!;

    public bool Shown { get; private set; }

    protected override void OnCreated()
    {
        _pill = Rect.AddPill(LocalizationManager.GetKeyValue("low_on_space_upper"), Picture.warning).Centred().Rect;
        Object.LocalScale = Vector2.Zero;
    }

    /// <summary>In a wide window there is room at the end of the bar.</summary>
    public void SetPosition() => Rect.AnchoredPosition = Wide.Is(App) ? new Vector2((QueueBarVisualController.Width + _pill.Width) / 2 + 26, -56) :
        new Vector2(0, QueueBarVisualController.Unit * (DataManager.Instance.Settings.queueBarOnTop ? BelowBar : AboveBar));

    public void ShowLowOnSpace(bool show)
    {
        if (Shown == show)
            return;
        Shown = show;
        App.Tweens.Kill(Object);
        Object.ScaleTo(show ? 1 : 0, 0.2f).Ease(show ? Ease.OutBack : Ease.InBack).Id(show ? SHOW_ID : HIDE_ID);
    }
}
