namespace Morvane.Game;

/// <summary>A part of the top or bottom bar. The player's current place determines whether it is shown: see <see cref="PlaceRow"/>.</summary>
/// <param name="IsUnlocked">Returns whether the player has unlocked the part. Locked parts are never shown. Null if the part needn't be unlocked.</param>
/// <param name="TargetScreen">Screen that the part opens. If the game doesn't have this screen, the part is never shown.</param>
public sealed record SidebarPart(BarParts Id, UIElementAnimation Element, Func<bool>? IsUnlocked = null, E_ScreenName TargetScreen = E_ScreenName.None)
{
    public bool CanBeShown
    {
        get
        {
            if (TargetScreen != E_ScreenName.None && !ScreensManager.Instance!.Exists(TargetScreen))
                return false;
            return IsUnlocked is null || IsUnlocked();
        }
    }

    /// <summary>Shows and hides the parts of a bar.</summary>
    /// <param name="shown">Parts to show, if they can be shown. All others are hidden, except for <paramref name="unchanged"/>.</param>
    public static void ApplyVisibility(IEnumerable<SidebarPart> parts, BarParts shown, BarParts unchanged)
    {
        foreach (var part in parts)
            if (!unchanged.HasFlag(part.Id))
                part.Element.Show(shown.HasFlag(part.Id) && part.CanBeShown);
    }
}
