namespace Morvane.Game;

/// <summary>The club's chat, with the newest message at the bottom. Below the messages is a bar with buttons.</summary>
/// <param name="page">Page of the club. The text input and the emoji panel cover all of it.</param>
public sealed partial class ChatTabController(UIRect page) : Behaviour, IListSource
{
    private const float ButtonBarHeight = 212, SystemMessageHeight = 95, ListMargin = 30, CollapseSeconds = 0.5f;

    /// <summary>Maximum length of a message, in UTF-16 code units.</summary>
    private const int MaxMessageLength = 200;

    /// <summary>
    /// The messages in the list. A completed help request is removed from the stored chat at once, but stays in this list until it has collapsed.
    /// </summary>
    private readonly List<ChatMessage> _shownMessages = [];

    /// <summary>Completed help requests that are collapsing, with the remaining part of their height: from 1 down to 0.</summary>
    private readonly Dictionary<ChatMessage, float> _collapsingMessageScales = [];

    private UIRect _content = null!, _listFrame = null!, _overlay = null!, _emptyHint = null!;
    private ListView _messageList = null!;
    private JoinRequestDisplayer _joinRequestPanel = null!;
    private EmojiPanelController _emojiPanel = null!;
    private TouchKeyboardController _keyboard = null!;

    /// <summary>Loading animation.</summary>
    private LoaderController _loader = null!;

    /// <summary>Id of the club whose messages are in the list.</summary>
    private int _clubId;

    /// <summary>Whether the newest message is in view. If so, the list scrolls to the end when it is resized, or when a new message arrives.</summary>
    private bool _isScrolledToEnd;

    protected override void OnCreated()
    {
        Rect.AddBox(Color.White).Fill(new Edges(0, 6, 0, 0)).Gradient = new Gradient(Color.FromHex("#F4EAF3"), Color.FromHex("#DCCFF0"));
        _content = Rect.AddRect("Chat").Fill();
        AddMessageList();
        AddEmptyHint();
        AddJoinRequestPanel();
        AddButtonBar();
        AddOverlay();
        _loader = Rect.AddLoader();
        Rect.AddWindowLayout(KeepScrolledToEnd);
    }

    private void AddMessageList()
    {
        _listFrame = _content.AddRect("Lines").Fill(new Edges(0, 6, 0, ButtonBarHeight));
        _messageList = _listFrame.AddList(this).Fill();
        _messageList.Scrolled += UpdateIsScrolledToEnd;
    }

    /// <summary>Adds a text that appears while the chat has no messages. A tap on it opens the keyboard.</summary>
    private void AddEmptyHint()
    {
        _emptyHint = _listFrame.AddRect("Quiet").Sized(900, 340).Centred();
        _emptyHint.Add(new TouchArea()).MakeButton(OpenKeyboard);
        var bubble = _emptyHint.AddPicture(Picture.chat_bubble).Centred(450, 85, 170, 170);
        bubble.KeepsAspectRatio = true;
        bubble.Color = Color.White.WithAlpha(0.8f);
        var hint = _emptyHint.AddLabel(Text("objective_desc_lets_chat"), Theme.StyleText);
        hint.FontSize = 50;
        hint.Color = Theme.SoftInk;
        hint.WrapEvenly(900).Centred(450, 260);
    }

    private void AddJoinRequestPanel()
    {
        var panel = _content.AddRect("Application");
        PlaceAboveBottom(panel, ButtonBarHeight, JoinRequestDisplayer.Height);
        _joinRequestPanel = panel.Add(new JoinRequestDisplayer(onRequestHandled: Display));
    }

    private void AddButtonBar()
    {
        var bar = _content.AddBox(Color.White);
        PlaceAboveBottom(bar.Rect, 0, ButtonBarHeight);
        bar.Gradient = new Gradient(Theme.Paper, Color.FromHex("#F8E9CE"));
        bar.Shadow = new Shadow(Theme.Ink.WithAlpha(0.3f), new(0, 6), 16);
        bar.ReceivesInput = true;
        _requestHelpButton = bar.Rect.AddRect("RequestHelpButton").At(37, 32, 489, 142).Add(new RequestHelpButton(HelpRequestButton));
        bar.AddButton(Theme.Jade, Text("chat_upper"), OpenKeyboard, Picture.edit_pencil, 64).At(553, 32, 489, 142).Named("ChatButton");
        var emojiButton = bar.AddPicture(Theme.Blue.RowButtonPicture).At(1068, 32, 137, 142).Named("EmojiButton");
        emojiButton.MakeButton(() => _emojiPanel.OpenPanel());
        emojiButton.AddPicture(Picture.smile).Centred(68, 64, 100, 100);
    }

    /// <summary>Stretches an element across the width of the page, at the given distance from the bottom.</summary>
    private static void PlaceAboveBottom(UIRect element, float distance, float height)
    {
        element.AnchorMin = default;
        element.AnchorMax = new(1, 0);
        element.OffsetMin = new(0, distance);
        element.OffsetMax = new(0, distance + height);
    }

