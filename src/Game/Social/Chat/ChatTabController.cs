namespace Morvane.Game;

/// <summary>The club's chat, with the newest message at the bottom. Below the messages is a bar with buttons.</summary>
/// <param name="page">Page of the club. The text input and the emoji panel cover all of it.</param>
public sealed class ChatTabController(UIRect page) : Behaviour
{
    private const float ButtonBarHeight = 212;

    /// <summary>Seconds until a tutorial opens after the chat has been updated.</summary>
    private const float TutorialDelay = 0.5f;

    /// <summary>Maximum length of a message, in UTF-16 code units.</summary>
    private const int MaxMessageLength = 200;

    private UIRect _content = null!, _listFrame = null!, _overlay = null!, _emptyHint = null!;
    private ChatMessageList _messages = null!;
    private JoinRequestDisplayer _joinRequestPanel = null!;
    private RequestHelpButton _requestHelpButton = null!;
    private EmojiPanelController _emojiPanel = null!;
    private TouchKeyboardController _keyboard = null!;

    /// <summary>Loading animation.</summary>
    private LoaderController _loader = null!;

    /// <summary>False while a tutorial would cover a window, the message that the player is writing, or the emoji.</summary>
    private bool CanShowTutorial =>
        ScreensManager.IsOnTop(Object.GetBehaviourInParents<ScreenBase>()) && !_keyboard.IsOpen && !_emojiPanel.IsOpen;

    protected override void OnCreated()
    {
        Rect.AddBox(Color.White).Fill(new Edges(0, 6, 0, 0)).Gradient = new Gradient(Color.FromHex("#F4EAF3"), Color.FromHex("#DCCFF0"));
        _content = Rect.AddRect("Chat").Fill();
        _listFrame = _content.AddRect("Lines").Fill(new Edges(0, 6, 0, ButtonBarHeight));
        _messages = new ChatMessageList(_listFrame, OpenPlayerProfile, onRewardCollected: UpdateRequestHelpButton, onRequestRemoved: UpdateEmptyHint);
        AddEmptyHint();
        AddJoinRequestPanel();
        AddButtonBar();
        AddOverlay();
        _loader = Rect.AddLoader();
        Rect.AddWindowLayout(_messages.OnResized);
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
        _messages.StopCollapsing();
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
        var isReadingOlderMessages = !wasHidden && !_messages.IsScrolledToEnd;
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

    /// <summary>Replaces the messages in the list with those of the stored chat.</summary>
    /// <param name="scrollPosition">New scroll position, from 0 (start) to 1 (end). If null, the messages that the player is reading stay in view.</param>
    private void UpdateChat(double? scrollPosition)
    {
        _messages.Show(scrollPosition);
        UpdateEmptyHint();
        UpdateRequestHelpButton();
        Run(C_ShowTutorialIfDue());
    }

    private void UpdateEmptyHint() => _emptyHint.Active = _messages.IsEmpty;

    public void OpenPlayerProfile(ChatMessage message)
    {
        // When the player returns, the chat is open again at the same position.
        Chat.NormalizedScrollerPosition = 1 - (float)_messages.ScrollPosition;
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

    // Requests for help

    public void UpdateRequestHelpButton()
    {
        GameManager.TimerTicked.Remove(UpdateTimeLeft);
        if (_messages.HasCollectableReward)
            _requestHelpButton.UpdateStatus(RequestHelpButtonMode.Collect);
        else if (!Chat.ThereIsHelpRequestInfoAvailable)
            _requestHelpButton.UpdateStatus(RequestHelpButtonMode.Locked);
        else if (Chat.HelpRequestAvailableTimeLeft > 0)
        {
            _requestHelpButton.UpdateStatus(RequestHelpButtonMode.Waiting);
            Listen(GameManager.TimerTicked, UpdateTimeLeft);
            UpdateTimeLeft();
        }
        else
            _requestHelpButton.UpdateStatus(RequestHelpButtonMode.Ready);
    }

    private void UpdateTimeLeft()
    {
        var seconds = Chat.HelpRequestAvailableTimeLeft;
        if (seconds > 0)
            _requestHelpButton.UpdateTimeLeft(seconds);
        else
            UpdateRequestHelpButton();
    }

    private void HelpRequestButton()
    {
        if (_requestHelpButton.Mode == RequestHelpButtonMode.Collect)
            _messages.ScrollToCollectableReward();
        else
        {
            Chat.SendHelpRequest();
            UpdateChat(scrollPosition: 1);
        }
    }

    /// <summary>
    /// Shows the tutorial about requesting help. If the player has already seen it, shows the one about giving help, provided that another member's request
    /// is completely in view.
    /// </summary>
    private IEnumerator<Wait> C_ShowTutorialIfDue()
    {
        var id = TutorialSO.IsSeen(TutorialSO.AskForHelp) ? TutorialSO.GiveHelp : TutorialSO.AskForHelp;
        if (TutorialSO.IsSeen(id) || !CanShowTutorial || FindExplainedButton(id) is null)
            yield break;
        // Disable the buttons meanwhile, so that the player doesn't begin to write just before the tutorial opens.
        using var hold = ButtonLock.Hold("chat tutorial");
        yield return Wait.Seconds(TutorialDelay);
        if (CanShowTutorial && FindExplainedButton(id) is { } button)
            Tutorials.Show(id, button);
    }

    private UIRect? FindExplainedButton(int tutorialId) =>
        tutorialId == TutorialSO.AskForHelp ? _requestHelpButton.Rect : _messages.FindVisibleRequestOfOther()?.HelpButtonRect;

    /// <summary>Called when the tutorial about requesting help has closed. Continues with the tutorial about giving help.</summary>
    public void CheckMessagesForGiveHelpTutorial()
    {
        if (IsActiveAndEnabled)
            Run(C_ShowTutorialIfDue());
    }
}
