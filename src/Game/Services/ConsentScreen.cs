namespace Morvane.Game;

/// <summary>Asks whether the player's data may be used. Refusing is as easy as accepting.</summary>
public sealed class ConsentScreen : FirmScreen
{
    private UIRect _question = null!, _choice = null!;
    private SwitchLine _improve = null!, _ads = null!;
    private Action<bool, bool> _answered = static (_, _) => { };

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("consent_upper"), 1090, 1480);
        var stage = window.AddStage(Color.Hex("#BFE3F0"), Color.Hex("#FBE8CF")).At(44, 44, 1002, 440);
        stage.AddPicture(Picture.consent).Sized(480, 384).Centred(501, 236);
        _question = window.AddRect("Question").At(0, 484, 1090, 996).Pin(Side.Bottom);
        _question.AddLabel(Text("consent_desc"), Look.Text).Even().AutoFit(38, 50).At(84, 30, 922, 290);
        _question.AddPebble(Look.Jade, Text("accept_all_upper"), () => Answer(true, true), size: 72).At(84, 350, 922, 176)
            // Don't make this the main button, otherwise players could accept by accident with Enter or Space.
            .With(static button => button.IsMain = false);
        _question.AddPebble(Look.Lavender, Text("deny_all_upper"), () => Answer(false, false), size: 72).At(84, 556, 922, 176);
        _question.AddPebble(Look.Stone, Text("consent_choose_upper"), () => Choose(true), size: 56).At(234, 772, 622, 136);

        _choice = window.AddRect("Choice").At(0, 484, 1090, 996).Pin(Side.Bottom);
        var card = _choice.AddLines().Sized(1002).At(44, 150);
        _improve = card.AddSwitchLine(Picture.gear, Text("consent_improve"), false, static _ => { }, 170);
        _ads = card.AddSwitchLine(Picture.ad, Text("consent_ads"), false, static _ => { }, 170);
        _choice.AddPebble(Look.Jade, Text("ok_upper"), () => Answer(_improve.On, _ads.On), size: 72).At(84, 690, 922, 176);
    }

    /// <param name="answered">Called with the player's choices: whether the data may be used to improve the game, and to personalise ads.</param>
    public void Ask(Action<bool, bool> answered)
    {
        _answered = answered;
        // Only preselect what the player has allowed before.
        var wasAsked = Settings.UsercentricsInteraction != PlayerSettingsSO.NoInteraction;
        (_improve.On, _ads.On) = (wasAsked && Settings.MayImproveGame, wasAsked && Settings.AllowPersonalizedAds);
        Choose(false);
        ShowScreen(true);
    }

    private void Choose(bool one) => (_question.Active, _choice.Active) = (!one, one);

    private void Answer(bool improve, bool ads)
    {
        if (!isScreenOpen)
            return;
        CloseScreen();
        _answered(improve, ads);
    }
}
