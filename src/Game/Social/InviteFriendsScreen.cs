using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Lets players invite friends with a link. They earn coins when an invited friend reaches level 12.</summary>
public sealed class InviteFriendsScreen : ScreenBase
{
    /// <summary>Link to send to friends. It identifies the player who invites them.</summary>
    public static string InvitationLink
    {
        get
        {
            var name = Profile.selfPlayerProfileData.playerName;
            var code = InviteFriends.PlayersFriendCode;
            var settings = MorvaneGame.Settings;
            return settings.StorePage.Length == 0
                ? InviteFriends.InvitationLink
                : $"{settings.StorePage}?friend_code={Uri.EscapeDataString(code)}&referring_user_id={Uri.EscapeDataString(DataManager.Instance.UserId)}" +
                    $"&referring_user_name={Uri.EscapeDataString(name)}";
        }
    }

    private const float WindowHeight = 1240, WindowHeightWithCodeField = 1540;

    private Image _coinsImage = null!;
    private WindowHeightFitter _heightFitter = null!;
    private UIRect _codeSection = null!;
    private InputField _codeField = null!;

    private static string InvitationMessage => Text("friends_invite_message", ("dynamic_link", InvitationLink));

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("invite_friends_upper"), 1030, WindowHeight, CloseScreen);
        _heightFitter = window.Parent!.GetBehaviour<WindowHeightFitter>()!;
        var stage = window.AddSunburstPanel(Color.FromHex("#8CCBE8"), Color.FromHex("#FFE9C4")).At(44, 44, 942, 720);
        stage.AddLabel(Text("invite_friends_desc"), Theme.StyleText).BalanceLines().AutoFit(40, 52).At(75, 60, 792, 160);
        stage.AddPortrait(206).Centred(165, 444).SetAvatar(false, 3, "", "", 0);
        stage.AddPortrait(206).Centred(777, 444).SetAvatar(false, 26, "", "", 0);
        _coinsImage = stage.AddPicture(Picture.coins_3, 400).Centred(471, 416);
        _coinsImage.AddEffect(Emissions.Twinkle).Play();
        var reward = stage.AddLabel(Rewards.FormatAmount(InviteFriendsSO.COINS_REWARD_PER_FRIEND_REACHED_LEVEL_12), Theme.StyleTitle);
        reward.FontSize = 128;
        reward.Outline = new Outline(Theme.Paper, 13);
        reward.Centred(471, 634);
        window.AddButton(Theme.Jade, Text("copy_link_upper"), CopyInvitation, Picture.link, 80).At(44, 798, 942, 184);
        window.AddButton(Theme.Blue, Text("email_upper"), SendEmailButton, Picture.mail, 56).At(44, 1010, 942, 150);
        _codeSection = window.AddRect("Invited").At(44, 1190, 942, 273);
        AddCodeField();
    }

    /// <summary>Adds the field in which new players enter a friend's code.</summary>
    private void AddCodeField()
    {
        _codeSection.AddLabel(Text("invited_desc"), Theme.StyleText).BalanceLines().AutoFit(32, 44).At(21, 0, 900, 110);
        _codeField = _codeSection.AddInputField(Text("invited_placeholder")).At(0, 120, 730, 146);
        _codeField.TypingEnded += reason =>
        {
            if (reason == TypingEndReason.Done)
                RedeemCode();
        };
        _codeSection.AddRowButton(Theme.Jade, "", RedeemCode, Picture.check_white, 66).At(752, 117, 190, 156).Named("TakeCodeButton");
    }

    /// <summary>Redeems the entered code. If the field is empty, uses a code from the clipboard.</summary>
    public void RedeemCode()
    {
        if (_codeField.Text.Trim().Length == 0)
            _codeField.Text = FriendCodeInClipboard;
        if (_codeField.Text.Trim().Length == 0)
            _codeField.Focus();
        else if (Invitation.FindCode(_codeField.Text) is { } code)
            APIManager.FriendsAPI.FriendJoined(code);
        else
            InvitationResultNotifier.ShowResult(E_InvitationResult.unknown);
    }

    /// <summary>
    /// Friend's code from the clipboard; empty if there is none. Only accepts upper-case codes, as in invitations. Any other text may be a password,
    /// which mustn't be sent to the server.
    /// </summary>
    private string FriendCodeInClipboard => App.Device.ClipboardText is var text && Invitation.FindCode(text) is { } code
        && code != InviteFriends.PlayersFriendCode && text.Contains(code, StringComparison.Ordinal) ? code : "";

    protected override void OnVisibilityChanged(bool open)
    {
        if (!open)
            return;
        _codeSection.Active = InviteFriends.CanBeInvited;
        _codeField.Text = "";
        _heightFitter.Height = _codeSection.Active ? WindowHeightWithCodeField : WindowHeight;
        _coinsImage.Object.ScaleTo(1, 0.4f).From(0).SetDelay(0.1f).SetEase(Ease.OutBack);
    }

    protected override void OnEnabled()
    {
        Listen(IOSPluginsReceiver.OnEmailStatusReceivedEvent, DisplaySentConfirmation);
        Listen(IOSPluginsReceiver.OnMessageStatusReiceivedEvent, DisplaySentConfirmation);
    }

    public void CopyInvitation()
    {
        App.Device.CopyToClipboard(InvitationMessage);
        IOSPluginsReceiver.MessageStatus(IOSPluginsReceiver.Sent);
    }

    public void SendEmailButton()
    {
        var opened = WebPages.TryOpen($"mailto:?subject={Uri.EscapeDataString(Text("morvane_capital"))}&body={Uri.EscapeDataString(InvitationMessage)}");
        IOSPluginsReceiver.EmailStatus(opened ? IOSPluginsReceiver.Sent : IOSPluginsReceiver.Failed);
    }

    private void DisplaySentConfirmation(string status)
    {
        if (status != IOSPluginsReceiver.Sent || !isScreenOpen)
            return;
        CloseScreen();
        PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.you_will_receive_when_friend_reaches_12);
    }
}

/// <summary>Rewards for invited friends who have reached level 12.</summary>
public static class FriendRewards
{
    private const int FlyingCoinCount = 6;

    public static void DisplayClaimPopup() =>
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.claim_coins_due_many_invited_friends, ClaimRewardCallback);

    /// <summary>Credits the coins at once. The flying coins are only an animation.</summary>
    private static void ClaimRewardCallback()
    {
        InviteFriends.ClaimRewards();
        var masterCanvas = MasterCanvasManager.Instance!;
        masterCanvas.ShowFlyingItems(E_RewardType.coin, FlyingCoinCount, masterCanvas.canvasCenterTargetTransform, masterCanvas.coinsIconRectTransform);
    }
}
