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
        if (_shownMessages.Exists(message => HelpRequestCellView.CanCollectReward(message) && !_collapsingMessageScales.ContainsKey(message)))
            _requestHelpButton.UpdateStatus(RequestHelpButtonMode.Collect);
        else if (!Chat.ThereIsHelpRequestInfoAvailable)
            _requestHelpButton.UpdateStatus(RequestHelpButtonMode.Locked);
        else if (Chat.HelpRequestAvailableTimeLeft is > 0 and var left)
        {
            Listen(GameManager.TimerTicked, UpdateTimeLeft);
            _requestHelpButton.UpdateStatus(RequestHelpButtonMode.Waiting);
            _requestHelpButton.UpdateTimeLeft(left);
        }
        else
            _requestHelpButton.UpdateStatus(RequestHelpButtonMode.Ready);
    }

    private void UpdateTimeLeft()
    {
        if (Chat.HelpRequestAvailableTimeLeft is > 0 and var left)
            _requestHelpButton.UpdateTimeLeft(left);
        else
            UpdateRequestHelpButton();
    }

    private void HelpRequestButton()
    {
        if (_requestHelpButton.Mode == RequestHelpButtonMode.Collect)
        {
            _messageList.ScrollToCell(_shownMessages.FindLastIndex(HelpRequestCellView.CanCollectReward), align: 0.5f, seconds: 0.5f);
            return;
        }
        Chat.SendHelpRequest();
        UpdateChat(1);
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
        var visibleArea = _listFrame.WorldBounds;
        var request = _messageList.VisibleCells.OfType<HelpRequestCellView>().FirstOrDefault(cell => !cell.Message.self
            && cell.Rect.WorldBounds is var bounds && bounds.Min.Y >= visibleArea.Min.Y && bounds.Max.Y <= visibleArea.Max.Y);
        if (request is not null)
            Tutorials.Show(TutorialSO.GiveHelp, request.HelpButtonRect);
    }

    /// <summary>Called when the tutorial about requesting help has closed. Continues with the tutorial about giving help.</summary>
    public void CheckMessagesForGiveHelpTutorial()
    {
        if (IsActiveAndEnabled)
            Run(C_ShowGivingHelpTutorialIfDue());
    }
}
