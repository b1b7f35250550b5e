using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Lets players invite friends with a link. They earn coins when an invited friend reaches level 12.</summary>
public sealed class InviteFriendsScreen : ScreenBase
{
    private const float WindowHeight = 1240, WindowHeightWithCodeField = 1540;

    private Image _coinsImage = null!;
    private WindowHeightFitter _heightFitter = null!;
    private UIRect _codeSection = null!;
    private InputField _codeField = null!;

    /// <summary>Link to send to friends. It identifies the player who invites them. Leads to the game's page in the store, if there is one.</summary>
    public static string InvitationLink
    {
        get
        {
            var storePage = MorvaneGame.Settings.StorePage;
            if (storePage.Length == 0)
                return InviteFriends.InvitationLink;
            var code = Uri.EscapeDataString(InviteFriends.PlayersFriendCode);
            var userId = Uri.EscapeDataString(DataManager.Instance.UserId);
            var name = Uri.EscapeDataString(Profile.selfPlayerProfileData.playerName);
            return $"{storePage}?friend_code={code}&referring_user_id={userId}&referring_user_name={name}";
        }
    }

    private static string InvitationMessage => Text("friends_invite_message", ("dynamic_link", InvitationLink));

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("invite_friends_upper"), 1030, WindowHeight, CloseScreen);
        _heightFitter = window.Parent!.GetBehaviour<WindowHeightFitter>()!;
        AddReward(window);
        window.AddButton(Theme.Jade, Text("copy_link_upper"), CopyInvitation, Picture.link, 80).At(44, 798, 942, 184);
        window.AddButton(Theme.Blue, Text("email_upper"), SendEmailButton, Picture.mail, 56).At(44, 1010, 942, 150);
        AddCodeSection(window);
    }

    /// <summary>Adds a picture of two friends, with the coins that the player gets for an invited friend.</summary>
    private void AddReward(UIRect window)
    {
        var panel = window.AddSunburstPanel(Color.FromHex("#8CCBE8"), Color.FromHex("#FFE9C4")).At(44, 44, 942, 720);
        panel.AddLabel(Text("invite_friends_desc"), Theme.StyleText).BalanceLines().AutoFit(40, 52).At(75, 60, 792, 160);
        panel.AddPortrait(206).Centred(165, 444).SetAvatar(3);
        panel.AddPortrait(206).Centred(777, 444).SetAvatar(26);
        _coinsImage = panel.AddPicture(Picture.coins_3, 400).Centred(471, 416);
        _coinsImage.AddEffect(Emissions.Twinkle).Play();
        var amount = panel.AddLabel(Rewards.FormatAmount(InviteFriendsSO.COINS_REWARD_PER_FRIEND_REACHED_LEVEL_12), Theme.StyleTitle);
        amount.FontSize = 128;
        amount.Outline = new Outline(Theme.Paper, 13);
        amount.Centred(471, 634);
    }

    /// <summary>Adds the field in which new players enter a friend's code.</summary>
    private void AddCodeSection(UIRect window)
    {
        _codeSection = window.AddRect("Invited").At(44, 1190, 942, 273);
        _codeSection.AddLabel(Text("invited_desc"), Theme.StyleText).BalanceLines().AutoFit(32, 44).At(21, 0, 900, 110);
        _codeField = _codeSection.AddInputField(Text("invited_placeholder")).At(0, 120, 730, 146);
        _codeField.TypingEnded += reason =>
        {
            if (reason == TypingEndReason.Done)
                RedeemCode();
        };
        _codeSection.AddRowButton(Theme.Jade, "", RedeemCode, Picture.check_white, 66).At(752, 117, 190, 156).Named("TakeCodeButton");
    }

    private bool IsCodeFieldEmpty => string.IsNullOrWhiteSpace(_codeField.Text);

    /// <summary>
    /// Redeems the entered code. If the field is empty, uses a code from the clipboard. Shows the offline message if there is no connection.
    /// </summary>
    public void RedeemCode()
    {
        if (IsCodeFieldEmpty)
            _codeField.Text = FriendCodeInClipboard;
        if (IsCodeFieldEmpty)
            _codeField.Focus();
        else if (Invitation.FindCode(_codeField.Text) is { } code)
            SendCode(code);
        else
            InvitationResultNotifier.ShowResult(E_InvitationResult.unknown);
    }

    private static void SendCode(string code)
    {
        // Look this up before the connection check, as the server answers an earlier request with the same code first. Sending the code again would then
        // repeat the message.
        var isAlreadySent = APIManager.FriendsAPI.IsUnanswered(code);
        APIManager.InternetChecker(_ =>
        {
            // If the player has also opened an invitation link while offline, the server has just accepted that invitation. Don't send the code then,
            // otherwise a second message would say that the player was already invited.
            if (!isAlreadySent && InviteFriends.CanBeInvited)
                APIManager.FriendsAPI.FriendJoined(code);
        });
    }

    /// <summary>
    /// Friend's code from the clipboard; empty if there is none. Only accepts upper-case codes, as in invitations. Any other text may be a password,
    /// which mustn't be sent to the server.
    /// </summary>
    private string FriendCodeInClipboard
    {
        get
        {
            var text = App.Device.ClipboardText;
            var code = Invitation.FindCode(text);
            if (code is null || code == InviteFriends.PlayersFriendCode)
                return "";
            var isUpperCase = text.Contains(code, StringComparison.Ordinal);
            return isUpperCase ? code : "";
        }
    }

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
        var subject = Uri.EscapeDataString(Text("morvane_capital"));
        var body = Uri.EscapeDataString(InvitationMessage);
        var wasOpened = WebPages.TryOpen($"mailto:?subject={subject}&body={body}");
        IOSPluginsReceiver.EmailStatus(wasOpened ? IOSPluginsReceiver.Sent : IOSPluginsReceiver.Failed);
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
