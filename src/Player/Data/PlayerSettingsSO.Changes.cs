using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>What the player can change, and who is told of it.</summary>
public sealed partial class PlayerSettingsSO
{
    public void ToggleMusic()
    {
        Change(ref music, !music, "music");
        SetAudioSwitches();
    }

    public void ToggleSFX()
    {
        Change(ref sfx, !sfx, "sound_fx");
        SetAudioSwitches();
    }

    public void ToggleVibrations() => Change(ref vibrations, !vibrations, "vibrations");

    public void ToggleThundersOnlyDuringTournaments() =>
        Change(ref thunderOnlyDuringTournaments, !thunderOnlyDuringTournaments, "thunder_only_tournaments");

    public void ToggleConfirmUsingBoosters() => Change(ref confirmUsingBoosters, !confirmUsingBoosters, "confirm_boosters");

    public void ToggleAutoComplete()
    {
        Change(ref autoComplete, !autoComplete, "autocomplete");
        AutoCompleteSwitched.Raise();
    }

    public void TogglePushNotifications() => Change(ref pushNotifications, !pushNotifications, "push_notifications");

    public void ToggleQueueBarAtBottom()
    {
        queueBarOnTop = !queueBarOnTop;
        SavePlayerSettings();
        QueueBarChangedSides.Raise();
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

    public void ChangeLanguage(E_GameLanguage chosen)
    {
        language = $"{chosen}";
        Tell("language", chosen.GetDescription());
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
        Tell("intro_animation", $"{animation:D}");
    }

    public void UpdateSelectedTileset(E_TilesetName tileset)
    {
        selectedTileset = tileset;
        APIManager.SettingsAPI.SettingUpdate("tileset", $"{tileset:D}");
        ObjectivesRegister.UpdateTileset();
        SavePlayerSettings();
    }

    /// <summary>Chooses how kindly a regular level is dealt: the first ten by hand.</summary>
    public void GetDifficultyForLevel(int level) => ChangeGameDifficulty(DifficultySetting.OfLevel(level));

    /// <summary>Waits until the server knows the player, then hands it a new token for push messages.</summary>
    public void UpdateFirebaseToken(string token)
    {
        MorvaneGame.App.Tasks.Run(Send());

        IEnumerator<Wait> Send()
        {
            yield return Wait.Until(() => APIManager.IsPlayerAuthed);
            firebaseToken = token;
            APIManager.SettingsAPI.UpdateFirebaseToken(token);
            SavePlayerSettings();
        }
    }

    private void Change(ref bool setting, bool value, string key)
    {
        setting = value;
        Tell(key, value ? "1" : "0");
    }

    private void Tell(string key, string value)
    {
        APIManager.SettingsAPI.SettingUpdate(key, value);
        SavePlayerSettings();
    }
}
