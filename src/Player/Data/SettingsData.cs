using Morvane.Rules;

namespace Morvane.Player;

/// <summary>What a level shows about the player's performance.</summary>
public enum E_ScoreSystem { NoScore, StarsAndTime }

/// <summary>How the tiles enter the board.</summary>
public enum E_TileIntroAnimation { TileRain, TileFade }

/// <summary>All saved settings with their default values. To add a setting, add a field here and an option to change it.</summary>
public class SettingsData
{
    public bool music = true;
    public bool sfx = true;

    /// <summary>Name of an <see cref="E_GameLanguage"/>; empty until one is chosen.</summary>
    public string language = "";
    public bool thunderOnlyDuringTournaments;
    public bool confirmUsingBoosters;
    public bool autoComplete;
    public bool pushNotifications = true;
    public bool queueBarOnTop = true;
    public bool tileAnimations = true;
    public bool breakingBlockAnimation = true;

    /// <summary>No longer used by the game.</summary>
    public bool desaturatedTiles;

    /// <summary>Encrypted push token that was last sent to the server.</summary>
    public string firebaseToken = "";
    public E_ScoreSystem scoreSystem;
    public E_TilesetName tileset = E_TilesetName.original;
    public E_TileIntroAnimation introAnimation = E_TileIntroAnimation.TileFade;
    public bool vibrations = true;

    /// <summary>Difficulty of the level being loaded.</summary>
    public E_GameDifficulty gameDifficulty = E_GameDifficulty.Medium;

    // State of the consent dialogs.
    public bool isUserFromEU;
    public bool usercentricsFirstTimeCall = true;
    public bool usercentricsResponse;
    public int usercentricsInteraction = PlayerSettingsSO.ConsentUnanswered;

    /// <inheritdoc cref="PlayerInventory.isGuess"/>
    public bool isGuess;

    protected void CopyFrom(SettingsData other)
    {
        foreach (var setting in typeof(SettingsData).GetFields())
            setting.SetValue(this, setting.GetValue(other));
    }
}
