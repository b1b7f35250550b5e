namespace Morvane.Game;

/// <summary>The club's chat, with the newest message at the bottom. Below the messages is a bar with buttons.</summary>
/// <param name="page">Page of the club. The text input and the emoji panel cover all of it.</param>
public sealed partial class ChatTabController(UIRect page) : Behaviour, IListSource
{
    private const float BarHeight = 212, SystemMessageHeight = 95, Margin = 30, CollapseTime = 0.5f;

    /// <summary>Maximum length of a message, in UTF-16 code units.</summary>
    private const int LongestMessage = 200;

    /// <summary>
    /// The messages in the list. A completed help request is removed from the stored chat at once, but stays in this list until it has collapsed.
    /// </summary>
    private readonly List<ChatMessage> _shown = [];
    private readonly Dictionary<ChatMessage, float> _leaving = [];
    private UIRect _content = null!, _listFrame = null!, _overlay = null!, _quiet = null!;
    private ListView _list = null!;
    private JoinRequestDisplayer _application = null!;
    private EmojiPanelController _emojis = null!;
    private TouchKeyboardController _keyboard = null!;
    private LoaderController _loader = null!;

    /// <summary>True while the newest message is in view. If the list is resized then, it scrolls to keep that message in view.</summary>
    private bool _atEnd;

    protected override void OnCreated()
    {
        Rect.AddBox(Color.White).Fill(new Edges(0, 6, 0, 0)).Gradient = new Gradient(Color.Hex("#F4EAF3"), Color.Hex("#DCCFF0"));
        _content = Rect.AddRect("Chat").Fill();
        _listFrame = _content.AddRect("Lines").Fill(new Edges(0, 6, 0, BarHeight));
        _list = _listFrame.AddList(this).Fill();
        _list.Scrolled += SeeWhere;
        _quiet = _listFrame.AddRect("Quiet").Sized(900, 340).Centred();
        _quiet.Add(new TouchArea()).OnTap(OpenKeyboard);
        _quiet.AddPicture(Picture.chat_bubble).Centred(450, 85, 170, 170)
            .With(static bubble => (bubble.KeepAspect, bubble.Color) = (true, Color.White.WithAlpha(0.8f)));
        _quiet.AddLabel(Text("objective_desc_lets_chat"), Look.Text).With(static label => (label.Size, label.Color) = (50, Look.SoftInk))
            .Balance(900).Centred(450, 260);
        _application = _content.AddRect("Application").At(0, 2208 - BarHeight - JoinRequestDisplayer.Height, 1242, JoinRequestDisplayer.Height)
            .Add(new JoinRequestDisplayer(Display));
        Hang(_application.Rect, BarHeight, JoinRequestDisplayer.Height);
        AddBar();
        _overlay = page.AddRect("ChatOverlay").Fill();
        _emojis = _overlay.AddRect("Emojis").Fill().Add(new EmojiPanelController(kind => SendChatMessage(EmojisSO.GetEmoticon(kind))));
        _keyboard = _overlay.AddRect("Keyboard").Fill().Add<TouchKeyboardController>();
        _loader = Rect.AddLoader();
        Rect.FitBy(KeepEnd);
    }

    /// <summary>Stretches an element across the page, at a distance from the lower edge.</summary>
    private static void Hang(UIRect part, float above, float height)
    {
        (part.AnchorMin, part.AnchorMax) = (default, new(1, 0));
        (part.OffsetMin, part.OffsetMax) = (new(0, above), new(0, above + height));
    }

    private void AddBar()
    {
        var bar = _content.AddBox(Color.White);
        Hang(bar.Rect, 0, BarHeight);
        (bar.Gradient, bar.Shadow, bar.TakesTouch) = (new Gradient(Look.Paper, Color.Hex("#F8E9CE")),
            new Shadow(Look.Ink.WithAlpha(0.3f), new(0, 6), 16), true);
        _requestHelp = bar.Rect.AddRect("RequestHelpButton").At(37, 32, 489, 142).Add(new RequestHelpButton(HelpRequestButton));
        bar.AddPebble(Look.Jade, Text("chat_upper"), OpenKeyboard, Picture.edit_pencil, 64).At(553, 32, 489, 142).Named("ChatButton");
        var emoji = bar.AddPicture(Look.Blue.Slab).At(1068, 32, 137, 142).Named("EmojiButton");
        emoji.OnTap(() => _emojis.OpenPanel());
        emoji.AddPicture(Picture.smile).Centred(68, 64, 100, 100);
    }

    protected override void OnEnabled() => _overlay.Active = true;

