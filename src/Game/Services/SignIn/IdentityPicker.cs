namespace Morvane.Game;

/// <summary>Simulates the sign-in window of a provider, as a text in the window explains. Accepts any name, without a password.</summary>
/// <param name="name">The name last used with this provider. Empty if there was none.</param>
public sealed class IdentityPicker(E_AccountConnectProvider provider, string name, Action<string> picked, Action cancelled) : ScreenBase
{
    private const int MaxNameLength = 30;

    private InputField _name = null!;
    private Button _signIn = null!;

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("identity_upper"), 1030, 1250, cancelled);
        window.AddSunburstPanel(Color.FromHex("#DDF1F7"), Color.FromHex("#A8D7E6"), 50).At(44, 44, 942, 470)
            .AddPicture(Picture.sign_in_choice, 420).Centred(471, 262);
        window.AddLabel(Text("identity_desc", ("provider", Text(AccountConnectAPI.GetProviderName(provider)))), Theme.StyleText)
            .BalanceLines().Centred(515, 606, 880, 150).AutoFit(32, 46);
        _name = window.AddInputField(Text("identity_new"), MaxNameLength).At(65, 724, 900, 146);
        _name.Text = name.Length > 0 ? name : Profile.OwnName;
        _name.TextChanged += text => _signIn.SetLocked(text.Trim().Length == 0);
        _name.TypingEnded += how =>
        {
            if (how == TypingEndReason.Done && _signIn.IsUsable)
                SignIn();
        };
        _signIn = window.AddButton(Theme.Jade, Text("sign_in_upper"), SignIn, fontSize: 92).At(165, 940, 700, 196).Named("PickIdentity");
    }

    /// <summary>
    /// Opens or closes the window. While it is open, the back key cancels the sign-in. Without this handler, a <see cref="RequiredQuestionScreen"/>
    /// behind the window would block the key.
    /// </summary>
    public override void ShowScreen(bool open)
    {
        App.RemoveBackHandler(cancelled);
        if (open)
            App.AddBackHandler(cancelled);
        base.ShowScreen(open);
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        App.RemoveBackHandler(cancelled);
    }

    private void SignIn()
    {
        _signIn.SetLocked(true);
        picked(_name.Text.Trim());
    }
}
