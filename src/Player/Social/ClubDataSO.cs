using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The player's club, and the player's role in it.</summary>
public sealed partial class ClubDataSO
{
    public const string CLUB_DATA_FILE_NAME = "player_club_data.qdrz", NOTIFY_PLAYER_WAS_KICKED_KEY = "notify_player_was_kicked";

    private readonly StoredRecord<ClubDataExtended> _storedClub = new(CLUB_DATA_FILE_NAME);

    /// <summary>Number of calls of <see cref="SaveClubData"/> while the game was loading.</summary>
    private int _saveCallInLoadingScreen;

    /// <summary>Id of the club whose profile was requested last.</summary>
    public int lastClubProfileRequestedId = -1;

    /// <summary>Index of the tab that the player's club screen shows first: 0 = chat, 1 = members, 2 = search.</summary>
    public int InitialOverviewTabIndex;

    /// <summary>The last club profile received from the server.</summary>
    public ClubData clubProfileRequestedData { get; private set; } = new();

    public ClubData PlayersClubData => _storedClub.Record.playersClubData;
    public bool IsPlayerInAClub => !string.IsNullOrEmpty(PlayersClubData.name);
    public E_ClubPlayerRoleType PlayersCurrentRoleType => _storedClub.Record.playersRoleType;
    public bool IsPlayerClanLeader => PlayersCurrentRoleType == E_ClubPlayerRoleType.leader;

    /// <summary>True if the player was removed from the club, and hasn't been informed about it yet.</summary>
    public bool NotifyPlayerWasKicked
    {
        get => MorvaneGame.App.Preferences.GetInt(NOTIFY_PLAYER_WAS_KICKED_KEY) == 1;
        set => MorvaneGame.App.Preferences.SetFlag(NOTIFY_PLAYER_WAS_KICKED_KEY, value);
    }

    public void UpdatePlayersClubRole(E_ClubPlayerRoleType role)
    {
        _storedClub.Record.playersRoleType = role;
        SaveClubData();
    }

    /// <param name="clubId">Id of the club; 0 or less if the player isn't in one.</param>
    public void UpdateClub(int clubId, string name, int color, int icon)
    {
        var isInAClub = clubId > 0;
        // Don't mix the data of two clubs.
        if (!isInAClub || clubId != PlayersClubData.clubId)
            _storedClub.Record.playersClubData = new ClubData();
        if (isInAClub)
        {
            PlayersClubData.clubId = clubId;
            PlayersClubData.name = name;
            PlayersClubData.emblemColor = color;
            PlayersClubData.emblemIcon = icon;
        }
        SaveClubData();
    }

    public void PlayerWasKicked()
    {
        NotifyPlayerWasKicked = true;
        ResetData();
        SaveClubData();
    }

    public IEnumerator<Wait> LoadClubInfo()
    {
        yield return Wait.NextFrame;
        _storedClub.Read();
    }

    /// <summary>
    /// Saves the data of the player's club. The first call while the game loads does nothing, as only half of the server's data about the club is
    /// processed by then.
    /// </summary>
    public void SaveClubData()
    {
        var isGameLoading = GameManager.CurrentGameState == E_CurrentGameState.none;
        if (isGameLoading)
            _saveCallInLoadingScreen++;
        if (!isGameLoading || _saveCallInLoadingScreen >= 2)
            _storedClub.Save();
    }

    public void ResetData() => _storedClub.Replace(new ClubDataExtended());
}
