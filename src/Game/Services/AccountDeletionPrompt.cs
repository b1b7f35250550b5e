using System.Globalization;

namespace Morvane.Game;

/// <summary>
/// If the player's account is going to be deleted, asks whether to keep it. The player may have changed their mind, or somebody else may have
/// requested the deletion. The question appears at each start of the game, but not again on the same day once it was answered.
/// </summary>
public sealed class AccountDeletionPrompt : Behaviour
{
    private const string LastAnswerDayKey = "deletion_question_day";

    /// <summary>Whether the question was already asked since the start of the game.</summary>
    private bool _hasAsked;

    private string TodayText => App.Clock.Now.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);

    private bool IsDue => !_hasAsked && Accounts.DeletionDay is not null && App.Preferences.GetText(LastAnswerDayKey) != TodayText;

    protected override void OnEnabled()
    {
        Listen(APIManager.OnGameGotConnected, () => App.Tasks.RunSingle(nameof(C_AskOnDashboard), C_AskOnDashboard, OverlapMode.Drop));
        Listen(GameManager.GameRestarting, () => _hasAsked = false);
    }

    private IEnumerator<Wait> C_AskOnDashboard()
    {
        if (!IsDue)
            yield break;
        yield return Wait.Until(static () => PopUpsManager.CanOpenAutomatically(E_CurrentGameState.dashboard));
        // The player may have cancelled the deletion on another device in the meantime.
        if (!IsDue)
            yield break;
        _hasAsked = true;
        PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.deletion_planned, KeepAccount, SaveAnswerDay);
    }

    private void KeepAccount()
    {
        SaveAnswerDay();
        APIManager.AccountConnectAPI.CancelAccountDeletion();
    }

    private void SaveAnswerDay() => App.Preferences.Set(LastAnswerDayKey, TodayText);
}
