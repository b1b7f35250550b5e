using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// Methods that change a setting. They save it, and inform the server or the open screens where necessary.
public sealed partial class PlayerSettingsSO
{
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
        SetLanguage($"{newLanguage}");
        ReportSetting("language", newLanguage.GetDescription());
    }

    private void SetLanguage(string newLanguage)
    {
        if (newLanguage != $"{LocalizationManager.currentLanguageType}")
            Profile.RemoveDefaultName();
        language = newLanguage;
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
}
