using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>What the player can change, and who is told of it.</summary>
public sealed partial class PlayerSettingsSO
{
    internal delegate ref bool Switch(PlayerSettingsSO settings);

    /// <summary>Those that come back with the account, by the names under which the world keeps them.</summary>
    internal static Dictionary<string, Switch> Switches { get; } = new()
    {
        ["music"] = static settings => ref settings.music,
        ["sound_fx"] = static settings => ref settings.sfx,
        ["vibrations"] = static settings => ref settings.vibrations,
        ["thunder_only_tournaments"] = static settings => ref settings.thunderOnlyDuringTournaments,
        ["confirm_boosters"] = static settings => ref settings.confirmUsingBoosters,
        ["autocomplete"] = static settings => ref settings.autoComplete,
        ["push_notifications"] = static settings => ref settings.pushNotifications,
    };

    /// <summary>Servers may leave these out where they are off. Any other that a server doesn't name is newer than that server, and stays.</summary>
    private static readonly string[] _offIfUnnamed =
        ["music", "sound_fx", "vibrations", "thunder_only_tournaments", "confirm_boosters", "autocomplete", "push_notifications"];

    public void ToggleMusic()
    {
        Toggle("music");
        SetAudioSwitches();
    }

    public void ToggleSFX()
    {
        Toggle("sound_fx");
        SetAudioSwitches();
    }

    public void ToggleVibrations() => Toggle("vibrations");

    public void ToggleThundersOnlyDuringTournaments() => Toggle("thunder_only_tournaments");

    public void ToggleConfirmUsingBoosters() => Toggle("confirm_boosters");

    public void ToggleAutoComplete()
    {
        Toggle("autocomplete");
        AutoCompleteSwitched.Raise();
    }

    public void TogglePushNotifications() => Toggle("push_notifications");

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

    internal void Toggle(string name)
    {
        ref var setting = ref Switches[name](this);
        setting = !setting;
        Tell(name, Said(setting));
    }

    private static string Said(bool on) => on ? "1" : "0";

    private void Tell(string key, string value)
    {
        APIManager.SettingsAPI.SettingUpdate(key, value);
        SavePlayerSettings();
    }
}