    private void AddOverlay()
    {
        _overlay = page.AddRect("ChatOverlay").Fill();
        _emojiPanel = _overlay.AddRect("Emojis").Fill().Add(new EmojiPanelController(emoji => SendChatMessage(EmojisSO.GetEmoticon(emoji))));
        _keyboard = _overlay.AddRect("Keyboard").Fill().Add<TouchKeyboardController>();
    }

    protected override void OnEnabled() => _overlay.Active = true;

    protected override void OnDisabled()
    {
        _overlay.Active = false;
        _collapsingMessageScales.Clear();
        App.Tweens.Kill(this);
    }

    /// <summary>Shows a loading indicator until the chat has been loaded.</summary>
    public void Initialize()
    {
        _content.Active = false;
        _loader.StartLoader(0.5f);
    }

    /// <summary>Shows the stored chat. While the player reads older messages, new ones don't scroll the list.</summary>
    public void Display()
    {
        var wasHidden = !_content.Active;
        _content.Active = true;
        _loader.StopLoader();
        ShowFirstJoinRequest();
        var isReadingOlderMessages = !wasHidden && !_isScrolledToEnd;
        UpdateChat(isReadingOlderMessages ? null : 1 - Chat.NormalizedScrollerPosition);
        Chat.NormalizedScrollerPosition = 0;
    }

    /// <summary>Shows the first request to join the club below the messages. Without a request, the messages use that space.</summary>
    private void ShowFirstJoinRequest()
    {
        var hasJoinRequest = Chat.JoinRequests.Count > 0;
        _joinRequestPanel.Object.Active = hasJoinRequest;
        if (hasJoinRequest)
            _joinRequestPanel.DisplayRequest(Chat.JoinRequests[0]);
        var spaceBelowMessages = hasJoinRequest ? ButtonBarHeight + JoinRequestDisplayer.Height : ButtonBarHeight;
        _listFrame.Fill(new Edges(0, 6, 0, spaceBelowMessages));
    }

    private void KeepScrolledToEnd()
    {
        if (_shownMessages.Count > 0)
            Reload(_isScrolledToEnd ? 1 : null);
    }

    /// <summary>Replaces the messages in the list with those of the stored chat.</summary>
    /// <param name="scrollPosition">New scroll position, from 0 (start) to 1 (end). If null, the messages that the player is reading stay in view.</param>
    private void UpdateChat(double? scrollPosition)
    {
        List<ChatMessage> messages = [.. Chat.Chats.Where(CanBeShown)];
        var keepsMessagesInView = scrollPosition is null;
        var isSameClub = _clubId == Club.PlayersClubData.clubId;
        if (keepsMessagesInView && isSameClub)
            messages.InsertRange(0, GetShownMessagesOlderThan(messages));
        _clubId = Club.PlayersClubData.clubId;

        // Read the positions before the heights change. If the list gets shorter, it may scroll by itself.
        var firstVisible = FindFirstVisibleMessage(messages);
        var previousStart = GetMessageOffset(firstVisible);
        var previousOffset = _messageList.Offset;

        _collapsingMessageScales.Clear();
        _shownMessages.Clear();
        _shownMessages.AddRange(messages);
        _emptyHint.Active = _shownMessages.Count == 0;
        Reload(scrollPosition);

        var movement = GetMessageOffset(firstVisible) - previousStart;
        if (keepsMessagesInView && movement != 0)
            _messageList.Offset = previousOffset + movement;
        UpdateRequestHelpButton();
        Run(C_ShowGivingHelpTutorialIfDue());
    }

    /// <summary>
    /// Whether a message can be shown. Notices such as "Anna has joined" need a name, so the player's own notices are left out until the player has
    /// chosen a name.
    /// </summary>
    private static bool CanBeShown(ChatMessage message)
    {
        var isNotice = message.chat_type is not ("text" or "help");
        return !isNotice || !message.self || Profiles.HasPlayerChosenName;
    }

    /// <summary>
    /// Returns the messages in the list that are older than the given ones. After a reconnect, the server only sends the latest messages, but the player
    /// may be reading older ones. Help requests are left out, as they may be completed by now.
    /// </summary>
    private IEnumerable<ChatMessage> GetShownMessagesOlderThan(List<ChatMessage> messages) =>
        [.. _shownMessages.TakeWhile(message => IndexOf(messages, message) < 0)
            .Where(static message => message is { chat_type: not "help", chat_id: not ClubChatSO.UnconfirmedId })];

    /// <summary>Returns the first of the visible messages that is also in the given list. Null if there is none.</summary>
    private ChatMessage? FindFirstVisibleMessage(List<ChatMessage> messages) =>
        _messageList.VisibleCells.Select(cell => _shownMessages[cell.CellIndex]).FirstOrDefault(message => IndexOf(messages, message) >= 0);

