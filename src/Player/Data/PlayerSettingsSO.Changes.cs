using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// Methods that change a setting. They save it, and inform the server or the open screens where necessary.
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

    public void ToggleMusic()
    {
        Toggle("music");
        ApplyAudioSettings();
    }

    public void ToggleSFX()
    {
        Toggle("sound_fx");
        ApplyAudioSettings();
    }

    public void ToggleVibrations() => Toggle("vibrations");

    public void ToggleThundersOnlyDuringTournaments() => Toggle("thunder_only_tournaments");

    public void ToggleConfirmUsingBoosters() => Toggle("confirm_boosters");

    public void ToggleAutoComplete()
    {
        Toggle("autocomplete");
        AutoCompleteToggled.Raise();
    }

    public void TogglePushNotifications() => Toggle("push_notifications");

    public void ToggleQueueBarAtBottom()
    {
        queueBarOnTop = !queueBarOnTop;
        SavePlayerSettings();
        QueueBarSideChanged.Raise();
    }

    public void ToggleTileAnimations()
    {
        TileAnimationsSettingHasBeenManuallySet = true;
        tileAnimations = !tileAnimations;
        SavePlayerSettings();
    }

    public void ToggleBreakingBlocksAnimation()
    {
        BreakingBlocksAnimationsHasBeenManuallySet = true;
        breakingBlocksAnimation = !breakingBlocksAnimation;
        SavePlayerSettings();
    }

    public void ChangeLanguage(E_GameLanguage newLanguage)
    {
        language = $"{newLanguage}";
        ReportSetting("language", newLanguage.GetDescription());
    }

    public void ChangeScoreSystem(E_ScoreSystem system)
    {
        scoreSystem = system;
        SavePlayerSettings();
        OnScoreSystemChanged.Raise();
    }

    public void ChangeGameDifficulty(E_GameDifficulty difficulty)
    {
        gameDifficulty = difficulty;
        SavePlayerSettings();
    }

    public void ChangeIntroAnimation(E_TileIntroAnimation animation)
    {
        introAnimation = animation;
        ReportSetting("intro_animation", $"{animation:D}");
    }

    public void UpdateSelectedTileset(E_TilesetName tileset)
    {
        selectedTileset = tileset;
        APIManager.SettingsAPI.SettingUpdate("tileset", $"{tileset:D}");
        ObjectivesRegistry.UpdateTileset();
        SavePlayerSettings();
    }

    /// <summary>Sets the game's difficulty to that of the given regular level.</summary>
    public void GetDifficultyForLevel(int level) => ChangeGameDifficulty(DifficultySetting.GetLevelDifficulty(level));

    /// <summary>Sends a new push token to the server as soon as the player is logged in.</summary>
    public void UpdateFirebaseToken(string token) => MorvaneGame.App.Tasks.Run(C_SendFirebaseToken(token));

    private IEnumerator<Wait> C_SendFirebaseToken(string token)
    {
        yield return Wait.Until(() => APIManager.IsPlayerAuthed);
        firebaseToken = token;
        APIManager.SettingsAPI.UpdateFirebaseToken(token);
        SavePlayerSettings();
    }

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
}
