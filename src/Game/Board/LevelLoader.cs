using Morvane.Engine;

namespace Morvane.Game;

/// <summary>Turns a level into a board: a new one, or one that was left.</summary>
public sealed partial class LevelLoader : Behaviour
{
    /// <summary>The board lies there, and the player may begin.</summary>
    public static event Action? HasFinishedInitialization;

    /// <summary>Thunders will strike at the start of this level.</summary>
    public static event Action? ShowThundersPanel;

    /// <summary>A tile was struck.</summary>
    public static event Action? CountThunder;

    public static event Action? HideThundersPanel;

    internal static void Forget() => (HasFinishedInitialization, ShowThundersPanel, CountThunder, HideThundersPanel) = (null, null, null, null);
}
