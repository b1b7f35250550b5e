namespace Morvane.Player;

/// <summary>The tournament of the clubs as it is saved.</summary>
public sealed class ClubTournamentData : IPartInTournament
{
    public string startDate = "";
    public string endDate = "";

    /// <summary>The place in the next tournament, while the results of the last are still to be seen.</summary>
    public int newPosition;
    public List<ClubTournamentRankingsItem> rankingsList = [];
    public List<ClubTournamentClubmateItem> clubmatesList = [];
    public bool playerIsParticipating { get; set; }
    public int currentPosition { get; set; }
    public bool playerHasCompletedTournament { get; set; }
    public bool tournamentHasFinished { get; set; }
}

/// <summary>One club in the tournament.</summary>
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
}

/// <summary>One member of the player's club, with the share of the club's reward.</summary>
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
}

public enum E_ClubTournamentScreenTab { Rankings, Clubmates }
