namespace Morvane.Game;

// Requests for help, and the tutorial about helping others.
public sealed partial class ChatTabController
{
    private RequestHelpButton _requestHelp = null!;

    /// <summary>The button to request help, to which a tutorial points.</summary>
    public UIRect RequestHelpRect => _requestHelp.Rect;

    public void UpdateRequestHelpButton()
    {
        GameManager.TimerTicked.Remove(CountDown);
        if (_shown.Exists(message => HelpRequestCellView.CanBeCollected(message) && !_leaving.ContainsKey(message)))
            _requestHelp.UpdateStatus(RequestHelpButtonMode.Collect);
        else if (!Chat.ThereIsHelpRequestInfoAvailable)
            _requestHelp.UpdateStatus(RequestHelpButtonMode.Locked);
        else if (Chat.HelpRequestAvailableTimeLeft is > 0 and var left)
        {
            Hear(GameManager.TimerTicked, CountDown);
            _requestHelp.UpdateStatus(RequestHelpButtonMode.Waiting);
            _requestHelp.UpdateTimeLeft(left);
        }
        else
            _requestHelp.UpdateStatus(RequestHelpButtonMode.Ready);
    }

    private void CountDown()
    {
        if (Chat.HelpRequestAvailableTimeLeft is > 0 and var left)
            _requestHelp.UpdateTimeLeft(left);
        else
            UpdateRequestHelpButton();
    }

    private void HelpRequestButton()
    {
        if (_requestHelp.Mode == RequestHelpButtonMode.Collect)
        {
            _list.JumpTo(_shown.FindLastIndex(HelpRequestCellView.CanBeCollected), align: 0.5f, seconds: 0.5f);
            return;
        }
        Chat.SendHelpRequest();
        UpdateChat(1);
    }

    /// <summary>
    /// Shows the tutorial about giving help if another member's request is completely in view. It follows the tutorial about requesting help.
    /// </summary>
    private IEnumerator<Wait> C_LookForGiveHelpTutorial()
    {
        yield return Wait.Seconds(0.6f);
        if (!TutorialSO.IsSeen(TutorialSO.AskForHelp) || TutorialSO.IsSeen(TutorialSO.GiveHelp))
            yield break;
        var view = _listFrame.WorldBounds;
        var request = _list.Cells.OfType<HelpRequestCellView>().FirstOrDefault(cell => !cell.Message.self
            && cell.Rect.WorldBounds is var bounds && bounds.Min.Y >= view.Min.Y && bounds.Max.Y <= view.Max.Y);
        if (request is not null)
            Tutorials.Show(TutorialSO.GiveHelp, request.HelpButtonRect);
    }

    /// <summary>Called when the tutorial about requesting help has closed.</summary>
    public void CheckMessagesForGiveHelpTutorial()
    {
        if (Running)
            Run(C_LookForGiveHelpTutorial());
    }
}
