using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>How the player likes to play. Loaded before everything else, saved whole after each change.</summary>
public sealed partial class PlayerSettingsSO : SettingsData
{
    public const string FileName = "playerSettings.json";

    /// <summary>From the last login; not saved.</summary>
    public bool CMPValueOn1, CMPPersonalized;

    private readonly StoredRecord<SettingsData> _file = new(FileName, folder: "");

    /// <summary>The last push token that the server knows.</summary>
    public new string firebaseToken
    {
        get => MorvaneGame.App.Secrets.Read(base.firebaseToken) ?? "";
        set => base.firebaseToken = value.Length == 0 ? "" : MorvaneGame.App.Secrets.Protect(value);
    }

    // Two have other names in the file.
    public bool breakingBlocksAnimation { get => breakingBlockAnimation; set => breakingBlockAnimation = value; }
    public E_TilesetName selectedTileset { get => tileset; set => tileset = value; }

    public static Signal OnScoreSystemChanged { get; } = new();
    public static Signal QueueBarChangedSides { get; } = new();
    public static Signal AutoCompleteSwitched { get; } = new();

    /// <summary>Whether there is to be music, and whether sounds.</summary>
    public static Signal<bool, bool> AudioSwitchesSet { get; } = new();

    public IEnumerator<Wait> LoadPlayerSettings()
    {
        yield return Wait.Frame;
        // Settings without a player are left over from one whose data was deleted.
        var isNew = !DataManager.Instance.PlayerInfoSaved && !DataManager.Instance.PlayerCredentialsExists;
        if (!_file.Read())
            Log.Debug("playerSettings is Null or Empty");
        Take(isNew ? new SettingsData() : _file.Record);
        isGuess |= !_file.WasFound && DataManager.Instance.PlayerCredentialsExists;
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
    }

    private void Take(SettingsData saved)
    {
        CopyFrom(saved);
        // Both are on until the player has turned them off by hand.
        tileAnimations |= !TileAnimationsSettingHasBeenManuallySet;
        breakingBlockAnimation |= !BreakingBlocksAnimationsHasBeenManuallySet;
        tileset = Enum.IsDefined(tileset) ? tileset : E_TilesetName.original;
        introAnimation = Known(introAnimation);
        UsercentricsInteraction = usercentricsInteraction;
    }

    public void SavePlayerSettings()
    {
        usercentricsInteraction = UsercentricsInteraction;
        _file.Replace(this);
        _file.Save();
    }

    /// <summary>By the names of the server, with what the profile shows.</summary>
    internal Dictionary<string, string> ForServer(PlayerProfileData profile)
    {
        Dictionary<string, string> told = [];
        if (!isGuess)
        {
            foreach (var (name, setting) in Switches)
                told[name] = Said(setting(this));
            (told["intro_animation"], told["tileset"]) = ($"{introAnimation:D}", $"{selectedTileset:D}");
            // The one that was chosen: the game may speak another where it has no letters for it.
            told["language"] = (Enum.TryParse<E_GameLanguage>(language, out var chosen) ? chosen : LocalizationManager.currentLanguageType).GetDescription();
        }
        if (!profile.isGuess)
            (told["avatar"], told["username"]) = ($"{profile.PlayerAvatarIndex}", profile.playerName);
        return told;
    }

    /// <summary>Takes the settings that the server keeps.</summary>
    public void UpdateSettings(JsonData settings)
    {
        foreach (var (name, setting) in Switches)
            if (settings[name].Exists || _offIfUnnamed.Contains(name))
                setting(this) = settings[name].Int == 1;
        if ((E_TilesetName)settings["tileset"].Int is var tileset && Enum.IsDefined(tileset))
            selectedTileset = tileset;
        introAnimation = Known((E_TileIntroAnimation)settings["intro_animation"].Int);
        if (GetGameLanguageFromISoCode(settings["language"].Text) is { } known)
            language = known;
        isGuess = false;
        SavePlayerSettings();
    }

    /// <summary>The name of the language with this code, or none.</summary>
    public static string? GetGameLanguageFromISoCode(string code) =>
        Enum.GetValues<E_GameLanguage>().Where(language => language.GetDescription() == code).Select(language => $"{language}").FirstOrDefault();

    private static E_TileIntroAnimation Known(E_TileIntroAnimation animation) =>
        (E_TileIntroAnimation)Math.Clamp((int)animation, (int)E_TileIntroAnimation.TileRain, (int)E_TileIntroAnimation.TileFade);
}
