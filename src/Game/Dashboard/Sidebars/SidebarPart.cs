namespace Morvane.Game;

/// <summary>A part of a sidebar. Whether it is shown depends on the game state: see <see cref="PlaceRow"/>.</summary>
/// <param name="IsUnlocked">Whether the player has unlocked the part. Otherwise it is never shown.</param>
/// <param name="LeadsTo">Screen that the part opens. If the game doesn't have this screen, the part is never shown.</param>
public sealed record SidebarPart(UIElementAnimation Element, Func<bool>? IsUnlocked = null, E_ScreenName LeadsTo = E_ScreenName.None)
{
    public bool CanBeShown => (LeadsTo == E_ScreenName.None || ScreensManager.Instance!.Has(LeadsTo)) && IsUnlocked?.Invoke() != false;

    /// <param name="signs">One character per part: + shows it, - hides it, a dot doesn't change it.</param>
    public static void Follow(string signs, IReadOnlyList<SidebarPart> parts)
    {
        for (var i = 0; i < parts.Count; i++)
            if (signs[i] != '.')
                parts[i].Element.Show(signs[i] == '+' && parts[i].CanBeShown);
    }
}