    /// <summary>Distance from the start of the list to a message. 0 if there is no such message.</summary>
    private float GetMessageOffset(ChatMessage? message)
    {
        var index = IndexOf(_shownMessages, message);
        return index < 0 ? 0 : _messageList.SpaceBefore + _shownMessages.Take(index).Sum(GetHeight);
    }

    /// <summary>Finds a message by its id, because the messages are new objects each time that the chat is loaded.</summary>
    private static int IndexOf(List<ChatMessage> messages, ChatMessage? message) => messages.FindIndex(other => other.chat_id == message?.chat_id);

    /// <summary>Reloads the list. If the messages don't fill it, they are aligned to the bottom.</summary>
    private void Reload(double? scrollPosition = null)
    {
        _messageList.SpaceBefore = MathF.Max(ListMargin, _listFrame.Height - ListMargin - _shownMessages.Sum(GetHeight));
        _messageList.SpaceAfter = ListMargin;
        _messageList.Reload(scrollPosition);
        // Call this directly, because the list raises no scroll event if all messages fit on the page.
        UpdateIsScrolledToEnd();
        Tutorials.UpdatePosition();
    }

    private void UpdateIsScrolledToEnd() => _isScrolledToEnd = _messageList.MaxOffset - _messageList.Offset < 40;

    // Implementation of IListSource

    int IListSource.CellCount => _shownMessages.Count;
    float IListSource.GetCellSize(int index) => GetHeight(_shownMessages[index]);

    private float GetHeight(ChatMessage message) => message.chat_type switch
    {
        "join" or "leave" or "kick" => SystemMessageHeight,
        "help" => HelpRequestCellView.Height * _collapsingMessageScales.GetValueOrDefault(message, 1),
        _ => ChatMessageCellView.GetHeight(App, message),
    };

    ListCell IListSource.GetCell(int index, ListView list)
    {
        var message = _shownMessages[index];
        switch (message.chat_type)
        {
            case "join" or "leave" or "kick":
                var notice = list.GetCell("", () => new SystemMessageCellView(OpenPlayerProfile));
                notice.SetData(message);
                return notice;
            case "help":
                var request = list.GetCell("", () => new HelpRequestCellView(this));
                request.SetData(message, isDone: _collapsingMessageScales.ContainsKey(message));
                request.SetAlpha(_collapsingMessageScales.GetValueOrDefault(message, 1));
                return request;
            default:
                // The player's own messages look different, so their cells can't be reused for others.
                var text = list.GetCell(message.self ? "own" : "other", () => new ChatMessageCellView(message.self, OpenPlayerProfile));
                text.SetData(message);
                return text;
        }
    }

    /// <summary>Collapses a completed help request, then removes it from the list.</summary>
    public void CollapseMessage(ChatMessage message, float delaySeconds)
    {
        _collapsingMessageScales[message] = 1;
        App.Tweens.AnimateValue(1, 0, CollapseSeconds, SetScale).SetDelay(delaySeconds).SetEase(Ease.InOutSine).SetTarget(this).OnComplete(Remove);

        void SetScale(float scale)
        {
            // If the chat was updated in the meantime, the list no longer contains the completed request.
            if (!_collapsingMessageScales.ContainsKey(message))
                return;
            _collapsingMessageScales[message] = scale;
            Reload();
        }

        void Remove()
        {
            _collapsingMessageScales.Remove(message);
            _shownMessages.Remove(message);
            Reload();
        }
    }

    public void OpenPlayerProfile(ChatMessage message)
    {
        // When the player returns, the chat is open again at the same position.
        Chat.NormalizedScrollerPosition = 1 - (float)_messageList.Progress;
        Club.InitialOverviewTabIndex = ClubOverviewScreenController.ChatTab;
        Profiles.OpenProfile(message.self, message.user_id);
    }

    // Sending messages

    public void OpenKeyboard()
    {
        _keyboard.OpenKeyboard(characterLimit: MaxMessageLength);
        _keyboard.onTouchKeyboardFinishEdit += SendChatMessage;
    }

    /// <summary>
    /// Prepares a typed text for sending. Emoji that the game has a picture for become emoticons such as ":)". All other emoji are removed, and a
    /// long text is truncated.
    /// </summary>
    public static string FormatMessage(string text)
    {
        var textWithEmoticons = EmojisSO.ReplaceAsciiByPermitedEmojis(text);
        return World.TextCleaner.Clean(InputFieldHelper.EraseEmojis(textWithEmoticons), MaxMessageLength);
    }

    public void SendChatMessage(string text)
    {
        ObjectivesRegistry.ChatMessageSent();
        var message = FormatMessage(text);
        if (message.Length == 0)
            return;
        Chat.SendMessage(message);
        UpdateChat(scrollPosition: 1);
    }
}
