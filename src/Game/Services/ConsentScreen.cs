/*
 * Asks for two permissions on two pages that share one window. The first page accepts or denies
 * both at once, or leads to the second, where each permission has its own switch. AskForConsent
 * prepares and opens the screen, and all three ways to answer meet in SubmitAnswer, which closes
 * it and passes the result to the handler. Nothing is saved here, so storing the answer is up to
 * the handler.
 */
namespace Morvane.Game;

/// <summary>Receives the player's answer: whether their data may be used to improve the game, and to personalise ads.</summary>
public delegate void ConsentHandler(bool allowDataForImprovement, bool allowPersonalizedAds);

/// <summary>Asks whether the player's data may be used. Refusing is as easy as accepting.</summary>
public sealed class ConsentScreen : RequiredQuestionScreen
{
    private UIRect _questionPage = null!, _choicePage = null!;
    private SwitchLine _gameImprovementSwitch = null!, _personalizedAdsSwitch = null!;
    /// <summary>
    /// Does nothing until AskForConsent replaces it, so SubmitAnswer needs no null check.
    /// </summary>
    private ConsentHandler _onAnswered = static (_, _) => { };

    protected override void Build(UIRect page)
    {
        // No close action is passed to the window, as the question has to be answered.
        var window = page.AddWindow(Text("consent_upper"), 1090, 1480);
        var stage = window.AddSunburstPanel(Color.FromHex("#BFE3F0"), Color.FromHex("#FBE8CF")).At(44, 44, 1002, 440);
        stage.AddPicture(Picture.consent).Sized(480, 384).Centred(501, 236);
        AddQuestionPage(window);
        AddChoicePage(window);
    }

    private void AddQuestionPage(UIRect window)
    {
        _questionPage = window.AddRect("Question").At(0, 484, 1090, 996).Pin(Side.Bottom);
        _questionPage.AddLabel(Text("consent_desc"), Theme.StyleText).BalanceLines().AutoFit(38, 50).At(84, 30, 922, 290);
        var acceptButton = _questionPage.AddButton(Theme.Jade, Text("accept_all_upper"), AcceptAll, fontSize: 72).At(84, 350, 922, 176);
        // Don't make this the main button, otherwise players could accept by accident with Enter or Space.
        acceptButton.IsMain = false;
        _questionPage.AddButton(Theme.Lavender, Text("deny_all_upper"), DenyAll, fontSize: 72).At(84, 556, 922, 176);
        _questionPage.AddButton(Theme.Stone, Text("consent_choose_upper"), () => SetChoicesVisible(true), fontSize: 56).At(234, 772, 622, 136);
    }

    private void AddChoicePage(UIRect window)
    {
        // Has the same place and size as the question page, so only one of them may be active at a
        // time.
        _choicePage = window.AddRect("Choice").At(0, 484, 1090, 996).Pin(Side.Bottom);
        var card = _choicePage.AddSettingsCard().Sized(1002).At(44, 150);
        // Changing a switch has no effect by itself, as SubmitChoices reads both when the player
        // confirms.
        _gameImprovementSwitch = card.AddSwitchLine(Picture.gear, Text("consent_improve"), isOn: false, changed: static _ => { }, height: 170);
        _personalizedAdsSwitch = card.AddSwitchLine(Picture.ad, Text("consent_ads"), isOn: false, changed: static _ => { }, height: 170);
        _choicePage.AddButton(Theme.Jade, Text("ok_upper"), SubmitChoices, fontSize: 72).At(84, 690, 922, 176);
    }

    public void AskForConsent(ConsentHandler onAnswered)
    {
        _onAnswered = onAnswered;
        // Only preselect what the player has allowed before.
        var wasAsked = Settings.UsercentricsInteraction != PlayerSettingsSO.ConsentUnanswered;
        // If the player was never asked, both switches start off, even if the stored settings say
        // true. After an earlier answer they show what was chosen then.
        _gameImprovementSwitch.IsOn = wasAsked && Settings.AllowDataForGameImprovement;
        _personalizedAdsSwitch.IsOn = wasAsked && Settings.AllowPersonalizedAds;
        // The screen may have been left on the choice page, so each request starts with the
        // question again.
        SetChoicesVisible(false);
        ShowScreen(true);
    }

    private void SetChoicesVisible(bool visible)
    {
        _questionPage.Active = !visible;
        _choicePage.Active = visible;
    }

    private void AcceptAll() => SubmitAnswer(allowDataForImprovement: true, allowPersonalizedAds: true);
    private void DenyAll() => SubmitAnswer(allowDataForImprovement: false, allowPersonalizedAds: false);
    private void SubmitChoices() => SubmitAnswer(_gameImprovementSwitch.IsOn, _personalizedAdsSwitch.IsOn);

    private void SubmitAnswer(bool allowDataForImprovement, bool allowPersonalizedAds)
    {
        // A further press after the screen has closed is ignored, so one request gives no second
        // answer.
        if (!isScreenOpen)
            return;
        // Closes before the handler runs, so whatever the handler opens doesn't compete with this
        // question.
        CloseScreen();
        _onAnswered(allowDataForImprovement, allowPersonalizedAds);
    }
}
