using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>How the player likes to play. Loaded before everything else, saved whole after each change.</summary>
public sealed partial class PlayerSettingsSO
{
    public const string FileName = "playerSettings.json";

    public bool music, sfx, vibrations, thunderOnlyDuringTournaments, confirmUsingBoosters, autoComplete, pushNotifications,
        queueBarOnTop, tileAnimations, breakingBlocksAnimation;

    /// <summary>The last push token that the server knows.</summary>
    public string firebaseToken = "";

    /// <summary>The name of the language's member in <see cref="E_GameLanguage"/>; empty until one is chosen.</summary>
    public string language = "";
    public E_ScoreSystem scoreSystem;
    public E_TilesetName selectedTileset;
    public E_TileIntroAnimation introAnimation;

    /// <summary>That of the level being loaded.</summary>
    public E_GameDifficulty gameDifficulty;

    // What the consent flow knows.
    public bool isUserFromEU, usercentricsFirstTimeCall, usercentricsResponse;

    /// <summary>From the last login; not saved.</summary>
    public bool CMPValueOn1, CMPPersonalized;

    public PlayerSettingsSO() => Take(new SettingsData());

    public static Signal OnScoreSystemChanged { get; } = new();
    public static Signal QueueBarChangedSides { get; } = new();

    /// <summary>Whether there is to be music, and whether sounds.</summary>
    public static Signal<bool, bool> AudioSwitchesSet { get; } = new();

    public IEnumerator<Wait> LoadPlayerSettings()
    {
        var text = SaveLoadManager.LoadFile(FileName, "");
        yield return Wait.Frame;
        // Settings without a player are left over from one whose data was deleted.
        var isNew = !DataManager.Instance.PlayerInfoSaved && !DataManager.Instance.PlayerCredentialsExists;
        if (isNew || !Json.TryRead<SettingsData>(text, out var saved))
        {
            if (text.Length == 0)
                Log.Debug("playerSettings is Null or Empty");
            saved = new SettingsData();
        }
        Take(saved);
        UsercentricsInteraction = saved.usercentricsInteraction;
        SetAudioSwitches();
        yield return Wait.Frame;
    }

    /// <summary>Has the sound follow the settings, which the server can change too.</summary>
    public void SetAudioSwitches() => AudioSwitchesSet.Raise(music, sfx);

    /// <summary>Nothing of a former player's may be written back.</summary>
    internal void Forget()
    {
        Take(new SettingsData());
        (CMPValueOn1, CMPPersonalized) = (false, false);
        UsercentricsInteraction = NoInteraction;
        Preferences.Delete(AD_INTEREST);
    }

    private void Take(SettingsData saved)
    {
        (music, sfx, vibrations) = (saved.music, saved.sfx, saved.vibrations);
        (thunderOnlyDuringTournaments, confirmUsingBoosters) = (saved.thunderOnlyDuringTournaments, saved.confirmUsingBoosters);
        (autoComplete, pushNotifications, queueBarOnTop) = (saved.autoComplete, saved.pushNotifications, saved.queueBarOnTop);
        // Both are on until the player has turned them off by hand.
        tileAnimations = saved.tileAnimations || !TileAnimationsSettingHasBeenManuallySet;
        breakingBlocksAnimation = saved.breakingBlockAnimation || !BreakingBlocksAnimationsHasBeenManuallySet;
        firebaseToken = MorvaneGame.App.Secrets.Read(saved.firebaseToken) ?? "";
        (language, scoreSystem) = (saved.language, saved.scoreSystem);
        selectedTileset = Enum.IsDefined(saved.tileset) ? saved.tileset : E_TilesetName.original;
        introAnimation = Known(saved.introAnimation);
        gameDifficulty = saved.gameDifficulty;
        (isUserFromEU, usercentricsFirstTimeCall) = (saved.isUserFromEU, saved.usercentricsFirstTimeCall);
        usercentricsResponse = saved.usercentricsResponse;
    }

    public void SavePlayerSettings() => SaveLoadManager.SaveFile(Json.Write(new SettingsData
    {
        music = music,
        sfx = sfx,
        language = language,
        thunderOnlyDuringTournaments = thunderOnlyDuringTournaments,
        confirmUsingBoosters = confirmUsingBoosters,
        autoComplete = autoComplete,
        pushNotifications = pushNotifications,
        queueBarOnTop = queueBarOnTop,
        tileAnimations = tileAnimations,
        breakingBlockAnimation = breakingBlocksAnimation,
        firebaseToken = firebaseToken.Length == 0 ? "" : MorvaneGame.App.Secrets.Protect(firebaseToken),
        scoreSystem = scoreSystem,
        tileset = selectedTileset,
        introAnimation = introAnimation,
        vibrations = vibrations,
        gameDifficulty = gameDifficulty,
        isUserFromEU = isUserFromEU,
        usercentricsFirstTimeCall = usercentricsFirstTimeCall,
        usercentricsResponse = usercentricsResponse,
        usercentricsInteraction = UsercentricsInteraction,
    }), FileName, "");

    /// <summary>By the names of the server, with what the profile shows.</summary>
    internal Dictionary<string, string> ForServer(PlayerProfileData profile)
    {
        string Said(bool on) => on ? "1" : "0";
        return new()
        {
            ["music"] = Said(music), ["sound_fx"] = Said(sfx), ["vibrations"] = Said(vibrations),
            ["thunder_only_tournaments"] = Said(thunderOnlyDuringTournaments), ["confirm_boosters"] = Said(confirmUsingBoosters),
            ["autocomplete"] = Said(autoComplete), ["push_notifications"] = Said(pushNotifications),
            ["intro_animation"] = $"{introAnimation:D}", ["tileset"] = $"{selectedTileset:D}",
            // The one that was chosen: the game may speak another where it has no letters for it.
            ["language"] = (Enum.TryParse<E_GameLanguage>(language, out var chosen) ? chosen : LocalizationManager.currentLanguageType).GetDescription(),
            ["avatar"] = $"{profile.PlayerAvatarIndex}", ["username"] = profile.playerName,
        };
    }

    /// <summary>Takes the settings that the server keeps. What the server doesn't name is off.</summary>
    public void UpdateSettings(JsonData settings)
    {
        bool On(string key) => settings[key].Int == 1;
        (music, sfx, vibrations) = (On("music"), On("sound_fx"), On("vibrations"));
        (thunderOnlyDuringTournaments, confirmUsingBoosters) = (On("thunder_only_tournaments"), On("confirm_boosters"));
        (pushNotifications, autoComplete) = (On("push_notifications"), On("autocomplete"));
        if ((E_TilesetName)settings["tileset"].Int is var tileset && Enum.IsDefined(tileset))
            selectedTileset = tileset;
        introAnimation = Known((E_TileIntroAnimation)settings["intro_animation"].Int);
        if (GetGameLanguageFromISoCode(settings["language"].Text) is { } known)
            language = known;
        SavePlayerSettings();
    }

    /// <summary>The name of the language with this code, or none.</summary>
    public static string? GetGameLanguageFromISoCode(string code) =>
        Enum.GetValues<E_GameLanguage>().Where(language => language.GetDescription() == code).Select(language => $"{language}").FirstOrDefault();

    private static E_TileIntroAnimation Known(E_TileIntroAnimation animation) =>
        (E_TileIntroAnimation)Math.Clamp((int)animation, (int)E_TileIntroAnimation.TileRain, (int)E_TileIntroAnimation.TileFade);
}
