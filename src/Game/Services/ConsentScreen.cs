namespace Morvane.Game;

/// <summary>Asks whether data about the player may be used. A "no" is as near as a "yes".</summary>
public sealed class ConsentScreen : FirmScreen
{
    public const int AcceptAll = 0, DenyAll = 1, Granular = 2;

    private UIRect _question = null!, _choice = null!;
    private SwitchLine _improve = null!, _ads = null!;
    private Action<int> _answered = static _ => { };

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("consent_upper"), 1090, 1480);
        var stage = window.AddStage(Color.Hex("#BFE3F0"), Color.Hex("#FBE8CF")).At(44, 44, 1002, 440);
        stage.AddPicture(Picture.consent).Sized(480, 384).Centred(501, 236);
        _question = window.AddRect("Question").At(0, 484, 1090, 996).Pin(Side.Bottom);
        _question.AddLabel(Text("consent_desc"), Look.Text).Even().AutoFit(38, 50).At(84, 30, 922, 290);
        _question.AddPebble(Look.Jade, Text("accept_all_upper"), () => Answer(AcceptAll), size: 72).At(84, 350, 922, 176);
        _question.AddPebble(Look.Lavender, Text("deny_all_upper"), () => Answer(DenyAll), size: 72).At(84, 556, 922, 176);
        _question.AddPebble(Look.Stone, Text("consent_choose_upper"), () => Choose(true), size: 56).At(234, 772, 622, 136);

        _choice = window.AddRect("Choice").At(0, 484, 1090, 996).Pin(Side.Bottom);
        var card = _choice.AddLines().Sized(1002).At(44, 150);
        _improve = card.AddSwitchLine(Picture.gear, Text("consent_improve"), false, static _ => { }, 170);
        _ads = card.AddSwitchLine(Picture.ad, Text("consent_ads"), false, static _ => { }, 170);
        _choice.AddPebble(Look.Jade, Text("ok_upper"), AnswerByChoice, size: 72).At(84, 690, 922, 176);
    }

    /// <param name="answered">Hears 0 for "yes" to all, 1 for "no" to all, 2 for a choice between them.</param>
    public void Ask(Action<int> answered)
    {
        _answered = answered;
        _improve.On = _ads.On = Settings.UsercentricsInteraction == AcceptAll;
        Choose(false);
        ShowScreen(true);
    }

    private void Choose(bool one) => (_question.Active, _choice.Active) = (!one, one);

    private void AnswerByChoice() => Answer((_improve.On, _ads.On) switch
    {
        (true, true) => AcceptAll,
        (false, false) => DenyAll,
        _ => Granular,
    });

    private void Answer(int interaction)
    {
        if (!isScreenOpen)
            return;
        CloseScreen();
        _answered(interaction);
    }
}
