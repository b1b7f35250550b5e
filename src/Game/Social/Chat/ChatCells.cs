namespace Morvane.Game;

/// <summary>Notice that a member has joined, left or been removed. A tap opens the member's profile.</summary>
public sealed class SystemMessageCellView(Action<ChatMessage> openProfile) : ListCell
{
    private Label _noticeLabel = null!;
    private ChatMessage _message = new();

    protected override void OnCreated()
    {
        var pill = Rect.AddBox(Color.FromHex("#5C4379"), 37).Centred(621, 46, 400, 74);
        _noticeLabel = pill.AddLabel("", Theme.StyleText).Fill(new Edges(38, 0));
        _noticeLabel.FontSize = 42;
        _noticeLabel.Color = Color.White;
        _noticeLabel.WordWrap = false;
        pill.SizeToContent(minHeight: 74);
        pill.MakeButton(() => openProfile(_message));
    }

    public void SetData(ChatMessage message)
    {
        _message = message;
        var key = message.chat_type switch
        {
            "join" => "club_user_joined",
            "leave" => "club_user_left",
            _ => "club_user_kicked",
        };
        var name = $"<color=#31ffcd><b>{Profiles.GetDisplayName(message.self, message.username)}</b></color>";
        _noticeLabel.Text = Text(key, ("username", name));
    }
}

/// <summary>A chat message. The player's own messages are at the right, all others at the left.</summary>
public sealed class ChatMessageCellView(bool isOwn, Action<ChatMessage> openProfile) : ListCell
{
    public const float TextWidth = 846, TextFontSize = 50, LineSpacing = 1.12f;

    private const float
        // Height of a message whose text has at most MaxShortTextHeight, or that is an emoji.
        ShortMessageHeight = 352,
        // Maximum height of a text that fits into a message of ShortMessageHeight.
        MaxShortTextHeight = 198,
        // Total space above and below a taller text.
        LongTextMargins = 184;

    private Image _emojiImage = null!;
    private Label _nameLabel = null!, _timeLabel = null!, _textLabel = null!;
    private ProfileAvatarSetter _portrait = null!;
    private ChatMessage _message = new();

    /// <summary>Height of a message in the list. Measured once, then stored in the message.</summary>
    public static float GetHeight(App app, ChatMessage message)
    {
        if (message.chatBubbleHeight <= 0)
            message.chatBubbleHeight = MeasureHeight(app, message.data.data);
        return message.chatBubbleHeight;
    }

    private static float MeasureHeight(App app, string text)
    {
        var style = new TextStyle { FontSize = TextFontSize, Weight = FontWeight.Bold, LineSpacing = LineSpacing };
        var textHeight = app.Fonts.Measure(EmojisSO.ReplaceEmoticonsBySprites(text), style, TextWidth).Y;
        return textHeight > MaxShortTextHeight ? textHeight + LongTextMargins : ShortMessageHeight;
    }

    protected override void OnCreated()
    {
        var bubble = isOwn
            ? Rect.AddPicture(Picture.card_mint).Fill(new Edges(100, 4, 204, 18))
            : Rect.AddPicture(Picture.card_white).Fill(new Edges(204, 4, 100, 18));
        _portrait = Rect.AddPortrait(142).Centred(isOwn ? 1130 : 112, 96);
        _portrait.avatarImage.MakeButton(() => openProfile(_message));
        _nameLabel = bubble.AddLabel("", Theme.StyleText).AutoFit(30, 42).At(46, 18, 560, 64);
        _nameLabel.Align = Align.Left;
        _nameLabel.Weight = FontWeight.Black;
        _nameLabel.Color = isOwn ? Color.FromHex("#1C6B4F") : Color.FromHex("#7A3F8C");
        _nameLabel.WordWrap = false;
        _timeLabel = bubble.AddLabel("", Theme.StyleFootnote).At(620, 18, 272, 64);
        _timeLabel.Align = Align.Right;
        _textLabel = bubble.AddLabel("", Theme.StyleText).Fill(new Edges(46, 84, 46, 30));
        _textLabel.FontSize = TextFontSize;
        _textLabel.LineSpacing = LineSpacing;
        _textLabel.Align = Align.Left;
        _emojiImage = bubble.AddPicture(Picture.smile).Centred(469, 196, 200, 200);
    }

    public void SetData(ChatMessage message)
    {
        _message = message;
        _nameLabel.Text = Profiles.GetDisplayName(message.self, message.username);
        _portrait.SetAvatar(message.self, message.avatar, message.crown_level);
        ShowContent(message.data.data);
        ShowTime();
    }

    /// <summary>Shows a text. If it consists of a single emoji, shows a large picture instead.</summary>
    private void ShowContent(string text)
    {
        var emoji = EmojisSO.GetEmoji(text);
        var isText = emoji == E_Emoji.none;
        _emojiImage.Show(isText ? null : Picture.Find($"{emoji}"));
        _textLabel.Text = isText ? EmojisSO.ReplaceEmoticonsBySprites(text) : "";
    }

    private void ShowTime()
    {
        var secondsAgo = LocalTime.TryParse(_message.date_time, out var date) ? -LocalTime.GetSecondsUntil(date) : 0;
        _timeLabel.Text = secondsAgo < 60
            ? Text("now_capital")
            : Text("value_time_ago", ("time_value", Notation.SingleShortDate(secondsAgo)));
    }

    protected override void OnEnabled() => Listen(GameManager.TimerTicked, ShowTime);
}
