/*
 * Offers the sign-in reward and hands the actual sign-in to SignInController. Tapping the button
 * leaves this screen open; it closes only when AccountConnectAPI signals a connected account, so a
 * cancelled or refused attempt returns the player here.
 */
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Suggests signing in, so that the player can continue on another computer if this one is lost. The first sign-in earns coins.</summary>
public sealed class SignInRewardScreenController : ScreenBase
{
    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("sign_in_upper"), 1030, 1190, CloseScreen);
        // Horizontal positions depend on the window's width of 1030: the panel leaves 44 on both
        // sides (44 + 942 + 44), the button 165 (165 + 700 + 165).
        var stage = window.AddSunburstPanel(Color.FromHex("#BFE3F0"), Color.FromHex("#FBE8CF"), 50).At(44, 44, 942, 640);
        stage.AddPicture(Picture.coins_3, 330).Centred(590, 300);
        stage.AddPicture(Picture.key, 300).Centred(340, 250);
        stage.AddLabel(Rewards.FormatAmount(CoinRewards.FirstSignIn), Theme.StyleTitle).With(label => label.FontSize = 130).Centred(471, 530);
        window.AddLabel(Text("sign_in_reward_desc", ("num", CoinRewards.FirstSignIn)), Theme.StyleText)
            .With(label => label.FontSize = 46).WrapEvenly(800).Centred(515, 800);
        window.AddButton(Theme.Jade, Text("sign_in_upper"), SignInButton, fontSize: 92).At(165, 928, 700, 190).Named("SignIn");
    }

    protected override void OnEnabled()
    {
        Listen(AccountConnectAPI.OnAppleAccountConnected, CloseScreenAfterServerConfirmsConnection);
        Listen(AccountConnectAPI.OnGoogleAccountConnected, CloseScreenAfterServerConfirmsConnection);
    }

    /// <summary>
    /// With false, an identity linked to another game account leads to a question instead of an
    /// immediate switch.
    /// </summary>
    private static void SignInButton() => SignInController.StartSignIn(recoverAccountWithoutAsking: false, checkConnectionFirst: true);

    private void CloseScreenAfterServerConfirmsConnection()
    {
        if (isScreenOpen)
            CloseScreen();
    }
}
