namespace Morvane.Game;

/// <summary>Notice that a member has joined, left or been removed. A tap opens the member's profile.</summary>
public sealed class SystemMessageCellView(Action<ChatMessage> openProfile) : ListCell
{
    private Label _note = null!;
    private ChatMessage _message = new();

    protected override void OnCreated()
    {
        var pill = Rect.AddBox(Color.FromHex("#5C4379"), 37).Centred(621, 46, 400, 74);
        _note = pill.AddLabel("", Theme.StyleText).Fill(new Edges(38, 0));
        (_note.FontSize, _note.Color, _note.WordWrap) = (42, Color.White, false);
        pill.SizeToContent(minHeight: 74);
        pill.MakeButton(() => openProfile(_message));
    }

    public void SetData(ChatMessage message)
    {
        _message = message;
        var key = message.chat_type switch { "join" => "club_user_joined", "leave" => "club_user_left", _ => "club_user_kicked" };
        _note.Text = Text(key, ("username", $"<color=#31ffcd><b>{Profiles.GetDisplayName(message.self, message.username)}</b></color>"));
    }
}

/// <summary>A chat message. The player's own messages are at the right, all others at the left.</summary>
public sealed class ChatMessageCellView(bool isOwn, Action<ChatMessage> openProfile) : ListCell
{
    public const float TextWidth = 846, TextSize = 50, LineSpacing = 1.12f;

    private const float
        // Height of a message with a short text or an emoji.
        BaseHeight = 352,
        // Maximum height of a short text.
        BaseTextHeight = 198,
        // Total space above and below a longer text.
        TextMargins = 184;

    private Image _emoji = null!;
    private Label _name = null!, _time = null!, _text = null!;
    private ProfileAvatarSetter _portrait = null!;
    private ChatMessage _message = new();

    public static float GetHeight(App app, ChatMessage message)
    {
        if (message.chatBubbleHeight > 0)
            return message.chatBubbleHeight;
        var style = new TextStyle { FontSize = TextSize, Weight = FontWeight.Bold, LineSpacing = LineSpacing };
        var height = app.Fonts.Measure(EmojisSO.ReplaceEmoticonsBySprites(message.data.data), style, TextWidth).Y;
        return message.chatBubbleHeight = height > BaseTextHeight ? height + TextMargins : BaseHeight;
    }

    protected override void OnCreated()
    {
        var bubble = Rect.AddPicture(isOwn ? Picture.card_mint : Picture.card_white).Fill(isOwn ? new Edges(100, 4, 204, 18) : new Edges(204, 4, 100, 18));
        _portrait = Rect.AddPortrait(142).Centred(isOwn ? 1130 : 112, 96);
        _portrait.avatarImage.MakeButton(() => openProfile(_message));
        _name = bubble.AddLabel("", Theme.StyleText).AutoFit(30, 42).At(46, 18, 560, 64);
        (_name.Align, _name.Weight, _name.Color, _name.WordWrap) =
            (Align.Left, FontWeight.Black, isOwn ? Color.FromHex("#1C6B4F") : Color.FromHex("#7A3F8C"), false);
        _time = bubble.AddLabel("", Theme.StyleNote).At(620, 18, 272, 64);
        _time.Align = Align.Right;
        _text = bubble.AddLabel("", Theme.StyleText).Fill(new Edges(46, 84, 46, 30));
        (_text.FontSize, _text.LineSpacing, _text.Align) = (TextSize, LineSpacing, Align.Left);
        _emoji = bubble.AddPicture(Picture.smile).Centred(469, 196, 200, 200);
    }

    public void SetData(ChatMessage message)
    {
        _message = message;
        _name.Text = Profiles.GetDisplayName(message.self, message.username);
        _portrait.SetAvatar(message.self, message.avatar, message.user_id, message.avatar_url, message.crown_level);
        var emoji = EmojisSO.GetEmoji(message.data.data);
        _emoji.Show(emoji == E_Emoji.none ? null : Picture.Find($"{emoji}"));
        _text.Text = emoji == E_Emoji.none ? EmojisSO.ReplaceEmoticonsBySprites(message.data.data) : "";
        ShowTime();
    }

    private void ShowTime()
    {
        var seconds = LocalTime.TryParse(_message.date_time, out var date) ? -LocalTime.SecondsUntil(date) : 0;
        _time.Text = seconds < 60 ? Text("now_capital")
            : Text("value_time_ago", ("time_value", Notation.SingleShortDate(seconds)));
    }

    protected override void OnEnabled() => Listen(GameManager.TimerTicked, ShowTime);
}
