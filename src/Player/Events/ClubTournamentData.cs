using Morvane.Base;

namespace Morvane.Player;

/// <summary>Saved state of the club tournament.</summary>
public sealed class ClubTournamentData : ITournamentParticipation
{
    public string startDate = "";
    public string endDate = "";

    /// <summary>The club's position in the new tournament, stored here until the player has seen the results of the previous one.</summary>
    public int newPosition;
    public List<ClubTournamentRankingsItem> rankingsList = [];
    public List<ClubTournamentClubmateItem> clubmatesList = [];
    public bool playerIsParticipating { get; set; }
    public int currentPosition { get; set; }
    public bool playerHasCompletedTournament { get; set; }
    public bool tournamentHasFinished { get; set; }

    /// <summary>Replaces the rankings with those from a response of the server.</summary>
    internal void ReadRankings(JsonData response)
    {
        rankingsList = [.. response["rankings"].Select(ClubTournamentRankingsItem.Read)];
        clubmatesList = [.. response["clubmates"].Select(ClubTournamentClubmateItem.Read)];
    }
}

/// <summary>A club in the rankings.</summary>
public sealed class ClubTournamentRankingsItem
{
    public int position;
    public int club_id;
    public string club_name = "";
    public int club_color;
    public int club_icon;
    public int score;
    public int coins;
    public bool isSelfClub;

    internal static ClubTournamentRankingsItem Read(JsonData row) => new()
    {
        position = row["position"].Int,
        club_id = row["club_id"].Int,
        club_name = row["club_name"].Text,
        club_color = row["club_color"].Int,
        club_icon = row["club_icon"].Int,
        score = row["score"].Int,
        coins = row["reward"]["coins"].Int,
        isSelfClub = row["is_self"].Int == 1,
    };
}

/// <summary>A member of the player's club, with their share of the club's reward.</summary>
public sealed class ClubTournamentClubmateItem
{
    public string userId = "";
    public string username = "";
    public int avatar;
    public string avatar_url = "";
    public int score;
    public int position;
    public int coins;
    public int crown_level;
    public bool isSelf;

    internal static ClubTournamentClubmateItem Read(JsonData row) => new()
    {
        userId = row["user_id"].Text,
        username = row["username"].Text,
        avatar = row["avatar"].Int,
        avatar_url = row["avatar_url"].Text,
        score = row["score"].Int,
        position = row["position"].Int,
        coins = row["reward"]["coins"].Int,
        crown_level = row["crown_level"].Int,
        isSelf = row["is_self"].Int == 1,
    };
}

public enum E_ClubTournamentScreenTab { Rankings, Clubmates }
