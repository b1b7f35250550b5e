using System.Globalization;

namespace Morvane.Game;

/// <summary>
/// Asks a player whose account is to be deleted whether to keep it: at each start, until he has answered for the day. Whoever has pressed that
/// button in the browser and plays on may have thought again, or it was somebody else.
/// </summary>
public sealed class DeletionQuestion : Behaviour
{
    private const string LastDay = "deletion_question_day";

    /// <summary>Since the game has started.</summary>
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
        // The account may have been kept elsewhere meanwhile.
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
