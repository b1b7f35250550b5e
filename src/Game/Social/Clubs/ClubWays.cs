using Morvane.Base;

namespace Morvane.Game;

/// <summary>Leads the player where his doings in clubs have led: into a new one, or out of the old.</summary>
public sealed class ClubWays : Behaviour
{
    /// <summary>Seconds until the screens have closed.</summary>
    private const float ScreensClose = 0.5f;

    /// <summary>Also below the profile of somebody there: the way back would lead to a club that is no longer as it was.</summary>
    private static bool IsAmongClubs => IsOpen(E_ScreenName.ClubsFindCreate) || IsOpen(E_ScreenName.ClubProfile) || IsOpen(E_ScreenName.ClubOverview);

    protected override void OnEnabled()
    {
        Hear(Club.ClubWasCreated, OpenNewClub);
        Hear(Club.ClubWasJoined, OpenNewClub);
        Hear(Club.JoinWasRequested, OnJoinWasRequested);
        Hear(Club.RequestWasCancelled, OnRequestWasCancelled);
        Hear(Club.BecameLeader, TellLeader);
        Hear(ClubChatAPI.OnPlayerWasAccepted, OnPlayerWasAccepted);
        Hear(ClubChatAPI.OnPlayerWasKicked, OnPlayerWasKicked);
        Hear(APIManager.UserReloadReceived, LookForClub);
    }

    private static bool IsOpen(E_ScreenName page) =>
        ScreensManager.Instance?.queuedScreensList.Any(screen => screen.cachedScreenName == page) ?? false;

    private static void Tell(E_SimpleDialogType message) => PopUpsManager.Instance?.ShowSimpleDialog(message);
    private static void TellLeader() => Tell(E_SimpleDialogType.you_become_club_leader);

    /// <summary>Shows a club's page, where it can be joined.</summary>
    public static void OpenProfile(int club)
    {
        Club.lastClubProfileRequestedId = club;
        Places.Enter(E_CurrentGameState.clubProfile);
        Gate.HoldFor(0.5f, "club");
    }

    /// <param name="tab">Chat, members or search.</param>
    private static void OpenOwnClub(int tab)
    {
        // The way back leads home, not to the search for a club.
        ScreensManager.Instance!.CloseAllScreens();
        Club.OpenedOverviewTab = tab;
        Places.Enter(E_CurrentGameState.clubOverview);
    }

    /// <summary>Back to where the player was before he came to the clubs.</summary>
    public static void LeaveClubs() => ScreensManager.Instance!.CloseAllScreens();

    private void OpenNewClub()
    {
        if (IsAmongClubs)
            OpenOwnClub(0);
    }

    private void OnJoinWasRequested(bool leftAnother)
    {
        if (leftAnother)
            LeaveClubs();
        else
            Places.Leave(E_CurrentGameState.clubProfile);
        Tell(E_SimpleDialogType.request_to_join_sent);
    }

    private static void OnRequestWasCancelled() => Tell(E_SimpleDialogType.request_to_join_cancelled);

    /// <summary>Who is still looking at clubs is led to his new one; anybody else finds it when he comes.</summary>
    private void OnPlayerWasAccepted()
    {
        if (IsAmongClubs)
            OpenOwnClub(1);
    }

    /// <summary>The server has let the player in, or out, but its word was lost.</summary>
    private void LookForClub(JsonData answer)
    {
        if (Club.NotifyPlayerWasKicked && IsOpen(E_ScreenName.ClubOverview))
            OnPlayerWasKicked();
        if (Club.IsPlayerInAClub && (GameManager.CurrentGameState == E_CurrentGameState.clubFindCreate
            || GameManager.CurrentGameState == E_CurrentGameState.clubProfile && Club.lastClubProfileRequestedId == Club.PlayersClubData.clubId))
            OpenOwnClub(0);
    }

    private void OnPlayerWasKicked()
    {
        if (!IsAmongClubs)
            return;
        LeaveClubs();
        Club.NotifyPlayerWasKicked = false;
        App.Tasks.Call(ScreensClose, static () => Tell(E_SimpleDialogType.you_have_been_kicked), Object);
    }
}
