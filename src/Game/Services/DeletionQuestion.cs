using System.Globalization;

namespace Morvane.Game;

/// <summary>
/// Asks players whose account will be deleted whether to keep it. Those who still play may have changed their mind, or somebody else may have
/// requested the deletion. The question appears at each start of the game, but not again on a day on which it was answered.
/// </summary>
public sealed class DeletionQuestion : Behaviour
{
    private const string LastDay = "deletion_question_day";

    /// <summary>True if the question was already asked since the start of the game.</summary>
    private bool _hasAsked;

    private string Today => App.Clock.Now.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);

    private bool IsDue => !_hasAsked && Accounts.DeletionDay is not null && App.Preferences.GetText(LastDay) != Today;

    protected override void OnEnabled()
    {
        Hear(APIManager.OnGameGotConnected, () => App.Tasks.RunSingle(nameof(C_AskAtHome), C_AskAtHome, Busy.Drop));
        Hear(GameManager.GameRestarting, () => _hasAsked = false);
    }

    private IEnumerator<Wait> C_AskAtHome()
    {
        if (!IsDue)
            yield break;
        yield return Wait.Until(static () => PopUpsManager.MayOpenByItself(E_CurrentGameState.dashboard));
        // The player may have kept the account on another device in the meantime.
        if (!IsDue)
            yield break;
        _hasAsked = true;
        PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.deletion_planned, Keep, Answered);
    }

    private void Keep()
    {
        Answered();
        APIManager.AccountConnectAPI.KeepAccount();
    }

    private void Answered() => App.Preferences.Set(LastDay, Today);
}
