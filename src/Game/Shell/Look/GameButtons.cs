namespace Morvane.Game;

/// <summary>What a button of the game can do beyond `OnTap`, which makes all of them.</summary>
public static class GameButtons
{
    /// <summary>A place that answers without showing it, such as the ground behind a window.</summary>
    /// <param name="place">What hears it.</param>
    /// <param name="tapped">What it does.</param>
    /// <param name="cursor">A hand where somebody is to press, and not only may.</param>
    public static MultiTargetButton OnQuietTap(this Visual place, Action tapped, Cursor cursor = Cursor.Arrow)
    {
        var button = (MultiTargetButton)place.OnTap(tapped);
        (button.targetConfigs.pressEffect, button.targetConfigs.tapSound) = (E_ButtonEffects.None, E_AudioClipType.none);
        button.Feel = Feel.None with { Cursor = cursor };
        return button;
    }

    /// <summary>Whoever presses the picture beside a price means the price: the button hears presses on all of its card.</summary>
    /// <param name="button">In its place on the card.</param>
    /// <param name="card">What it stands on, as large as it will be. Nothing else there is to be pressed.</param>
    public static T ReachOver<T>(this T button, IRect card) where T : Control
    {
        var (bounds, place) = (card.Rect.Bounds, button.Rect.LocalPosition);
        button.Rect.Add(new TouchArea { Area = new Box(bounds.Min - place, bounds.Max - place) });
        return button;
    }

    /// <summary>Says whether it can be used at all.</summary>
    /// <param name="patience">Seconds until it shows that it is locked: some locks are only short breaks.</param>
    public static void Lock(this Control button, bool locked, float patience = 0)
    {
        button.Feel = button.Feel with { Patience = locked ? patience : MultiTargetButtonConfigs.LongestPause };
        (button.Object.Get<CanvasGroup>() ?? button.Object.Add<CanvasGroup>()).Interactable = !locked;
    }

    /// <summary>Any control of the engine as one of the game's.</summary>
    public static T AddGameButton<T>(this SceneObject face, T control) where T : Control
    {
        face.Add(new MultiTargetButtonConfigs(control));
        return face.Add(control);
    }
}
