namespace Morvane.Player;

/// <summary>The tournament of the players as it is saved.</summary>
public sealed class GoldenTileTournamentData : IPartInTournament
{
    public string tournamentStartDate = "";
    public string tournamentEndDate = "";

    /// <summary>A word of the server that finds the texts and pictures of the season.</summary>
    public string season = "";
    public int currentPosition { get; set; } = 100;
    public bool playerIsParticipating { get; set; }
    public bool playerHasCompletedTournament { get; set; }
    public bool eventStarted;
    public bool tournamentHasFinished { get; set; }
    public List<GoldenTileTournamentRankingsItem> rankingsList = [];

    /// <summary>Those of the season.</summary>
    public int currentFlowers;

    /// <summary>Before the last gain.</summary>
    public int previousFlowers;
    public string endedSeason = "";
    public bool hasPurchasedSpecialBoltsOffer;

    /// <summary>In this tournament, as the server was told.</summary>
    public int collectedTiles;

    /// <summary>The one that the last results have brought, from 1.</summary>
    public int earnedCrown;

    /// <summary>The player has not been told yet that it is his of that season.</summary>
    public bool endOfSeasonIsNews;
}

/// <summary>One player in the tournament.</summary>
public sealed class GoldenTileTournamentRankingsItem
{
    public string user_id = "";
    public string username = "";
    public int avatar;
    public int flowers;
    public string avatar_url = "";

    /// <summary>Golden tiles collected.</summary>
    public int score;
    public int position;
    public int reward_coins;
    public int reward_flowers;
    public int crown_level;
    public bool is_self;
    public AvatarData avatarData = new(false, 0, "");
}

/// <summary>What a tournament pays.</summary>
public sealed record TournamentReward(int Coins = 0, int Flowers = 0);

/// <summary>A crown on the shelves of a profile.</summary>
public sealed class GoldenTileTournamentCrownData
{
    public string season = "";
    public int monthsAgo;

    /// <summary>1 to 15.</summary>
    public int level;
    public bool visible;
    public bool mustBeAnimated;
}
