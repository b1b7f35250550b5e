/*
 * Draws two devices with a key between them and offers two ways on: signing in through
 * SignInController, or a new account after a restart. Neither button closes the popup itself.
 * While buttons are disabled across the game, both are locked here too.
 */
namespace Morvane.Game;

/// <summary>
/// Shown if the account is in use on another device. The player can sign in to continue with it here, or start with a new account. Both restart the
/// game.
/// </summary>
public sealed class LoggedInSomewhereElsePopup : RequiredQuestionScreen
{
    private Button _signInButton = null!, _newAccountButton = null!;

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("signed_in_elsewhere_upper"), 1030, 1276);
        var stage = window.AddSunburstPanel(Color.FromHex("#BFE3F0"), Color.FromHex("#FBE8CF"), 50).At(44, 44, 942, 558);
        // The centres lie 219 to the left and right of the panel's middle at 471, and the opposite
        // tilts make the devices mirror each other.
        AddDevice(stage, 252, tilt: 5);
        AddDevice(stage, 690, tilt: -5);
        stage.AddPicture(Picture.key, 220).Centred(471, 300);
        window.AddLabel(Text("signed_in_elsewhere_desc"), Theme.StyleText).With(label => label.FontSize = 46).WrapEvenly(860).Centred(515, 708);
        _signInButton = window.AddButton(Theme.Jade, Text("sign_in_upper"), SignIn, fontSize: 92).At(44, 814, 942, 190).Named("SignIn");
        _newAccountButton = window.AddButton(Theme.Stone, Text("new_account_upper"), CreateNewAccount, fontSize: 60).At(44, 1034, 942, 150).Named("NewAccount");
    }

    /// <summary>
    /// The event tells whether buttons are enabled, while SetLocked expects the reverse, hence the
    /// negation.
    /// </summary>
    protected override void OnEnabled() => Listen(ButtonLock.ButtonsEnabledChanged, areButtonsEnabled =>
    {
        _signInButton.SetLocked(!areButtonsEnabled);
        _newAccountButton.SetLocked(!areButtonsEnabled);
    });

    private static void AddDevice(UIRect stage, float x, float tilt)
    {
        // The parts added below are placed relative to this box, so they move and tilt with it.
        // Its middle is at x = 116, half of 232.
        var device = stage.AddBox(Color.White, 44).Sized(232, 330).Centred(x, 288);
        device.Gradient = new Gradient(Color.FromHex("#7A5AA6"), Color.FromHex("#4B3563"));
        device.Object.LocalRotation = tilt;
        device.AddBox(Color.White, 26).At(20, 24, 192, 254).Gradient = new Gradient(Color.FromHex("#DDF1F7"), Color.FromHex("#FFF8EA"));
        device.AddBox(Color.FromHex("#C9B6E4"), 10).Centred(116, 304, 20, 20);
        device.AddPortrait(150).Centred(116, 151).SetAvatar(1);
    }

    private static void SignIn() => SignInController.StartSignIn(recoverAccountWithoutAsking: true, checkConnectionFirst: false);

    private static void CreateNewAccount()
    {
        // Has to be cleared before the restart, or the game would still treat the account as used
        // elsewhere.
        Accounts.IsAccountUsedElsewhere = false;
        GameManager.Instance.RestartGame();
    }
}
