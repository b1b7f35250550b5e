using Morvane.Base;

namespace Morvane.Game;

/// <summary>Opens and closes screens when the player joins, creates or is removed from a club.</summary>
public sealed class ClubNavigation : Behaviour
{
    /// <summary>Seconds until all screens have closed.</summary>
    private const float ScreenClosingSeconds = 0.5f;

    /// <summary>
    /// Whether a club screen is open, even if a player's profile covers it. Closing the profile would reveal that screen, so it must not be outdated.
    /// </summary>
    private static bool IsClubScreenOpen => IsOpen(E_ScreenName.ClubsFindCreate) || IsOpen(E_ScreenName.ClubProfile) || IsOpen(E_ScreenName.ClubOverview);

    protected override void OnEnabled()
    {
        Listen(Club.ClubCreated, OpenJoinedOrCreatedClub);
        Listen(Club.ClubJoined, OpenJoinedOrCreatedClub);
        Listen(Club.JoinRequested, OnJoinRequested);
        Listen(Club.JoinRequestCancelled, OnJoinRequestCancelled);
        Listen(Club.PlayerBecameLeader, ShowBecameLeaderDialog);
        Listen(ClubChatAPI.OnPlayerWasAccepted, OnPlayerWasAccepted);
        Listen(ClubChatAPI.OnPlayerWasKicked, OnPlayerWasKicked);
        Listen(APIManager.UserReloadReceived, UpdateScreensForMembership);
    }

    private static bool IsOpen(E_ScreenName screenName) =>
        ScreensManager.Instance?.queuedScreensList.Any(screen => screen.cachedScreenName == screenName) ?? false;

    private static void ShowDialog(E_SimpleDialogType dialogType) => PopUpsManager.Instance?.ShowSimpleDialog(dialogType);
    private static void ShowBecameLeaderDialog() => ShowDialog(E_SimpleDialogType.you_become_club_leader);

    /// <summary>Opens the profile of a club, where the player can join it.</summary>
    public static void OpenProfile(int clubId)
    {
        Club.lastClubProfileRequestedId = clubId;
        Places.Enter(E_CurrentGameState.clubProfile);
        ButtonLock.HoldFor(0.5f, "club");
    }

    private static void OpenOwnClub(int tabIndex)
    {
        // Close the search for a club, so that going back leads to the dashboard.
        ScreensManager.Instance!.CloseAllScreens();
        Club.InitialOverviewTabIndex = tabIndex;
        Places.Enter(E_CurrentGameState.clubOverview);
    }

    /// <summary>Closes all screens, including those from which the player has opened the clubs.</summary>
    public static void CloseClubScreens() => ScreensManager.Instance!.CloseAllScreens();

    private void OpenJoinedOrCreatedClub()
    {
        if (IsClubScreenOpen)
            OpenOwnClub(ClubOverviewScreenController.ChatTab);
    }

    /// <summary>Confirms the request, unless the player has already gone elsewhere: the message would interrupt the level that they have started.</summary>
    private void OnJoinRequested(bool leftAnotherClub)
    {
        if (!IsClubScreenOpen)
            return;
        if (leftAnotherClub)
            CloseClubScreens();
        else
            Places.Leave(E_CurrentGameState.clubProfile);
        ShowDialog(E_SimpleDialogType.request_to_join_sent);
    }

    private static void OnJoinRequestCancelled()
    {
        if (IsClubScreenOpen)
            ShowDialog(E_SimpleDialogType.request_to_join_cancelled);
    }

    /// <summary>
    /// Opens the new club if a club screen is still open. Otherwise, the player sees the new club the next time they open the clubs.
    /// </summary>
    private void OnPlayerWasAccepted()
    {
        if (IsClubScreenOpen)
            OpenOwnClub(ClubOverviewScreenController.MyClubTab);
    }

    /// <summary>
    /// Called after the player's data was reloaded. Opens or closes the club screens if the player has joined a club or was removed from one, as the
    /// server's message about it may have been lost.
    /// </summary>
    private void UpdateScreensForMembership(JsonData response)
    {
        if (Club.NotifyPlayerWasKicked && IsOpen(E_ScreenName.ClubOverview))
            OnPlayerWasKicked();
        var isChoosingClub = GameManager.CurrentGameState == E_CurrentGameState.clubFindCreate;
        var isViewingOwnClub = GameManager.CurrentGameState == E_CurrentGameState.clubProfile
            && Club.lastClubProfileRequestedId == Club.PlayersClubData.clubId;
        if (Club.IsPlayerInAClub && (isChoosingClub || isViewingOwnClub))
            OpenOwnClub(ClubOverviewScreenController.ChatTab);
    }

    private void OnPlayerWasKicked()
    {
        if (!IsClubScreenOpen)
            return;
        CloseClubScreens();
        Club.NotifyPlayerWasKicked = false;
        App.Tasks.RunDelayed(ScreenClosingSeconds, static () => ShowDialog(E_SimpleDialogType.you_have_been_kicked), Object);
    }
}
