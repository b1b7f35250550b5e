namespace Morvane.Game;

/// <summary>Replaces a provider's sign-in window, and tells the player that it is only a substitute. Accepts any name, without a password.</summary>
/// <param name="lastUsedName">The name last used with this provider. Empty if there was none.</param>
public sealed class IdentityPicker(E_AccountConnectProvider provider, string lastUsedName, Action<string> onNamePicked, Action onCancelled) : ScreenBase
{
    private const int MaxNameLength = 30;

    private InputField _nameInput = null!;
    private Button _signInButton = null!;

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("identity_upper"), 1030, 1250, onCancelled);
        window.AddSunburstPanel(Color.FromHex("#DDF1F7"), Color.FromHex("#A8D7E6"), 50).At(44, 44, 942, 470)
            .AddPicture(Picture.sign_in_choice, 420).Centred(471, 262);
        window.AddLabel(Text("identity_desc", ("provider", Text(AccountConnectAPI.GetProviderName(provider)))), Theme.StyleText)
            .BalanceLines().Centred(515, 606, 880, 150).AutoFit(32, 46);
        _nameInput = window.AddInputField(Text("identity_new"), MaxNameLength).At(65, 724, 900, 146);
        _nameInput.Text = lastUsedName.Length > 0 ? lastUsedName : Profile.DisplayName;
        // This name is only a suggestion. Players who tap the field want to replace it, not to type behind it.
        _nameInput.SelectsAllOnFirstTap = true;
        _nameInput.TextChanged += text => _signInButton.SetLocked(text.Trim().Length == 0);
        _nameInput.TypingEnded += reason =>
        {
            if (reason == TypingEndReason.Done && _signInButton.IsUsable)
                SignIn();
        };
        _signInButton = window.AddButton(Theme.Jade, Text("sign_in_upper"), SignIn, fontSize: 92).At(165, 940, 700, 196).Named("PickIdentity");
    }

    /// <summary>
    /// Opens or closes the window. While it is open, the back key cancels the sign-in. Without this handler, a <see cref="RequiredQuestionScreen"/>
    /// behind the window would block the key.
    /// </summary>
    public override void ShowScreen(bool open)
    {
        App.RemoveBackHandler(onCancelled);
        if (open)
            App.AddBackHandler(onCancelled);
        base.ShowScreen(open);
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        App.RemoveBackHandler(onCancelled);
    }

    private void SignIn()
    {
        _signInButton.SetLocked(true);
        onNamePicked(_nameInput.Text.Trim());
    }
}
