using System.Globalization;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

public enum E_PlayerProfileTab { Stats, Awards, Prizes, Collection }

/// <summary>A player's profile, as other players can see it.</summary>
public sealed class PlayerProfileData
{
    public string playerName = "";

    /// <summary>Id of the player. Only set in the profiles of others.</summary>
    public int playerId;

    /// <summary>Saved value of <see cref="PlayerAvatarIndex"/>.</summary>
    public int _playerAvatarIndex = -1;
    public string playerCountryCode = "";
    public string playerCountryTranslatedName = "";

    /// <summary>Number of the player's last valid avatar. Used if the current number is 0, which isn't a valid avatar.</summary>
    public int avatarIndexFallback;

    /// <summary>
    /// True if this profile is only a guess, because its file was lost or the account was just recovered. The server's profile should replace it, even if
    /// the game is restarted before the server responds.
    /// </summary>
    public bool isGuess;

    /// <summary>Whether the player has chosen a name.</summary>
    public bool playerNameHasBeenSetLocalyAlready;
    public int crownLevel;

    /// <summary>Name of the player's club; empty if they aren't in a club.</summary>
    public string clubName = "";
    public int clubId;
    public int clubMembersHelped;
    public int clubColor;
    public int clubIcon;
    public int wisdom;
    public bool onlineStatus;
    public int levelsCompleted;
    public int gamesPlayed;
    public int totalTimePlayedInHours;
    public int totalTimePlayedInSeconds;
    public int dailyChallengesCompleted;

    /// <summary>Number of completed months of daily challenges.</summary>
    public int trophiesWon;
    public List<GoldenTileTournamentCrownData> earnedGoldenTileTournamentCrowns = [];
    public int lastClaimedCrownLevel = -1;
    public string lastClaimedCrownSeason = "";
    public DailyChallengeData dailyChallengeCompletedMonthsData = new();
    public List<E_TilesetName> purchasedTilesets = [];
    public List<int> purchasedAvatars = [];

    public PlayerProfileData() { }

    /// <summary>Creates a profile from the server's response.</summary>
    public PlayerProfileData(JsonData response)
    {
        playerName = response["username"].Text;
        playerCountryCode = response["country"].Text;
        playerCountryTranslatedName = LocalizationManager.GetCountryName(playerCountryCode);
        PlayerAvatarIndex = response["avatar"].Int;
        crownLevel = response["crown_level"].Int;
        clubName = response["club_name"].Text;
        clubId = response["club_id"].Int;
        clubColor = response["club_color"].Int;
        clubIcon = response["club_icon"].Int;
        onlineStatus = response["online"].Int == 1;
        ReadStatistics(response["stats"]);
        purchasedTilesets.AddRange(response["tilesets"].Select(tileset => (E_TilesetName)tileset.Int));
        purchasedAvatars.AddRange(response["avatars"].Select(avatar => avatar.Int).Where(avatar => avatar < Avatars.FirstWonAvatarNumber));
    }

    /// <summary>Number of the player's avatar; -1 if none is set yet.</summary>
    public int PlayerAvatarIndex
    {
        get => _playerAvatarIndex;
        set => _playerAvatarIndex = value;
    }

    /// <summary>Seconds since the player's first session, whether or not the game was running.</summary>
    public int SecondsPlayed
    {
        set
        {
            totalTimePlayedInSeconds = value;
            totalTimePlayedInHours = value / 3600;
        }
    }

    private void ReadStatistics(JsonData stats)
    {
        clubMembersHelped = stats["club_members_helped"].Int;
        wisdom = stats["wisdom"].Int;
        levelsCompleted = stats["levels_completed"].Int;
        gamesPlayed = stats["games_played"].Int;
        SecondsPlayed = stats["playing_since"].Int;
        dailyChallengesCompleted = stats["daily_challenges_completed"].Int;
        trophiesWon = stats["trophies_won"].Int;
        foreach (var trophy in stats["trophies"])
            AddTrophy(trophy.Text);
        // The server sends the oldest crown first, but the profile starts with the newest.
        foreach (var crown in stats["crowns"].Reverse())
            AddCrown(crown.Text);
    }

    /// <param name="text">Year and month of a trophy, e.g. "2026-12".</param>
    private void AddTrophy(string text)
    {
        if (TrySplitNameAndNumber(text, '-', out var yearText, out var month) && int.TryParse(yearText, CultureInfo.InvariantCulture, out var year))
            dailyChallengeCompletedMonthsData.AddCompletedMonth(year, (E_Month)month);
    }

    /// <param name="text">Season and level of a crown, e.g. "spring_7".</param>
    private void AddCrown(string text)
    {
        if (TrySplitNameAndNumber(text, '_', out var season, out var level) && level > 0)
            earnedGoldenTileTournamentCrowns.Add(new GoldenTileTournamentCrownData { season = season, level = level, visible = true });
    }

    /// <summary>Splits a text into a name and a number. Returns false if it has any other format.</summary>
    private static bool TrySplitNameAndNumber(string text, char separator, out string name, out int number)
    {
        var parts = text.Split(separator);
        name = parts[0];
        number = 0;
        return parts.Length >= 2 && int.TryParse(parts[1], CultureInfo.InvariantCulture, out number);
    }
}
