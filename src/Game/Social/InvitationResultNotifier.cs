namespace Morvane.Game;

/// <summary>
/// Shows whether the server has accepted a friend's invitation. If the invitation screen isn't open, waits until the player is on the dashboard.
/// </summary>
public sealed class InvitationResultNotifier : Behaviour
{
    protected override void OnCreated() => Listen(InviteFriends.InvitationResultReceived, result => App.Tasks.Run(C_ShowResult(result), Object));

    private static bool IsInvitationScreenOpen => ScreensManager.Instance?.currentScreenName == E_ScreenName.InviteFriends;
    private static bool IsOnDashboard => GameManager.CurrentGameState == E_CurrentGameState.dashboard && ScreensManager.IsNothingOpen;

    private static IEnumerator<Wait> C_ShowResult(E_InvitationResult result)
    {
        yield return Wait.Until(static () => IsInvitationScreenOpen || IsOnDashboard);
        // The code was accepted, so the invitation screen is no longer needed.
        if (result == E_InvitationResult.accepted && IsInvitationScreenOpen)
            ScreensManager.Instance!.CloseCurrentScreen();
        ShowResult(result);
    }

    public static void ShowResult(E_InvitationResult result) => PopUpsManager.Instance?.ShowSimpleDialog(result switch
    {
        E_InvitationResult.accepted => E_SimpleDialogType.invited,
        E_InvitationResult.already => E_SimpleDialogType.invited_already,
        E_InvitationResult.own_computer => E_SimpleDialogType.invitation_own_computer,
        _ => E_SimpleDialogType.invitation_unknown,
    });
}
