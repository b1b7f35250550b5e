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
}

public enum E_ClubTournamentScreenTab { Rankings, Clubmates }
