using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

// Exchanges the settings that belong to the player's account with the server.
public sealed partial class PlayerSettingsSO
{
    /// <summary>Returns a reference to the field of an on/off setting, to read or change it.</summary>
    internal delegate ref bool ToggleAccessor(PlayerSettingsSO settings);

    /// <summary>On/off settings that the server stores with the account. The keys are the server's names for them.</summary>
    internal static Dictionary<string, ToggleAccessor> SyncedToggles { get; } = new()
    {
        ["music"] = static settings => ref settings.music,
        ["sound_fx"] = static settings => ref settings.sfx,
        ["vibrations"] = static settings => ref settings.vibrations,
        ["thunder_only_tournaments"] = static settings => ref settings.thunderOnlyDuringTournaments,
        ["confirm_boosters"] = static settings => ref settings.confirmUsingBoosters,
        ["autocomplete"] = static settings => ref settings.autoComplete,
        ["push_notifications"] = static settings => ref settings.pushNotifications,
    };

    /// <summary>
    /// Toggles that even the oldest servers support. A toggle in this list is switched off if the server doesn't send it. Don't add new toggles, as
    /// older servers never send them.
    /// </summary>
    private static readonly string[] _togglesSupportedByAllServers =
        ["music", "sound_fx", "vibrations", "thunder_only_tournaments", "confirm_boosters", "autocomplete", "push_notifications"];

    /// <summary>Switches a setting of <see cref="SyncedToggles"/> on or off, and informs the server.</summary>
    internal void Toggle(string name)
    {
        ref var setting = ref SyncedToggles[name](this);
        setting = !setting;
        ReportSetting(name, ToServerValue(setting));
    }

    private static string ToServerValue(bool isOn) => isOn ? "1" : "0";

    private void ReportSetting(string key, string value)
    {
        APIManager.SettingsAPI.SettingUpdate(key, value);
        SavePlayerSettings();
    }

    /// <summary>
    /// Returns the player's settings, avatar and name under the server's keys. After the loss of a file or the recovery of an account, the local values
    /// are only defaults. They are left out, as the server still knows the player's own values.
    /// </summary>
    internal Dictionary<string, string> GetSettingsForServer(PlayerProfileData profile)
    {
        Dictionary<string, string> values = [];
        if (!isGuess)
        {
            foreach (var (name, setting) in SyncedToggles)
                values[name] = ToServerValue(setting(this));
            values["intro_animation"] = $"{introAnimation:D}";
            values["tileset"] = $"{selectedTileset:D}";
            // Send the chosen language, even if the game is displayed in English because this machine has no font for that language.
            var isLanguageChosen = Enum.TryParse<E_GameLanguage>(language, out var chosenLanguage);
            values["language"] = (isLanguageChosen ? chosenLanguage : LocalizationManager.currentLanguageType).GetDescription();
        }
        if (!profile.isGuess)
        {
            values["avatar"] = $"{profile.PlayerAvatarIndex}";
            // Until the player chooses a name, it is "You". Don't send that, otherwise other accounts on this computer would see a player called "You".
            values["username"] = profile.playerName == Text("you") ? "" : profile.playerName;
        }
        return values;
    }

    /// <summary>Replaces the settings with the server's.</summary>
    public void UpdateSettings(JsonData settings)
    {
        foreach (var (name, setting) in SyncedToggles)
        {
            // An older server doesn't know newer toggles. They keep their local value.
            var isKnownToServer = settings[name].Exists || _togglesSupportedByAllServers.Contains(name);
            if (isKnownToServer)
                setting(this) = settings[name].Int == 1;
        }
        var serverTileset = (E_TilesetName)settings["tileset"].Int;
        if (Enum.IsDefined(serverTileset))
            selectedTileset = serverTileset;
        introAnimation = GetValidIntroAnimation((E_TileIntroAnimation)settings["intro_animation"].Int);
        SetLanguage(GetGameLanguageFromISoCode(settings["language"].Text) ?? language);
        isGuess = false;
        SavePlayerSettings();
    }

    /// <summary>Name of the language with this ISO code; null if there is none.</summary>
    public static string? GetGameLanguageFromISoCode(string code)
    {
        foreach (var language in Enum.GetValues<E_GameLanguage>())
            if (language.GetDescription() == code)
                return $"{language}";
        return null;
    }
}
