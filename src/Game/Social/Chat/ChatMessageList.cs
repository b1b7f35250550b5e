namespace Morvane.Game;

/// <summary>
/// The list of messages in a club's chat, with the newest at the bottom. While the player reads older messages, these stay in view when others arrive.
/// A completed help request collapses before it disappears.
/// </summary>
public sealed class ChatMessageList : IListSource
{
    private const float SystemMessageHeight = 95, Margin = 30, CollapseSeconds = 0.5f;

    private readonly UIRect _frame;
    private readonly ListView _list;
    private readonly Action<ChatMessage> _openProfile;
    private readonly Action _onRewardCollected, _onRequestRemoved;

    /// <summary>
    /// The messages in the list. A completed help request is removed from the stored chat at once, but stays in this list until it has collapsed.
    /// </summary>
    private readonly List<ChatMessage> _messages = [];

    /// <summary>Completed help requests that are collapsing, with the remaining part of their height: from 1 down to 0.</summary>
    private readonly Dictionary<ChatMessage, float> _collapsingMessageScales = [];

    /// <summary>Id of the club whose messages are in the list.</summary>
    private int _clubId;

    /// <param name="frame">Area that the list fills.</param>
    /// <param name="openProfile">Called with a message when the player taps its sender.</param>
    /// <param name="onRewardCollected">Called when the player has collected the reward for their own help request.</param>
    /// <param name="onRequestRemoved">Called when a completed help request has collapsed and is no longer in the list.</param>
    public ChatMessageList(UIRect frame, Action<ChatMessage> openProfile, Action onRewardCollected, Action onRequestRemoved)
    {
        _frame = frame;
        _openProfile = openProfile;
        _onRewardCollected = onRewardCollected;
        _onRequestRemoved = onRequestRemoved;
        _list = frame.AddList(this).Fill();
        _list.Scrolled += UpdateIsScrolledToEnd;
    }

    public bool IsEmpty => _messages.Count == 0;

    /// <summary>Whether the newest message is in view.</summary>
    public bool IsScrolledToEnd { get; private set; }

    /// <summary>Scroll position, from 0 (start) to 1 (end).</summary>
    public double ScrollPosition => _list.Progress;

    /// <summary>
    /// Whether the list contains a help request whose reward the player can still collect. Requests that are already collapsing don't count.
    /// </summary>
    public bool HasCollectableReward =>
        _messages.Exists(message => HelpRequestCellView.CanCollectReward(message) && !_collapsingMessageScales.ContainsKey(message));

