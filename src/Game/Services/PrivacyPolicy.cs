/*
 * Offers links to the terms and the privacy policy, and one button to accept them. The caller sets
 * a callback before showing the screen. Accepting closes the screen and then runs the callback,
 * while opening a link leaves the question open.
 */
namespace Morvane.Game;

/// <summary>Shows the terms and the privacy policy, which new players have to accept before they are asked how their data may be used.</summary>
public sealed class PrivacyPolicy : RequiredQuestionScreen
{
    private Action? _acceptAndPlayCallback;

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("privacy_upper"), 1030, 820);
        var card = window.AddSettingsCard().Sized(942).At(44, 134);
        card.AddChoiceLine(Picture.document, Text("terms_settings"), value: "", TermsOfServiceButtonClicked, height: 160);
        card.AddChoiceLine(Picture.objectives_scroll, Text("privacy_policy"), value: "", PrivacyPolicyButtonClicked, height: 160);
        window.AddButton(Theme.Jade, Text("accept_and_play_upper"), AcceptAndPlayButtonClicked, fontSize: 80).At(44, 564, 942, 196);
    }

    /// <summary>
    /// Replaces an earlier callback, so only the last one set is run.
    /// </summary>
    public void SetAcceptAndPlayButtonCallback(Action callback) => _acceptAndPlayCallback = callback;

    private static void TermsOfServiceButtonClicked() => WebPages.Open("terms", MorvaneGame.Settings.TermsPage);

    private static void PrivacyPolicyButtonClicked() => WebPages.Open("privacy", MorvaneGame.Settings.PrivacyPage);

    private void AcceptAndPlayButtonClicked()
    {
        // Ignores presses after closing, so that the callback doesn't run twice for one
        // acceptance.
        if (!isScreenOpen)
            return;
        CloseScreen();
        _acceptAndPlayCallback?.Invoke();
    }
}
