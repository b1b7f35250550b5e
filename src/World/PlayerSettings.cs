using Morvane.Rules;

namespace Morvane.World;

/// <summary>How the player likes to play, and how he shows himself.</summary>
internal static class PlayerSettings
{
    /// <summary>Each with the longest value that makes sense. The push token is kept nowhere.</summary>
    private static readonly Dictionary<string, int> _longest = new()
    {
        ["music"] = 1, ["sound_fx"] = 1, ["vibrations"] = 1, ["thunder_only_tournaments"] = 1, ["confirm_boosters"] = 1, ["autocomplete"] = 1,
        ["push_notifications"] = 1, ["intro_animation"] = 1, ["tileset"] = 1, ["language"] = 2, ["avatar"] = 4, ["username"] = 15,
    };

    private static readonly Dictionary<string, E_ObjectiveType> _counted = new()
    {
        ["avatar"] = E_ObjectiveType.change_your_portrait, ["username"] = E_ObjectiveType.change_your_username,
        ["tileset"] = E_ObjectiveType.change_your_tileset,
    };

    /// <summary>As the game has them when nothing was changed. It takes for off what it isn't told of the older ones.</summary>
    public static Dictionary<string, string> OfNewPlayer(string language) => new()
    {
        ["language"] = language, ["music"] = "1", ["sound_fx"] = "1", ["vibrations"] = "1", ["push_notifications"] = "1", ["intro_animation"] = "1",
    };

    public static void Update(Call call)
    {
        var player = call.Player;
        foreach (var (key, longest) in _longest)
        {
            // A game also tells the portrait that was kept when only the name has changed.
            if (Texts.Cleaned(call[key], longest) is not { Length: > 0 } value || player.settings.GetValueOrDefault(key) == value)
                continue;
            player.settings[key] = value;
            if (player.hasPlayed && _counted.TryGetValue(key, out var objective))
                Objectives.Count(call, objective);
        }
    }

    public static void Tell(Call call) => call.Tell("country", call.Player.Country).Tell("settings", call.Player.settings);
}
