namespace Morvane.Game;

// Asking for help, and learning to give it.
public sealed partial class ChatTabController
{
    private RequestHelpButton _requestHelp = null!;

    /// <summary>For the tutorial that speaks of it.</summary>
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

    /// <summary>Once the player knows how to ask, he learns how to give.</summary>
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

    /// <summary>The other tutorial has gone.</summary>
    public void CheckMessagesForGiveHelpTutorial()
    {
        if (Running)
            Run(C_LookForGiveHelpTutorial());
    }
}
