using System.Globalization;

namespace Morvane.Game;

/// <summary>
/// If the player's account is going to be deleted, asks whether to keep it. The player may have changed their mind, or somebody else may have
/// requested the deletion. The question appears at each start of the game, but not again on the same day once it was answered.
/// </summary>
public sealed class AccountDeletionPrompt : Behaviour
{
    private const string LastAnswerDayKey = "deletion_question_day";

    /// <summary>Whether the question has already appeared since the game was last started or restarted.</summary>
    private bool _hasAsked;

    private string FormattedToday => App.Clock.Now.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);

    private bool IsQuestionDue => !_hasAsked && Accounts.DeletionDay is not null && App.Preferences.GetText(LastAnswerDayKey) != FormattedToday;

    protected override void OnEnabled()
    {
        Listen(APIManager.OnGameGotConnected, () => App.Tasks.RunSingle(nameof(C_AskOnDashboard), C_AskOnDashboard, OverlapMode.Drop));
        Listen(GameManager.GameRestarting, () => _hasAsked = false);
    }

    private IEnumerator<Wait> C_AskOnDashboard()
    {
        if (!IsQuestionDue)
            yield break;
        yield return Wait.Until(static () => PopUpsManager.CanOpenAutomatically(E_CurrentGameState.dashboard));
        // The player may have cancelled the deletion on another device in the meantime.
        if (!IsQuestionDue)
            yield break;
        _hasAsked = true;
        PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.deletion_planned, KeepAccount, SaveDateOfAnswer);
    }

    private void KeepAccount()
    {
        SaveDateOfAnswer();
        APIManager.AccountConnectAPI.CancelAccountDeletion();
    }

    private void SaveDateOfAnswer() => App.Preferences.Set(LastAnswerDayKey, FormattedToday);
}
