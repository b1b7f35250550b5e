using Morvane.Rules;

namespace Morvane.World;

/// <summary>The settings of a player, and their profile.</summary>
internal static class PlayerSettings
{
    /// <summary>Names of all settings that are stored, with the maximum length of their values. Others are ignored, e.g. the push token.</summary>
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

    /// <summary>Default settings of a new player. The game would turn off any of them that is missing.</summary>
    public static Dictionary<string, string> OfNewPlayer(string language) => new()
    {
        ["language"] = language, ["music"] = "1", ["sound_fx"] = "1", ["vibrations"] = "1", ["push_notifications"] = "1", ["intro_animation"] = "1",
    };

    public static void Update(Call call)
    {
        var player = call.Player;
        foreach (var (key, longest) in _longest)
        {
            // Skip unchanged settings. The game sends the portrait, for example, each time that the name is changed.
            if (Texts.Cleaned(call[key], longest) is not { Length: > 0 } value || player.settings.GetValueOrDefault(key) == value)
                continue;
            player.settings[key] = value;
            if (player.hasPlayed && _counted.TryGetValue(key, out var objective))
                Objectives.Count(call, objective);
        }
    }

    public static void Tell(Call call) => call.Tell("country", call.Player.Country).Tell("settings", call.Player.settings);
}
