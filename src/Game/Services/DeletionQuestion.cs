using System.Globalization;

namespace Morvane.Game;

/// <summary>
/// Asks a player whose account is to be deleted, once a day, whether to keep it. Whoever has pressed that button in the browser and plays on
/// may have thought again, or it was somebody else.
/// </summary>
public sealed class DeletionQuestion : Behaviour
{
    private const string LastDay = "deletion_question_day";

    private string Today => App.Clock.Now.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);

    protected override void OnEnabled() =>
        Hear(APIManager.OnGameGotConnected, () => App.Tasks.RunSingle(nameof(C_AskAtHome), C_AskAtHome, Busy.Drop));

    private IEnumerator<Wait> C_AskAtHome()
    {
        if (Accounts.DeletionDay is null || App.Preferences.GetText(LastDay) == Today)
            yield break;
        yield return Wait.Until(static () => PopUpsManager.MayOpenByItself(E_CurrentGameState.dashboard));
        PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.deletion_planned, Keep, Answered);
    }

    private void Keep()
    {
        Answered();
        APIManager.AccountConnectAPI.KeepAccount();
    }

    private void Answered() => App.Preferences.Set(LastDay, Today);
}
