using Morvane.Rules;

namespace Morvane.World;

/// <summary>Stores the player's settings, and the name and portrait of their profile.</summary>
internal static class PlayerSettings
{
    /// <summary>
    /// Names of all settings that are stored, with the maximum length of their values. All others, such as the push token, are ignored.
    /// </summary>
    private static readonly Dictionary<string, int> _maxLengthsBySetting = new()
    {
        ["music"] = 1, ["sound_fx"] = 1, ["vibrations"] = 1, ["thunder_only_tournaments"] = 1, ["confirm_boosters"] = 1, ["autocomplete"] = 1,
        ["push_notifications"] = 1, ["intro_animation"] = 1, ["tileset"] = 1, ["language"] = 2, ["avatar"] = 4, ["username"] = 15,
    };

    private static readonly Dictionary<string, E_ObjectiveType> _objectivesBySetting = new()
    {
        ["avatar"] = E_ObjectiveType.change_your_portrait, ["username"] = E_ObjectiveType.change_your_username,
        ["tileset"] = E_ObjectiveType.change_your_tileset,
    };

    /// <summary>Default settings of a new player. If they were missing, the game would turn off music, sound effects and vibrations, for example.</summary>
    public static Dictionary<string, string> CreateDefault(string language) => new()
    {
        ["language"] = language, ["music"] = "1", ["sound_fx"] = "1", ["vibrations"] = "1", ["push_notifications"] = "1", ["intro_animation"] = "1",
    };

    public static void Update(RequestContext context)
    {
        var player = context.Player;
        foreach (var (key, maxLength) in _maxLengthsBySetting)
        {
            var value = TextCleaner.Clean(context[key], maxLength);
            // The game sends the portrait, for example, each time that the name is changed.
            var isUnchanged = player.settings.GetValueOrDefault(key) == value;
            if (value.Length == 0 || isUnchanged)
                continue;
            player.settings[key] = value;
            if (player.hasPlayed && _objectivesBySetting.TryGetValue(key, out var objective))
                Objectives.AddProgress(context, objective);
        }
    }

    public static void AddToResponse(RequestContext context) => context.Add("country", context.Player.CountryCode).Add("settings", context.Player.settings);
}
