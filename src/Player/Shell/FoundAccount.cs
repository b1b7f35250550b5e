using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Saves an older account of this machine, which the server may find when a new player registers. The game then asks at each start which account to use, until
/// the player chooses one.
/// </summary>
internal sealed class FoundAccount(App app)
{
    private const string RegistrationPreferenceKey = "found_account";

    /// <summary>Cached value of <see cref="Registration"/>. Null until it is first read.</summary>
    private JsonData? _registration;

    /// <summary>The response to "user_register" that contained the older account. Empty if none is saved.</summary>
    public JsonData Registration => _registration ??= LoadRegistration();

    private JsonData LoadRegistration()
    {
        var json = app.Secrets.Unprotect(app.Preferences.GetText(RegistrationPreferenceKey));
        return JsonData.TryParse(json, out var registration) ? registration : default;
    }

    /// <summary>Saves the response to "user_register" if it contains an older account. Otherwise, deletes the account that was saved before.</summary>
    /// <param name="registration">Saved in encrypted form, as it contains an access token.</param>
    public void Save(JsonData registration)
    {
        if (registration["recoverable_account"].Exists)
            app.Preferences.Set(RegistrationPreferenceKey, app.Secrets.Protect($"{registration}"));
        else
            app.Preferences.Delete(RegistrationPreferenceKey);
        _registration = null;
    }

    public void Delete()
    {
        app.Preferences.Delete(RegistrationPreferenceKey);
        _registration = null;
    }
}
