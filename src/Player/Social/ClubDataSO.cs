using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The player's club, and the player's part in it.</summary>
public sealed partial class ClubDataSO
{
    public const string CLUB_DATA_FILE_NAME = "player_club_data.qdrz", NOTIFY_PLAYER_WAS_KICKED_KEY = "notify_player_was_kicked";

    private readonly StoredRecord<ClubDataExtended> _file = new(CLUB_DATA_FILE_NAME);
    private int _saveCallInLoadingScreen;

    /// <summary>The club that is looked at.</summary>
    public int lastClubProfileRequestedId = -1;

    /// <summary>On which tab the player's own club opens: chat, members or search.</summary>
    public int OpenedOverviewTab;

    /// <summary>What the server has told last of the club that is looked at.</summary>
    public ClubData clubProfileRequestedData { get; private set; } = new();

    public ClubData PlayersClubData => _file.Record.playersClubData;
    public bool IsPlayerInAClub => !string.IsNullOrEmpty(PlayersClubData.name);
    public E_ClubPlayerRoleType PlayersCurrentRoleType => _file.Record.playersRoleType;
    public bool IsPlayerClanLeader => PlayersCurrentRoleType == E_ClubPlayerRoleType.leader;

    /// <summary>The player is still to be told of having lost the club.</summary>
    public bool NotifyPlayerWasKicked
    {
        get => MorvaneGame.App.Preferences.GetInt(NOTIFY_PLAYER_WAS_KICKED_KEY) == 1;
        set => MorvaneGame.App.Preferences.Mark(NOTIFY_PLAYER_WAS_KICKED_KEY, value);
    }

    public void UpdatePlayersClubRole(E_ClubPlayerRoleType role)
    {
        _file.Record.playersRoleType = role;
        SaveClubData();
    }

    /// <param name="clubId">0 or less for no club.</param>
    public void UpdateClub(int clubId, string name, int color, int icon)
    {
        // What is known of another club is not true of this one.
        if (clubId <= 0 || clubId != PlayersClubData.clubId)
            _file.Record.playersClubData = new ClubData();
        if (clubId > 0)
            (PlayersClubData.clubId, PlayersClubData.name, PlayersClubData.emblemColor, PlayersClubData.emblemIcon) = (clubId, name, color, icon);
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
        yield return Wait.Frame;
        _file.Read();
    }

    /// <summary>The first save of a start comes with half of what the server tells of the club; from the second on all is known.</summary>
    public void SaveClubData()
    {
        if (GameManager.CurrentGameState != E_CurrentGameState.none || ++_saveCallInLoadingScreen >= 2)
            _file.Save();
    }

    public void ResetData() => _file.Replace(new ClubDataExtended());
}
