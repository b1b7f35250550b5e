namespace Morvane.Game;

/// <summary>
/// Shows whether the server has accepted a friend's invitation. If the invitation screen isn't open, waits until the player is on the dashboard.
/// </summary>
public sealed class InvitationResultNotifier : Behaviour
{
    protected override void OnCreated() => Listen(InviteFriends.InvitationAnswered, answer => App.Tasks.Run(C_ShowResult(answer), Object));

    private static IEnumerator<Wait> C_ShowResult(E_InvitationAnswer answer)
    {
        yield return Wait.Until(static () => ScreensManager.Instance is { currentScreenName: E_ScreenName.InviteFriends }
            || ScreensManager.IsNothingOpen && GameManager.CurrentGameState == E_CurrentGameState.dashboard);
        // The code was accepted, so the invitation screen is no longer needed.
        if (answer == E_InvitationAnswer.accepted && ScreensManager.Instance is { currentScreenName: E_ScreenName.InviteFriends } screens)
            screens.CloseCurrentScreen();
        ShowResult(answer);
    }

    public static void ShowResult(E_InvitationAnswer answer) => PopUpsManager.Instance?.ShowSimpleDialog(answer switch
    {
        E_InvitationAnswer.accepted => E_SimpleDialogType.invited,
        E_InvitationAnswer.already => E_SimpleDialogType.invited_already,
        E_InvitationAnswer.own_computer => E_SimpleDialogType.invitation_own_computer,
        _ => E_SimpleDialogType.invitation_unknown,
    });
}
