using Morvane.Rules;

namespace Morvane.Player;

/// <summary>What the level shows of the player's play.</summary>
public enum E_ScoreSystem { NoScore, StarsAndTime }

/// <summary>How the tiles enter the board.</summary>
public enum E_TileIntroAnimation { TileRain, TileFade }

/// <summary>The settings as they are saved, with those of a new player.</summary>
public sealed class SettingsData
{
    public bool music = true;
    public bool sfx = true;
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

    /// <summary>Protected.</summary>
    public string firebaseToken = "";
    public E_ScoreSystem scoreSystem;
    public E_TilesetName tileset = E_TilesetName.original;
    public E_TileIntroAnimation introAnimation = E_TileIntroAnimation.TileFade;
    public bool vibrations = true;
    public E_GameDifficulty gameDifficulty = E_GameDifficulty.Medium;
    public bool isUserFromEU;
    public bool usercentricsFirstTimeCall = true;
    public bool usercentricsResponse;
    public int usercentricsInteraction = PlayerSettingsSO.NoInteraction;
}
