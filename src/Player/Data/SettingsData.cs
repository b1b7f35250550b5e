using Morvane.Rules;

namespace Morvane.Player;

/// <summary>What a level shows about the player's performance.</summary>
public enum E_ScoreSystem { NoScore, StarsAndTime }

/// <summary>How the tiles enter the board.</summary>
public enum E_TileIntroAnimation { TileRain, TileFade }

/// <summary>All saved settings with their default values. To add a setting, add a field here, and an option on the settings screen.</summary>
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

    /// <summary>Stored in the file, but not used by the game.</summary>
    public bool desaturatedTiles;

    /// <summary>Encrypted push token that was last sent to the server.</summary>
    public string firebaseToken = "";
    public E_ScoreSystem scoreSystem;
    public E_TilesetName tileset = E_TilesetName.original;
    public E_TileIntroAnimation introAnimation = E_TileIntroAnimation.TileFade;
    public bool vibrations = true;

    /// <summary>Difficulty of the level being loaded.</summary>
    public E_GameDifficulty gameDifficulty = E_GameDifficulty.Medium;

    /// <summary>True if the player had to be asked for consent to the use of their data, as is required in the EU.</summary>
    public bool isUserFromEU;

    /// <summary>False once the game has checked whether it has to ask for consent.</summary>
    public bool usercentricsFirstTimeCall = true;

    /// <summary>Whether the player has answered the consent questions.</summary>
    public bool usercentricsResponse;

    /// <summary>The player's answer to the consent questions, see <see cref="PlayerSettingsSO.UsercentricsInteraction"/>.</summary>
    public int usercentricsInteraction = PlayerSettingsSO.ConsentUnanswered;

    /// <summary>True if the server's data should replace these settings, because their file was lost or the account was just recovered.</summary>
    public bool isGuess;

    protected void CopyFrom(SettingsData other)
    {
        foreach (var setting in typeof(SettingsData).GetFields())
            setting.SetValue(this, setting.GetValue(other));
    }
}
