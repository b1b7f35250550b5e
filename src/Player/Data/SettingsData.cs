using Morvane.Rules;

namespace Morvane.Player;

/// <summary>What the level shows of the player's play.</summary>
public enum E_ScoreSystem { NoScore, StarsAndTime }

/// <summary>How the tiles enter the board.</summary>
public enum E_TileIntroAnimation { TileRain, TileFade }

/// <summary>
/// All settings that are saved, as a new player has them. A new one needs only its line here, and some place where the player can
/// change it.
/// </summary>
public class SettingsData
{
    public bool music = true;
    public bool sfx = true;

    /// <summary>The name of the language's member in <see cref="E_GameLanguage"/>; empty until one is chosen.</summary>
    public string language = "";
    public bool thunderOnlyDuringTournaments;
    public bool confirmUsingBoosters;
    public bool autoComplete;
    public bool pushNotifications = true;
    public bool queueBarOnTop = true;
    public bool tileAnimations = true;
    public bool breakingBlockAnimation = true;

    /// <summary>Read by nobody any more.</summary>
    public bool desaturatedTiles;

    /// <summary>The last push token that the server knows, protected.</summary>
    public string firebaseToken = "";
    public E_ScoreSystem scoreSystem;
    public E_TilesetName tileset = E_TilesetName.original;
    public E_TileIntroAnimation introAnimation = E_TileIntroAnimation.TileFade;
    public bool vibrations = true;

    /// <summary>That of the level being loaded.</summary>
    public E_GameDifficulty gameDifficulty = E_GameDifficulty.Medium;

    // What the consent flow knows.
    public bool isUserFromEU;
    public bool usercentricsFirstTimeCall = true;
    public bool usercentricsResponse;
    public int usercentricsInteraction = PlayerSettingsSO.NoInteraction;

    /// <inheritdoc cref="PlayerInventory.isGuess"/>
    public bool isGuess;

    protected void CopyFrom(SettingsData other)
    {
        foreach (var setting in typeof(SettingsData).GetFields())
            setting.SetValue(this, setting.GetValue(other));
    }
}
