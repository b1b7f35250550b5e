using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Messages at the end of the loading sequence, about a missing font, errors in the settings file, and connection problems.</summary>
/// <param name="windowParent">Object to which the messages are added.</param>
internal sealed class StartWarnings(SceneObject windowParent)
{
    /// <summary>Preference key for the language of the last missing-font warning. The warning isn't repeated for the same language.</summary>
    private const string MissingFontWarningKey = "told_unreadable";

    private readonly App _app = windowParent.App;

    /// <summary>Shows all messages that apply, one after another. Ends when the player has closed the last one.</summary>
    /// <param name="languageWithoutFont">The player's language if this computer has no font for it, otherwise null.</param>
    /// <param name="connectionFault">Result of the attempt to connect to the server.</param>
    public IEnumerator<Wait> C_ShowAll(E_GameLanguage? languageWithoutFont, ConnectionFault connectionFault)
    {
        if (languageWithoutFont is { } language && _app.Preferences.GetText(MissingFontWarningKey) != $"{language}")
        {
            yield return Wait.For(C_Show(E_SimpleDialogType.language_not_set_because_no_internet));
            _app.Preferences.Set(MissingFontWarningKey, $"{language}");
        }
        var invalidSetting = MorvaneGame.Settings.InvalidSettingName;
        if (invalidSetting is not null)
            yield return Wait.For(C_Show(invalidSetting.Length > 0 ? E_SimpleDialogType.settings_unknown : E_SimpleDialogType.settings_damaged));
        if (ReachedServer.ShouldReportFault(connectionFault))
            yield return Wait.For(C_Show(GetFaultDialog(connectionFault)));
    }

    /// <summary>Shows a message, and waits until the player has closed it.</summary>
    private IEnumerator<Wait> C_Show(E_SimpleDialogType type)
    {
        var message = windowParent.AddScreen(new SimpleDialog());
        message.SetSimpleDialog(type);
        message.ShowScreen(true);
        yield return Wait.Until(() => !message.isScreenOpen);
    }

    /// <summary>Returns the message that explains why the server can't be reached.</summary>
    private static E_SimpleDialogType GetFaultDialog(ConnectionFault fault) => fault switch
    {
        ConnectionFault.InvalidAddress => E_SimpleDialogType.server_address,
        ConnectionFault.UnknownHost => E_SimpleDialogType.server_unknown,
        ConnectionFault.Busy => E_SimpleDialogType.server_slow,
        ConnectionFault.UntrustedCertificate => E_SimpleDialogType.server_untrusted,
        ConnectionFault.Rejected => E_SimpleDialogType.server_refuses,
        _ => E_SimpleDialogType.server_silent,
    };
}
