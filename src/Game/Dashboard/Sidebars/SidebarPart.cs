namespace Morvane.Game;

/// <summary>A part of a sidebar. The game state determines whether it is shown: see <see cref="PlaceRow"/>.</summary>
/// <param name="IsUnlocked">Returns whether the player has unlocked the part. Locked parts are never shown. Null if the part needn't be unlocked.</param>
/// <param name="TargetScreen">Screen that the part opens. If the game doesn't have this screen, the part is never shown.</param>
public sealed record SidebarPart(UIElementAnimation Element, Func<bool>? IsUnlocked = null, E_ScreenName TargetScreen = E_ScreenName.None)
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
    /// <param name="visibilityFlags">One character for each part, in the same order: + shows the part, - hides it, and a dot doesn't change it.</param>
    public static void ApplyVisibility(string visibilityFlags, IReadOnlyList<SidebarPart> parts)
    {
        for (var i = 0; i < parts.Count; i++)
        {
            var flag = visibilityFlags[i];
            if (flag != '.')
                parts[i].Element.Show(flag == '+' && parts[i].CanBeShown);
        }
    }
}
