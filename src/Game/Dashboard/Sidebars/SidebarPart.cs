namespace Morvane.Game;

/// <summary>A part of a sidebar that comes and goes with the states of the game, by a table of signs.</summary>
/// <param name="IsUnlocked">Whether the player has come far enough for it. Where the table lets it come, this still decides.</param>
/// <param name="LeadsTo">The screen behind it: without that there is no way to it.</param>
public sealed record SidebarPart(UIElementAnimation Element, Func<bool>? IsUnlocked = null, E_ScreenName LeadsTo = E_ScreenName.None)
{
    public bool CanBeShown => (LeadsTo == E_ScreenName.None || ScreensManager.Instance!.Has(LeadsTo)) && IsUnlocked?.Invoke() != false;

    /// <param name="signs">One for each part: + lets it come, - lets it go, a dot leaves it as it is.</param>
    public static void Follow(string signs, IReadOnlyList<SidebarPart> parts)
    {
        for (var i = 0; i < parts.Count; i++)
            if (signs[i] != '.')
                parts[i].Element.Show(signs[i] == '+' && parts[i].CanBeShown);
    }
}
