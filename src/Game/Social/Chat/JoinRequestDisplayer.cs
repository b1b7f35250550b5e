using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Shows a request to join the club, which the leader can accept or reject.</summary>
/// <param name="onRequestHandled">Called when the leader has decided, to show the next request.</param>
public sealed class JoinRequestDisplayer(Action onRequestHandled) : Behaviour
{
    public const float Height = 432;

    private ProfileAvatarSetter _portrait = null!;
    private Label _nameLabel = null!;
    private Button _acceptButton = null!, _rejectButton = null!;
    private JoinRequest _request = new();

    protected override void OnCreated()
    {
        var background = Rect.AddBox(Color.White).Fill();
        background.Gradient = new Gradient(Color.FromHex("#8F69BF"), Color.FromHex("#69478F"));
        background.Shadow = new Shadow(Theme.Ink.WithAlpha(0.3f), new(0, 6), 18);
        background.ReceivesInput = true;
        _portrait = Rect.AddPortrait(170).Centred(160, 124);
        _portrait.avatarImage.MakeButton(() => Profiles.OpenOtherPlayerProfile(_request.user_id));
        _nameLabel = Rect.AddLabel("", Theme.StyleHeading).AutoFit(40, 66).At(290, 44, 900, 84);
        _nameLabel.Align = Align.Left;
        _nameLabel.Color = Color.White;
        _nameLabel.WordWrap = false;
        var requestLabel = Rect.AddLabel(Text("wants_to_join"), Theme.StyleText).AutoFit(32, 46).At(290, 132, 900, 66);
        requestLabel.Align = Align.Left;
        requestLabel.Color = Theme.DarkPaper;
        _rejectButton = Rect.AddButton(Theme.Stone, Text("reject_upper"), () => SendDecision(Chat.RejectRequest)).At(40, 242, 560, 150).Named("RejectButton");
        _acceptButton = Rect.AddButton(Theme.Jade, Text("accept_upper"), AcceptRequest).At(642, 242, 560, 150).Named("AcceptButton");
    }

    public void DisplayRequest(JoinRequest request)
    {
        // The buttons now apply to another player. If the player is double-clicking, the second press must not reach them.
        if (request.user_id != _request.user_id)
            App.Pointer.IgnoreSecondClickOn(Object);
        _request = request;
        _nameLabel.Text = Markup.Escape(request.username);
        _portrait.SetAvatar(isSelf: false, request.avatar, request.crown_level);
        _acceptButton.SetLocked(false);
        _rejectButton.SetLocked(false);
    }

    private void AcceptRequest()
    {
        // Use the chat's member count, as the club's profile may be outdated.
        if (Chat.MemberCount >= ClubChoices.MaxMembers)
            PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.club_full_cannot_join);
        else
            SendDecision(Chat.AcceptRequest);
    }

    private void SendDecision(Action<string> sendRequest)
    {
        _acceptButton.SetLocked(true, delay: 1);
        _rejectButton.SetLocked(true, delay: 1);
        sendRequest(_request.user_id);
        onRequestHandled();
    }
}
