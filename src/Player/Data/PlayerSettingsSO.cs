using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The player's settings. Loaded before all other data, and saved after each change.</summary>
public sealed partial class PlayerSettingsSO : SettingsData
{
    public const string FileName = "playerSettings.json";

    /// <summary>Whether the server requires consent to the use of data. Not saved, as the server sends this at each login.</summary>
    public bool CMPValueOn1;

    /// <summary>Whether the privacy settings have a switch for personalised ads. Not saved, as the server sends this at each login.</summary>
    public bool CMPPersonalized;

    private readonly StoredRecord<SettingsData> _storedSettings = new(FileName, folder: "");

    /// <summary>Decrypted push token that was last sent to the server.</summary>
    public new string firebaseToken
    {
        get => MorvaneGame.App.Secrets.Unprotect(base.firebaseToken) ?? "";
        set => base.firebaseToken = value.Length == 0 ? "" : MorvaneGame.App.Secrets.Protect(value);
    }

    // These settings have different names in the saved file.
    public bool breakingBlocksAnimation { get => breakingBlockAnimation; set => breakingBlockAnimation = value; }
    public E_TilesetName selectedTileset { get => tileset; set => tileset = value; }

    public static Signal OnScoreSystemChanged { get; } = new();
    public static Signal QueueBarSideChanged { get; } = new();
    public static Signal AutoCompleteToggled { get; } = new();

    /// <summary>
    /// Raised when music or sound effects may have been turned on or off. The first argument is true if music is on, the second if sound effects are
    /// on.
    /// </summary>
    public static Signal<bool, bool> AudioSettingsApplied { get; } = new();

    public IEnumerator<Wait> LoadPlayerSettings()
    {
        yield return Wait.NextFrame;
        // Ignore saved settings if there is no player: they belong to a previous player, whose data was deleted.
        var isNew = !DataManager.Instance.PlayerInfoSaved && !DataManager.Instance.PlayerCredentialsExists;
        if (!_storedSettings.Read())
            Log.Debug("playerSettings is Null or Empty");
        ApplySettings(isNew ? new SettingsData() : _storedSettings.Record);
        var wasFileLost = !_storedSettings.WasFound && DataManager.Instance.PlayerCredentialsExists;
        if (wasFileLost)
            isGuess = true;
        ApplyAudioSettings();
        yield return Wait.NextFrame;
    }

    /// <summary>Informs the listeners of <see cref="AudioSettingsApplied"/> whether music and sound effects are on.</summary>
    public void ApplyAudioSettings() => AudioSettingsApplied.Raise(music, sfx);

    /// <summary>Resets the settings in memory, otherwise the next save would restore the previous player's settings.</summary>
    internal void Reset()
    {
        ApplySettings(new SettingsData());
        CMPValueOn1 = false;
        CMPPersonalized = false;
    }

    private void ApplySettings(SettingsData saved)
    {
        CopyFrom(saved);
        // Both animations are on unless the player has turned them off.
        if (!TileAnimationsSettingHasBeenManuallySet)
            tileAnimations = true;
        if (!BreakingBlocksAnimationsHasBeenManuallySet)
            breakingBlockAnimation = true;
        if (!Enum.IsDefined(tileset))
            tileset = E_TilesetName.original;
        introAnimation = GetValidIntroAnimation(introAnimation);
        UsercentricsInteraction = usercentricsInteraction;
    }

    public void SavePlayerSettings()
    {
        usercentricsInteraction = UsercentricsInteraction;
        _storedSettings.Replace(this);
        _storedSettings.Save();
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
            values["username"] = profile.playerName;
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
        language = GetGameLanguageFromISoCode(settings["language"].Text) ?? language;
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

    private static E_TileIntroAnimation GetValidIntroAnimation(E_TileIntroAnimation animation) =>
        (E_TileIntroAnimation)Math.Clamp((int)animation, (int)E_TileIntroAnimation.TileRain, (int)E_TileIntroAnimation.TileFade);
}
