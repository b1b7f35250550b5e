using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The frame and the empty slots of the queue bar. The slots appear and disappear one after another.</summary>
internal sealed class QueueBarSlots
{
    /// <summary>Seconds between the animations of two slots when the bar appears or disappears.</summary>
    private const float SecondsBetweenSlots = 0.03f;

    private readonly Image _frame;
    private readonly List<Image> _slots = [];

    public QueueBarSlots(UIRect bar)
    {
        _frame = bar.AddPicture(Picture.queue_bar).Sized(QueueBarVisualController.Width, QueueBarVisualController.Height).Centred();
        _frame.Object.LocalScale = Vector2.Zero;
        for (var slotIndex = 0; slotIndex < TileQueue.Capacity; slotIndex++)
            _slots.Add(AddSlot(bar, slotIndex));
    }

    private static Image AddSlot(UIRect bar, int slotIndex)
    {
        var slot = bar.AddBox(Theme.Ink.WithAlpha(0.22f), cornerRadius: 30).Sized(149.7f, 152).Centred();
        slot.Object.LocalPosition = QueueBarVisualController.GetSlotPosition(slotIndex) * QueueBarVisualController.DesignUnitsPerBoardUnit
            + new Vector2(0, QueueBarVisualController.TilesOffsetY);
        slot.Object.LocalScale = Vector2.Zero;
        return slot;
    }

    private void KillAnimations()
    {
        _frame.App.Tweens.Kill(_frame.Object);
        foreach (var slot in _slots)
            slot.App.Tweens.Kill(slot.Object);
    }

    public void Appear()
    {
        KillAnimations();
        _frame.Object.ScaleTo(1, 0.25f).SetEase(Ease.OutCubic);
        // Show the first slot when the frame of the bar has almost appeared.
        foreach (var (i, slot) in _slots.Index())
            slot.Object.ScaleTo(1, 0.2f).From(0).SetEase(Ease.OutBack).SetDelay(0.15f + i * SecondsBetweenSlots);
    }

    /// <param name="effects">Shows sparkles when a slot vanishes. Null for no sparkles.</param>
    public void Disappear(QueueBarEffects? effects)
    {
        KillAnimations();
        _frame.Object.ScaleTo(0, 0.3f).SetEase(Ease.InCubic).SetDelay(0.2f);
        foreach (var (i, slot) in _slots.Index())
        {
            var delay = (_slots.Count - 1 - i) * SecondsBetweenSlots;
            slot.Object.ScaleTo(0, 0.3f).SetEase(Ease.InOutBack).SetDelay(delay);
            if (effects is not null)
                slot.App.Tasks.RunDelayed(delay + 0.2f, () => effects.ShowSparkles(slot.Object.Position), slot.Object);
        }
    }
}
