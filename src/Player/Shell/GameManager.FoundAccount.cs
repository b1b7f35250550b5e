using Morvane.Base;

namespace Morvane.Player;

// When a new player registers, the server may find an older account of this machine. The game then asks at each start which account to use, until
// the player chooses one.
public sealed partial class GameManager
{
    private const string RegistrationPreferenceKey = "found_account";

    /// <summary>Cached value of <see cref="StoredRegistration"/>. Null until it is first read.</summary>
    private JsonData? _storedRegistration;

    /// <summary>The older account that the server has found. Null if there is none, or if the player has already chosen an account.</summary>
    public JsonData? RecoverableAccount => StoredRegistration["recoverable_account"] is { Exists: true } account ? account : null;

    /// <summary>A/B test groups of the older account.</summary>
    public JsonData ABTests => StoredRegistration["ab_tests"];

    /// <summary>Dates of the daily challenges won with the older account.</summary>
    public JsonData DailyChallenges => StoredRegistration["daily_challenges"];

    /// <summary>The response to "user_register" that contained the older account. Empty if none is saved.</summary>
    private JsonData StoredRegistration => _storedRegistration ??= LoadRegistration();

    private JsonData LoadRegistration()
    {
        var json = App.Secrets.Unprotect(App.Preferences.GetText(RegistrationPreferenceKey));
        return JsonData.TryParse(json, out var registration) ? registration : default;
    }

    /// <summary>Saves the older account that the server has found for this machine, if any. It stays saved until the player chooses an account.</summary>
    /// <param name="registration">The response to "user_register". Saved in encrypted form, as it contains an access token.</param>
    internal void SaveRecoverableAccount(JsonData registration)
    {
        if (registration["recoverable_account"].Exists)
            App.Preferences.Set(RegistrationPreferenceKey, App.Secrets.Protect($"{registration}"));
        else
            App.Preferences.Delete(RegistrationPreferenceKey);
        _storedRegistration = null;
    }

    /// <summary>Deletes the saved data of the older account, so that the game doesn't ask again. Called when the player has chosen an account.</summary>
    public void ClearRecoverableAccount()
    {
        App.Preferences.Delete(RegistrationPreferenceKey);
        _storedRegistration = null;
    }
}
