using Morvane.Base;

namespace Morvane.Player;

// When a new player registers, the server may find an older account of this machine. The game then asks at each start which account to use, until
// the player chooses one.
public sealed partial class GameManager
{
    private const string RegistrationKey = "found_account";

    private JsonData? _registration;

    private JsonData StoredRegistration => _registration ??=
        JsonData.TryParse(App.Secrets.Unprotect(App.Preferences.GetText(RegistrationKey)), out var kept) ? kept : default;

    /// <summary>The older account; null if the player needn't be asked.</summary>
    public JsonData? RecoverableAccount => StoredRegistration["recoverable_account"] is { Exists: true } account ? account : null;

    // Data of the older account, from the server.
    public JsonData ABTests => StoredRegistration["ab_tests"];
    public JsonData DailyChallenges => StoredRegistration["daily_challenges"];

    /// <param name="registration">The response to "user_register". It is stored encrypted, as it contains an access token.</param>
    internal void StoreFoundAccount(JsonData registration)
    {
        if (registration["recoverable_account"].Exists)
            App.Preferences.Set(RegistrationKey, App.Secrets.Protect($"{registration}"));
        else
            App.Preferences.Delete(RegistrationKey);
        _registration = null;
    }

    /// <summary>Called when the player has chosen an account. They won't be asked again.</summary>
    public void DeleteFoundAccount()
    {
        App.Preferences.Delete(RegistrationKey);
        _registration = null;
    }
}