    protected override void OnDisabled()
    {
        _overlay.Active = false;
        _leaving.Clear();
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
        var hasApplication = Chat.JoinRequests.Count > 0;
        _application.Object.Active = hasApplication;
        if (hasApplication)
            _application.DisplayRequest(Chat.JoinRequests[0]);
        _listFrame.Fill(new Edges(0, 6, 0, hasApplication ? BarHeight + JoinRequestDisplayer.Height : BarHeight));
        UpdateChat(wasHidden || _atEnd ? 1 - Chat.NormalizedScrollerPosition : null);
        Chat.NormalizedScrollerPosition = 0;
    }

    private void KeepEnd()
    {
        if (_shown.Count > 0)
            Reload(_atEnd ? 1 : null);
    }

    private void UpdateChat(double? progress)
    {
        _leaving.Clear();
        _shown.Clear();
        // Notices such as "Anna has joined" need a name. Leave out the player's own notices until the player has chosen a name.
        _shown.AddRange(Chat.Chats.Where(static message => !message.self || Profiles.HasName || message.chat_type is "text" or "help"));
        _quiet.Active = _shown.Count == 0;
        Reload(progress);
        UpdateRequestHelpButton();
        Run(C_LookForGiveHelpTutorial());
    }

    /// <summary>Reloads the list. If the messages don't fill it, they are aligned to the bottom.</summary>
    private void Reload(double? progress = null)
    {
        (_list.Before, _list.After) = (MathF.Max(Margin, _listFrame.Height - Margin - _shown.Sum(HeightOf)), Margin);
        _list.Reload(progress);
        // Call this here, too: if all messages fit on the page, the list raises no scroll event.
        SeeWhere();
        Tutorials.UpdatePosition();
    }

    private void SeeWhere() => _atEnd = _list.Range - _list.Offset < 40;

    // Implementation of IListSource

    int IListSource.Count => _shown.Count;
    float IListSource.SizeOf(int index) => HeightOf(_shown[index]);

    private float HeightOf(ChatMessage message) => message.chat_type switch
    {
        "join" or "leave" or "kick" => SystemMessageHeight,
        "help" => HelpRequestCellView.Height * _leaving.GetValueOrDefault(message, 1),
        _ => ChatMessageCellView.HeightFor(App, message),
    };

    ListCell IListSource.CellOf(int index, ListView list)
    {
        var message = _shown[index];
        switch (message.chat_type)
        {
            case "join" or "leave" or "kick":
                return list.Take("", () => new SystemMessageCellView(OpenPlayerProfile)).With(cell => cell.SetData(message));
            case "help":
                var request = list.Take("", () => new HelpRequestCellView(this));
                request.SetData(message, _leaving.ContainsKey(message));
                request.Fold(_leaving.GetValueOrDefault(message, 1));
                return request;
            default:
                return list.Take(message.self ? "own" : "other", () => new ChatMessageCellView(message.self, OpenPlayerProfile))
                    .With(cell => cell.SetData(message));
        }
    }

    /// <summary>Lets a completed help request collapse, then removes it from the list.</summary>
    public void Leave(ChatMessage message, float after)
    {
        _leaving[message] = 1;
        App.Tweens.Value(1f, 0f, CollapseTime, left =>
        {
            if (!_leaving.ContainsKey(message))
                return;
            _leaving[message] = left;
            Reload();
        }).Delay(after).Ease(Ease.InOutSine).On(this).OnComplete(() =>
        {
            _leaving.Remove(message);
            _shown.Remove(message);
            Reload();
        });
    }

    public void OpenPlayerProfile(ChatMessage message)
    {
        Chat.NormalizedScrollerPosition = 1 - (float)_list.Progress;
        Club.OpenedOverviewTab = 0;
        Profiles.Open(message.self, message.user_id);
    }

    // Sending messages

    public void OpenKeyboard()
    {
        _keyboard.OpenKeyboard(characterLimit: LongestMessage);
        _keyboard.onTouchKeyboardFinishEdit += SendChatMessage;
    }

    /// <summary>Replaces emoji that the game can show by emoticons such as ":)", and removes all others.</summary>
    public static string FormatMessage(string text) =>
        World.Texts.Cleaned(InputFieldHelper.EraseEmojis(EmojisSO.ReplaceAsciiByPermitedEmojis(text)), LongestMessage);

    public void SendChatMessage(string text)
    {
        ObjectivesRegister.ChatMessageSent();
        var message = FormatMessage(text);
        if (message.Length == 0)
            return;
        Chat.SendMessage(message);
        UpdateChat(1);
    }
}
