using Morvane.Base;

namespace Morvane.Player;

// When a new player registers, the server may find an older account of this machine. The game then asks at each start which account to use, until
// the player chooses one.
public sealed partial class GameManager
{
    private const string Registration = "found_account";

    private JsonData? _registration;

    private JsonData Found => _registration ??=
        JsonData.TryParse(App.Secrets.Read(App.Preferences.GetText(Registration)), out var kept) ? kept : default;

    /// <summary>The older account; null if the player needn't be asked.</summary>
    public JsonData? RecoverableAccount => Found["recoverable_account"] is { Exists: true } account ? account : null;

    // Data of the older account, from the server.
    public JsonData ABTests => Found["ab_tests"];
    public JsonData DailyChallenges => Found["daily_challenges"];

    /// <param name="registration">The response to "user_register". It is stored encrypted, as it contains an access token.</param>
    internal void TakeFoundAccount(JsonData registration)
    {
        if (registration["recoverable_account"].Exists)
            App.Preferences.Set(Registration, App.Secrets.Protect($"{registration}"));
        else
            App.Preferences.Delete(Registration);
        _registration = null;
    }

    /// <summary>Called when the player has chosen an account. They won't be asked again.</summary>
    public void ForgetFoundAccount()
    {
        App.Preferences.Delete(Registration);
        _registration = null;
    }
}