    /// <summary>Replaces the messages in the list with those of the stored chat.</summary>
    /// <param name="scrollPosition">New scroll position, from 0 (start) to 1 (end). If null, the messages that the player is reading stay in view.</param>
    public void Show(double? scrollPosition)
    {
        List<ChatMessage> messages = [.. Chat.Chats.Where(CanBeShown)];
        var keepsMessagesInView = scrollPosition is null;
        var isSameClub = _clubId == Club.PlayersClubData.clubId;
        if (keepsMessagesInView && isSameClub)
            messages.InsertRange(0, GetShownMessagesOlderThan(messages));
        _clubId = Club.PlayersClubData.clubId;

        // Read the positions before the messages are replaced, because that changes the heights. If the list gets shorter, it may also scroll by itself.
        var firstVisible = FindFirstVisibleMessage(messages);
        var previousStart = GetOffset(firstVisible);
        var previousOffset = _list.Offset;

        _collapsingMessageScales.Clear();
        _messages.Clear();
        _messages.AddRange(messages);
        Reload(scrollPosition);

        var movement = GetOffset(firstVisible) - previousStart;
        if (keepsMessagesInView && movement != 0)
            _list.Offset = previousOffset + movement;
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
        [.. _messages.TakeWhile(message => IndexOf(messages, message) < 0)
            .Where(static message => message is { chat_type: not "help", chat_id: not ClubChatSO.UnconfirmedId })];

    /// <summary>Returns the first of the visible messages that is also in the given list. Null if there is none.</summary>
    private ChatMessage? FindFirstVisibleMessage(List<ChatMessage> messages) =>
        _list.VisibleCells.Select(cell => _messages[cell.CellIndex]).FirstOrDefault(message => IndexOf(messages, message) >= 0);

    /// <summary>Distance from the start of the list to a message. 0 if there is no such message.</summary>
    private float GetOffset(ChatMessage? message)
    {
        var index = IndexOf(_messages, message);
        return index < 0 ? 0 : _list.SpaceBefore + _messages.Take(index).Sum(GetHeight);
    }

    /// <summary>Finds a message by its id, because the messages are new objects each time that the chat is loaded.</summary>
    private static int IndexOf(List<ChatMessage> messages, ChatMessage? message) => messages.FindIndex(other => other.chat_id == message?.chat_id);

    /// <summary>Adapts the list to the new size of its area. If the newest message was in view, it stays in view.</summary>
    public void OnResized()
    {
        if (!IsEmpty)
            Reload(IsScrolledToEnd ? 1 : null);
    }

    /// <summary>Reloads the list. If the messages don't fill it, they are aligned to the bottom.</summary>
    private void Reload(double? scrollPosition = null)
    {
        _list.SpaceBefore = MathF.Max(Margin, _frame.Height - Margin - _messages.Sum(GetHeight));
        _list.SpaceAfter = Margin;
        _list.Reload(scrollPosition);
        // Call this directly, because the list raises no scroll event if all messages fit on the page.
        UpdateIsScrolledToEnd();
        Tutorials.UpdatePosition();
    }

    private void UpdateIsScrolledToEnd() => IsScrolledToEnd = _list.MaxOffset - _list.Offset < 40;

    /// <summary>Scrolls to the player's completed help request, so that they can collect the reward.</summary>
    public void ScrollToCollectableReward() =>
        _list.ScrollToCell(_messages.FindLastIndex(HelpRequestCellView.CanCollectReward), align: 0.5f, seconds: 0.5f);

    /// <summary>Returns the first help request of another member that is completely in view. Null if there is none.</summary>
    public HelpRequestCellView? FindVisibleRequestOfOther() =>
        _list.VisibleCells.OfType<HelpRequestCellView>().FirstOrDefault(cell => !cell.Message.self && IsCompletelyInView(cell));

    private bool IsCompletelyInView(ListCell cell)
    {
        var visibleArea = _frame.WorldBounds;
        var bounds = cell.Rect.WorldBounds;
        return bounds.Min.Y >= visibleArea.Min.Y && bounds.Max.Y <= visibleArea.Max.Y;
    }

    /// <summary>Collapses a completed help request, then removes it from the list.</summary>
    public void Collapse(ChatMessage request, float delaySeconds)
    {
        _collapsingMessageScales[request] = 1;
        _frame.App.Tweens.AnimateValue(1, 0, CollapseSeconds, SetScale).SetDelay(delaySeconds).SetEase(Ease.InOutSine).SetTarget(_frame).OnComplete(Remove);

        void SetScale(float scale)
        {
            // If the chat was updated in the meantime, the list no longer contains the completed request.
            if (!_collapsingMessageScales.TryGetValue(request, out var currentScale))
                return;
            // Don't reload the list before the collapse begins, otherwise the button would disappear without its animation.
            if (scale == currentScale)
                return;
            _collapsingMessageScales[request] = scale;
            Reload();
        }

        void Remove()
        {
            _collapsingMessageScales.Remove(request);
            _messages.Remove(request);
            Reload();
            _onRequestRemoved();
        }
    }

    /// <summary>Stops the animations of collapsing requests. The next call of <see cref="Show"/> removes these requests.</summary>
    public void StopCollapsing()
    {
        _collapsingMessageScales.Clear();
        _frame.App.Tweens.Kill(_frame);
    }

    // Implementation of IListSource

    int IListSource.CellCount => _messages.Count;
    float IListSource.GetCellSize(int index) => GetHeight(_messages[index]);

    private float GetHeight(ChatMessage message) => message.chat_type switch
    {
        "join" or "leave" or "kick" => SystemMessageHeight,
        "help" => HelpRequestCellView.Height * _collapsingMessageScales.GetValueOrDefault(message, 1),
        _ => ChatMessageCellView.GetHeight(_frame.App, message),
    };

    ListCell IListSource.GetCell(int index, ListView list)
    {
        var message = _messages[index];
        switch (message.chat_type)
        {
            case "join" or "leave" or "kick":
                var notice = list.GetCell("", () => new SystemMessageCellView(_openProfile));
                notice.SetData(message);
                return notice;
            case "help":
                var request = list.GetCell("", () => new HelpRequestCellView(this, _openProfile, _onRewardCollected));
                request.SetData(message, isDone: _collapsingMessageScales.ContainsKey(message));
                request.SetAlpha(_collapsingMessageScales.GetValueOrDefault(message, 1));
                return request;
            default:
                // The player's own messages look different, so their cells can't be reused for others.
                var text = list.GetCell(message.self ? "own" : "other", () => new ChatMessageCellView(message.self, _openProfile));
                text.SetData(message);
                return text;
        }
    }
}
