namespace Morvane.Game;

// Requests for help, and the tutorial about helping others.
public sealed partial class ChatTabController
{
    private RequestHelpButton _requestHelpButton = null!;

    /// <summary>The button for requesting help. A tutorial points to it.</summary>
    public UIRect RequestHelpButtonRect => _requestHelpButton.Rect;

    public void UpdateRequestHelpButton()
    {
        GameManager.TimerTicked.Remove(UpdateTimeLeft);
        if (_shownMessages.Exists(IsRewardAvailable))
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

    /// <summary>Whether the player can collect the reward for this help request, and hasn't just done so.</summary>
    private bool IsRewardAvailable(ChatMessage message) =>
        HelpRequestCellView.CanCollectReward(message) && !_collapsingMessageScales.ContainsKey(message);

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
        {
            var requestIndex = _shownMessages.FindLastIndex(HelpRequestCellView.CanCollectReward);
            _messageList.ScrollToCell(requestIndex, align: 0.5f, seconds: 0.5f);
        }
        else
        {
            Chat.SendHelpRequest();
            UpdateChat(scrollPosition: 1);
        }
    }

    /// <summary>
    /// Shows the tutorial about giving help if another member's request is completely in view. Does nothing until the player has seen the tutorial
    /// about requesting help.
    /// </summary>
    private IEnumerator<Wait> C_ShowGivingHelpTutorialIfDue()
    {
        yield return Wait.Seconds(0.6f);
        if (!TutorialSO.IsSeen(TutorialSO.AskForHelp) || TutorialSO.IsSeen(TutorialSO.GiveHelp))
            yield break;
        var request = _messageList.VisibleCells.OfType<HelpRequestCellView>().FirstOrDefault(cell => !cell.Message.self && IsCompletelyInView(cell));
        if (request is not null)
            Tutorials.Show(TutorialSO.GiveHelp, request.HelpButtonRect);
    }

    private bool IsCompletelyInView(ListCell cell)
    {
        var visibleArea = _listFrame.WorldBounds;
        var bounds = cell.Rect.WorldBounds;
        return bounds.Min.Y >= visibleArea.Min.Y && bounds.Max.Y <= visibleArea.Max.Y;
    }

    /// <summary>Called when the tutorial about requesting help has closed. Continues with the tutorial about giving help.</summary>
    public void CheckMessagesForGiveHelpTutorial()
    {
        if (IsActiveAndEnabled)
            Run(C_ShowGivingHelpTutorialIfDue());
    }
}
