using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>
/// The player's settings. Loaded before all other data, and saved after each change. Inherits the saved settings, so that the game can use them directly,
/// e.g. <c>Settings.music</c>.
/// </summary>
public sealed partial class PlayerSettingsSO : SettingsData
{
    public const string FileName = "playerSettings.json";

    private readonly StoredRecord<SettingsData> _storedSettings = new(FileName, folder: "");

    /// <summary>Push token that was last sent to the server. Hides the saved field of the same name, which contains the token in encrypted form.</summary>
    public new string firebaseToken
    {
        get => MorvaneGame.App.Secrets.Unprotect(base.firebaseToken) ?? "";
        set => base.firebaseToken = value.Length == 0 ? "" : MorvaneGame.App.Secrets.Protect(value);
    }

    // These settings have different names in the saved file.
    public bool breakingBlocksAnimation { get => breakingBlockAnimation; set => breakingBlockAnimation = value; }
    public E_TilesetName selectedTileset { get => tileset; set => tileset = value; }

    public bool TileAnimationsSettingHasBeenManuallySet
    {
        get => Preferences.GetInt("tile_animations_setting_set") == 1;
        set => Preferences.SetFlag("tile_animations_setting_set", value);
    }

    public bool BreakingBlocksAnimationsHasBeenManuallySet
    {
        get => Preferences.GetInt("breaking_blocks_animation_settings_set") == 1;
        set => Preferences.SetFlag("breaking_blocks_animation_settings_set", value);
    }

    private static Preferences Preferences => MorvaneGame.App.Preferences;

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
        // Only the members of SettingsData are saved, not those of this class.
        _storedSettings.Replace(this);
        _storedSettings.Save();
    }

    private static E_TileIntroAnimation GetValidIntroAnimation(E_TileIntroAnimation animation) =>
        (E_TileIntroAnimation)Math.Clamp((int)animation, (int)E_TileIntroAnimation.TileRain, (int)E_TileIntroAnimation.TileFade);
}
