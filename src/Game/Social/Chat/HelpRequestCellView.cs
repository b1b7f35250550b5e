using Morvane.Rules;

namespace Morvane.Game;

/// <summary>A member's request for help. Each helper fills a heart. After five helpers, the member can collect coins.</summary>
public sealed class HelpRequestCellView(ChatTabController chat) : ListCell
{
    public const float Height = 354;

    private readonly List<Image> _hearts = [];
    private Image _card = null!;
    private Label _name = null!, _done = null!;
    private ProfileAvatarSetter _portrait = null!;
    private Gauge _bar = null!;
    private Button _help = null!, _collect = null!;
    private UIRect _doneMark = null!;
    private CanvasGroup _fade = null!;

    public ChatMessage Message { get; private set; } = new();
    public UIRect HelpButtonRect => _help.Rect;

    /// <summary>True for the player's own request, once enough members have helped.</summary>
    public static bool CanBeCollected(ChatMessage message) => message is { chat_type: "help", self: true } && message.data.received >= ClubHelp.Needed;

    protected override void OnCreated()
    {
        _fade = Object.Add<CanvasGroup>();
        _card = Rect.AddPicture(Picture.card_gold).Fill(new Edges(40, 2, 40, 22));
        _portrait = _card.AddPortrait(150).Centred(126, 116);
        _portrait.avatarImage.OnTap(() => chat.OpenPlayerProfile(Message));
        _name = _card.AddLabel("", Look.Text).AutoFit(32, 48).At(236, 28, 896, 90);
        (_name.Align, _name.Wrap) = (Align.Left, false);
        _bar = _card.AddGauge(Picture.filling_coral).At(236, 168, 512, 76);
        for (var i = 0; i < ClubHelp.Needed; i++)
            _hearts.Add(_bar.AddPicture(Picture.heart_white).Centred(53 + 101 * i, 36, 38, 38));
        _help = _card.AddPebble(Look.Jade, Text("help_upper"), HelpButton).Centred(966, 213, 320, 138).Named("HelpButton");
        _collect = _card.AddPebble(Look.Gold, Text("collect_upper"), CollectButton, size: 56).Centred(966, 213, 320, 138).Named("CollectButton");
        var done = _card.AddRow(spacing: 14).Centred(966, 208, 340, 90);
        done.AddPicture(Picture.check).Sized(64, 64);
        _done = done.AddLabel("", Look.Text).With(static label => (label.Size, label.Weight, label.Color) = (48, Weight.Black, Color.Hex("#1C6B4F")));
        _doneMark = done.Rect;
    }

    /// <param name="isDone">Whether the player has just helped or collected the coins. The request is then about to disappear.</param>
    public void SetData(ChatMessage message, bool isDone)
    {
        Message = message;
        _card.Show(message.self ? Picture.card_mint : Picture.card_gold);
        var name = $"<size=111%><b>{Profiles.NameOf(message.self, message.username)}</b></size>";
        // A player without a name is called "You". In most languages, the verb after that needs another form, so leave it out.
        _name.Text = message.self && !Profiles.HasName ? name : Text("requested_help", ("username", name));
        _portrait.SetAvatar(message.self, message.avatar, message.user_id, message.avatar_url, message.crown_level);
        if (!isDone)
            App.Tweens.Kill(_bar);
        // The list may reuse this cell for another request. Stop the animations of the previous request.
        foreach (var moving in (UIRect[])[_help.Rect, _collect.Rect, _doneMark])
            App.Tweens.Kill(moving);
        ShowHelps(message.data.received, 0);
        _done.Text = Text(message.self ? "collected_capital" : "helped_capital");
        _doneMark.LocalScale = new(isDone ? 1 : 0);
        (_help.Object.Active, _collect.Object.Active) = (!message.self && !isDone, message.self && !isDone);
        (_help.Object.LocalScale, _collect.Object.LocalScale) = (new(1), new(1));
        _help.Lock(message.data.already_helped || message.data.received >= ClubHelp.Needed);
        _collect.Lock(!CanBeCollected(message));
        _fade.Alpha = 1;
    }

    private void ShowHelps(int helps, float seconds)
    {
        var part = helps / (float)ClubHelp.Needed;
        if (seconds > 0)
            _bar.PartTo(part, seconds).Ease(Ease.OutCirc);
        else
            _bar.Part = part;
        for (var i = 0; i < _hearts.Count; i++)
            _hearts[i].Color = Color.White.WithAlpha(i < helps ? 0.95f : 0.3f);
    }

    /// <summary>Sets the opacity of the request while it collapses, from 1 to 0.</summary>
    public void Fold(float left) => _fade.Alpha = left;

    private void HelpButton()
    {
        if (Message.self || Message.data.already_helped)
            return;
        Finish(_help, E_RewardType.coin, CoinsFor.Help);
        Message.data.already_helped = true;
        Message.data.received = Math.Min(Message.data.received + 1, ClubHelp.Needed);
        ShowHelps(Message.data.received, 0.5f);
        chat.Leave(Message, after: 1.2f);
        Chat.ProvideHelp(Message.user_id);
    }

    private void CollectButton()
    {
        if (!CanBeCollected(Message))
            return;
        Finish(_collect, E_RewardType.coin, CoinsFor.HelpRequest);
        chat.Leave(Message, after: 0.9f);
        Chat.CollectHelpRequest(Message.chat_id);
        chat.UpdateRequestHelpButton();
    }

    /// <summary>Replaces the button by a check mark, and lets coins fly to the player's balance.</summary>
    private void Finish(Button button, E_RewardType reward, int amount)
    {
        button.Lock(true, patience: 2);
        var bar = SidebarTopController.Instance;
        bar?.ShowShopButtonTimed(2);
        MasterCanvasManager.Instance?.ShowFlyingItems(reward, amount, button.Object, bar?.shopIconRectReference, amount == 1 ? 0.5f : 0.01f);
        button.Object.ScaleTo(0, 0.5f).Ease(Ease.InBack);
        _doneMark.ScaleTo(1, 0.5f).Delay(0.4f).Ease(Ease.OutBack);
    }
}
