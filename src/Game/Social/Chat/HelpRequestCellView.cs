using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// A club member's help request. Each helper fills a heart. Once five members have helped, the member who asked can collect coins.
/// </summary>
/// <param name="messages">The list that contains this cell. It collapses the request once the player has helped or collected the coins.</param>
/// <param name="openProfile">Called when the portrait of the member is tapped.</param>
/// <param name="onRewardCollected">Called when the player has collected the coins for their own request.</param>
public sealed class HelpRequestCellView(ChatMessageList messages, Action<ChatMessage> openProfile, Action onRewardCollected) : ListCell
{
    public const float Height = 354;

    private readonly List<Image> _hearts = [];
    private Image _card = null!;
    private Label _name = null!, _doneLabel = null!;
    private ProfileAvatarSetter _portrait = null!;
    private ProgressBar _progressBar = null!;
    private Button _helpButton = null!, _collectButton = null!;
    private UIRect _doneIndicator = null!;
    private CanvasGroup _canvasGroup = null!;

    public ChatMessage Message { get; private set; } = new();
    public UIRect HelpButtonRect => _helpButton.Rect;

    /// <summary>Whether this is the player's own request, and enough members have helped.</summary>
    public static bool CanCollectReward(ChatMessage message) =>
        message is { chat_type: "help", self: true } && message.data.received >= ClubHelp.RequiredHelpers;

    protected override void OnCreated()
    {
        _canvasGroup = Object.Add<CanvasGroup>();
        _card = Rect.AddPicture(Picture.card_gold).Fill(new Edges(40, 2, 40, 22));
        _portrait = _card.AddPortrait(150).Centred(126, 116);
        _portrait.avatarImage.MakeButton(() => openProfile(Message));
        _name = _card.AddLabel("", Theme.StyleText).AutoFit(32, 48).At(236, 28, 896, 90);
        _name.Align = Align.Left;
        _name.WordWrap = false;
        _progressBar = _card.AddProgressBar(Picture.filling_coral).At(236, 168, 512, 76);
        for (var i = 0; i < ClubHelp.RequiredHelpers; i++)
            _hearts.Add(_progressBar.AddPicture(Picture.heart_white).Centred(53 + 101 * i, 36, 38, 38));
        _helpButton = _card.AddButton(Theme.Jade, Text("help_upper"), HelpButton).Centred(966, 213, 320, 138).Named("HelpButton");
        _collectButton = _card.AddButton(Theme.Gold, Text("collect_upper"), CollectButton, fontSize: 56).Centred(966, 213, 320, 138).Named("CollectButton");
        AddDoneIndicator();
    }

    /// <summary>Adds the check mark and text that replace the button when the player has helped or collected the coins.</summary>
    private void AddDoneIndicator()
    {
        var row = _card.AddRow(spacing: 14).Centred(966, 208, 340, 90);
        row.AddPicture(Picture.check).Sized(64, 64);
        _doneLabel = row.AddLabel("", Theme.StyleText).AutoFit(30, 48).SizeToContent(maxWidth: 262);
        _doneLabel.WordWrap = false;
        _doneLabel.Weight = FontWeight.Black;
        _doneLabel.Color = Color.FromHex("#1C6B4F");
        _doneIndicator = row.Rect;
    }

    /// <param name="isDone">Whether the request is about to disappear, because the player has just helped or collected the coins.</param>
    public void SetData(ChatMessage message, bool isDone)
    {
        Message = message;
        StopAnimations(isDone);
        _card.Show(message.self ? Picture.card_mint : Picture.card_gold);
        _portrait.SetAvatar(message.self, message.avatar, message.crown_level);
        ShowTitle();
        ShowHelpCount(message.data.received, animationSeconds: 0);
        ShowButtons(isDone);
        _doneLabel.Text = Text(message.self ? "collected_capital" : "helped_capital");
        _doneIndicator.LocalScale = new(isDone ? 1 : 0);
        _canvasGroup.Alpha = 1;
    }

    /// <summary>Stops animations, as the list may reuse this cell for another request.</summary>
    private void StopAnimations(bool isDone)
    {
        // While a request disappears, this cell still shows it, and its progress bar may still be moving.
        if (!isDone)
            App.Tweens.Kill(_progressBar);
        App.Tweens.Kill(_helpButton.Rect);
        App.Tweens.Kill(_collectButton.Rect);
        App.Tweens.Kill(_doneIndicator);
    }

    private void ShowTitle()
    {
        var name = $"<size=111%><b>{Profiles.GetDisplayName(Message.self, Message.username)}</b></size>";
        // Without a name, the player is called "You". In most languages, "requested help" has a different form after "You", so leave it out.
        var hasNoName = Message.self && !Profiles.HasPlayerChosenName;
        _name.Text = hasNoName ? name : Text("requested_help", ("username", name));
    }

    private void ShowButtons(bool isDone)
    {
        _helpButton.Object.Active = !Message.self && !isDone;
        _helpButton.Object.LocalScale = new(1);
        _helpButton.SetLocked(Message.data.already_helped || Message.data.received >= ClubHelp.RequiredHelpers);
        _collectButton.Object.Active = Message.self && !isDone;
        _collectButton.Object.LocalScale = new(1);
        _collectButton.SetLocked(!CanCollectReward(Message));
    }

    private void ShowHelpCount(int helperCount, float animationSeconds)
    {
        var fraction = helperCount / (float)ClubHelp.RequiredHelpers;
        if (animationSeconds > 0)
            _progressBar.AnimateTo(fraction, animationSeconds).SetEase(Ease.OutCirc);
        else
            _progressBar.Progress = fraction;
        for (var i = 0; i < _hearts.Count; i++)
            _hearts[i].Color = Color.White.WithAlpha(i < helperCount ? 0.95f : 0.3f);
    }

    /// <summary>Sets the opacity of the request while it collapses, from 1 to 0.</summary>
    public void SetAlpha(float alpha) => _canvasGroup.Alpha = alpha;

    private void HelpButton()
    {
        if (Message.self || Message.data.already_helped)
            return;
        ShowReward(_helpButton, CoinRewards.Help);
        Message.data.already_helped = true;
        Message.data.received = Math.Min(Message.data.received + 1, ClubHelp.RequiredHelpers);
        ShowHelpCount(Message.data.received, animationSeconds: 0.5f);
        messages.Collapse(Message, delaySeconds: 1.2f);
        Chat.ProvideHelp(Message.user_id);
    }

    private void CollectButton()
    {
        if (!CanCollectReward(Message))
            return;
        ShowReward(_collectButton, CoinRewards.CompletedHelpRequest);
        messages.Collapse(Message, delaySeconds: 0.9f);
        Chat.CollectHelpRequest(Message.chat_id);
        onRewardCollected();
    }

    /// <summary>Replaces the button with a check mark, and shows coins that fly to the player's balance.</summary>
    private void ShowReward(Button button, int coins)
    {
        button.SetLocked(true, delay: 2);
        var topBar = SidebarTopController.Instance;
        topBar?.ShowShopButtonTimed(2);
        MasterCanvasManager.Instance?.ShowFlyingItems(E_RewardType.coin, coins, button.Object, topBar?.shopIconRectReference);
        button.Object.ScaleTo(0, 0.5f).SetEase(Ease.InBack);
        _doneIndicator.ScaleTo(1, 0.5f).SetDelay(0.4f).SetEase(Ease.OutBack);
    }
}
