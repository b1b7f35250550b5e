using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// A club member's help request. Each helper fills a heart. Once five members have helped, the member who asked can collect coins.
/// </summary>
public sealed class HelpRequestCellView(ChatTabController chat) : ListCell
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
        _portrait.avatarImage.MakeButton(() => chat.OpenPlayerProfile(Message));
        _name = _card.AddLabel("", Theme.StyleText).AutoFit(32, 48).At(236, 28, 896, 90);
        _name.Align = Align.Left;
        _name.WordWrap = false;
        _progressBar = _card.AddProgressBar(Picture.filling_coral).At(236, 168, 512, 76);
        for (var i = 0; i < ClubHelp.RequiredHelpers; i++)
            _hearts.Add(_progressBar.AddPicture(Picture.heart_white).Centred(53 + 101 * i, 36, 38, 38));
        _helpButton = _card.AddButton(Theme.Jade, Text("help_upper"), HelpButton).Centred(966, 213, 320, 138).Named("HelpButton");
        _collectButton = _card.AddButton(Theme.Gold, Text("collect_upper"), CollectButton, fontSize: 56).Centred(966, 213, 320, 138).Named("CollectButton");
        var done = _card.AddRow(spacing: 14).Centred(966, 208, 340, 90);
        done.AddPicture(Picture.check).Sized(64, 64);
        _doneLabel = done.AddLabel("", Theme.StyleText)
            .With(static label => (label.FontSize, label.Weight, label.Color) = (48, FontWeight.Black, Color.FromHex("#1C6B4F")));
        _doneIndicator = done.Rect;
    }

    /// <param name="isDone">Whether the request is about to disappear, because the player has just helped or collected the coins.</param>
    public void SetData(ChatMessage message, bool isDone)
    {
        Message = message;
        _card.Show(message.self ? Picture.card_mint : Picture.card_gold);
        var name = $"<size=111%><b>{Profiles.GetDisplayName(message.self, message.username)}</b></size>";
        // Without a name, the player is called "You". In most languages, "requested help" has a different form after "You", so leave it out.
        _name.Text = message.self && !Profiles.HasPlayerChosenName ? name : Text("requested_help", ("username", name));
        _portrait.SetAvatar(message.self, message.avatar, message.user_id, message.avatar_url, message.crown_level);
        if (!isDone)
            App.Tweens.Kill(_progressBar);
        // The list may reuse this cell for another request. Stop the animations of the previous request.
        foreach (var element in (UIRect[])[_helpButton.Rect, _collectButton.Rect, _doneIndicator])
            App.Tweens.Kill(element);
        ShowHelpCount(message.data.received, 0);
        _doneLabel.Text = Text(message.self ? "collected_capital" : "helped_capital");
        _doneIndicator.LocalScale = new(isDone ? 1 : 0);
        _helpButton.Object.Active = !message.self && !isDone;
        _collectButton.Object.Active = message.self && !isDone;
        _helpButton.Object.LocalScale = new(1);
        _collectButton.Object.LocalScale = new(1);
        _helpButton.SetLocked(message.data.already_helped || message.data.received >= ClubHelp.RequiredHelpers);
        _collectButton.SetLocked(!CanCollectReward(message));
        _canvasGroup.Alpha = 1;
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
        CompleteRequest(_helpButton, E_RewardType.coin, CoinRewards.Help);
        Message.data.already_helped = true;
        Message.data.received = Math.Min(Message.data.received + 1, ClubHelp.RequiredHelpers);
        ShowHelpCount(Message.data.received, 0.5f);
        chat.CollapseMessage(Message, delaySeconds: 1.2f);
        Chat.ProvideHelp(Message.user_id);
    }

    private void CollectButton()
    {
        if (!CanCollectReward(Message))
            return;
        CompleteRequest(_collectButton, E_RewardType.coin, CoinRewards.CompletedHelpRequest);
        chat.CollapseMessage(Message, delaySeconds: 0.9f);
        Chat.CollectHelpRequest(Message.chat_id);
        chat.UpdateRequestHelpButton();
    }

    /// <summary>Replaces the button with a check mark, and shows coins that fly to the player's balance.</summary>
    private void CompleteRequest(Button button, E_RewardType reward, int amount)
    {
        button.SetLocked(true, delay: 2);
        var topBar = SidebarTopController.Instance;
        topBar?.ShowShopButtonTimed(2);
        MasterCanvasManager.Instance?.ShowFlyingItems(reward, amount, button.Object, topBar?.shopIconRectReference, amount == 1 ? 0.5f : 0.01f);
        button.Object.ScaleTo(0, 0.5f).SetEase(Ease.InBack);
        _doneIndicator.ScaleTo(1, 0.5f).SetDelay(0.4f).SetEase(Ease.OutBack);
    }
}
