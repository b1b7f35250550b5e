using Morvane.Base;

namespace Morvane.Player;

/// <summary>Saved state of the tournament in which players are ranked by their golden tiles.</summary>
public sealed class GoldenTileTournamentData : ITournamentParticipation
{
    public string tournamentStartDate = "";
    public string tournamentEndDate = "";

    /// <summary>The server's name for the season, used to find its texts and images.</summary>
    public string season = "";
    public int currentPosition { get; set; } = 100;
    public bool playerIsParticipating { get; set; }

    /// <summary>Only set to true by the club tournament. The golden tile tournament moves on to the next one as soon as the reward is credited.</summary>
    public bool playerHasCompletedTournament { get; set; }
    public bool eventStarted;
    public bool tournamentHasFinished { get; set; }
    public List<GoldenTileTournamentRankingsItem> rankingsList = [];

    /// <summary>Flowers won in the current season.</summary>
    public int currentFlowers;

    /// <summary>
    /// Number of flowers already shown to the player. Lower than <see cref="currentFlowers"/> until the latest reward has been shown.
    /// </summary>
    public int previousFlowers;

    /// <summary>Season of the last finished tournament.</summary>
    public string endedSeason = "";

    /// <summary>Whether the player has bought the pack of thunder boosters, which is sold once per tournament.</summary>
    public bool hasPurchasedSpecialBoltsOffer;

    /// <summary>Number of golden tiles that the player has collected in this tournament, as reported to the server.</summary>
    public int collectedTiles;

    /// <summary>Level of the crown that the player had earned by the end of the last tournament; 0 if they had none.</summary>
    public int earnedCrown;

    /// <summary>Whether the game still has to show the player the crown that they won in <see cref="endedSeason"/>.</summary>
    public bool endOfSeasonIsNews;
}

/// <summary>A player in the rankings.</summary>
public sealed class GoldenTileTournamentRankingsItem
{
    public string user_id = "";
    public string username = "";
    public int avatar;
    public int flowers;
    public string avatar_url = "";

    /// <summary>Number of golden tiles collected.</summary>
    public int score;
    public int position;
    public int reward_coins;
    public int reward_flowers;
    public int crown_level;
    public bool is_self;
    public AvatarData avatarData = new(false, 0, "");

    internal static GoldenTileTournamentRankingsItem Read(JsonData row, bool isSelf)
    {
        var reward = TournamentReward.Read(row);
        return new GoldenTileTournamentRankingsItem
        {
            user_id = row["user_id"].Text,
            username = row["username"].Text,
            avatar = row["avatar"].Int,
            flowers = row["flowers"].Int,
            avatar_url = row["avatar_url"].Text,
            score = row["score"].Int,
            position = row["position"].Int,
            reward_coins = reward.Coins,
            reward_flowers = reward.Flowers,
            crown_level = row["crown_level"].Int,
            is_self = isSelf,
            avatarData = new AvatarData(isSelf, row["avatar"].Int, row["user_id"].Text, row["avatar_url"].Text, row["crown_level"].Int),
        };
    }
}

public sealed record TournamentReward(int Coins = 0, int Flowers = 0)
{
    /// <summary>Reads the reward of a response, or of a row in its rankings.</summary>
    internal static TournamentReward Read(JsonData data) => new(data["reward"]["coins"].Int, data["reward"]["flowers"].Int);
}

/// <summary>A crown on the shelves in a player's profile.</summary>
public sealed class GoldenTileTournamentCrownData
{
    public string season = "";
    public int monthsAgo;

    /// <summary>Level of the crown, 1 to 15.</summary>
    public int level;

    /// <summary>False to show the crown in grey.</summary>
    public bool visible;

    /// <summary>True for a newly won crown, until its animation has started.</summary>
    public bool mustBeAnimated;
}
