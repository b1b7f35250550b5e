using Morvane.Base;

namespace Morvane.Player;

// The server may know an account of this machine. Whose game goes on is asked until the player has said so, also after a restart.
public sealed partial class GameManager
{
    private const string Registration = "found_account";

    private JsonData? _registration;

    private JsonData Found => _registration ??=
        JsonData.TryParse(App.Secrets.Read(App.Preferences.GetText(Registration)), out var kept) ? kept : default;

    /// <summary>None if there is no question.</summary>
    public JsonData? RecoverableAccount => Found["recoverable_account"] is { Exists: true } account ? account : null;

    // What the server knows of that account.
    public JsonData ABTests => Found["ab_tests"];
    public JsonData DailyChallenges => Found["daily_challenges"];

    /// <param name="registration">The answer to it. There is a key in it that opens the account.</param>
    internal void TakeFoundAccount(JsonData registration)
    {
        if (registration["recoverable_account"].Exists)
            App.Preferences.Set(Registration, App.Secrets.Protect($"{registration}"));
        else
            App.Preferences.Delete(Registration);
        _registration = null;
    }

    /// <summary>The player has said whose game goes on.</summary>
    public void ForgetFoundAccount()
    {
        App.Preferences.Delete(Registration);
        _registration = null;
    }
}
