using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Shows a request to join the club, which the leader can accept or reject.</summary>
public sealed class JoinRequestDisplayer(Action decided) : Behaviour
{
    public const float Height = 432;

    private ProfileAvatarSetter _portrait = null!;
    private Label _name = null!;
    private Button _accept = null!, _reject = null!;
    private JoinRequest _request = new();

    protected override void OnCreated()
    {
        var ground = Rect.AddBox(Color.White).Fill();
        (ground.Gradient, ground.Shadow, ground.TakesTouch) =
            (new Gradient(Color.Hex("#8F69BF"), Color.Hex("#69478F")), new Shadow(Look.Ink.WithAlpha(0.3f), new(0, 6), 18), true);
        _portrait = Rect.AddPortrait(170).Centred(160, 124);
        _portrait.avatarImage.OnTap(() => Profiles.OpenOtherPlayerProfile(_request.user_id));
        _name = Rect.AddLabel("", Look.Heading).AutoFit(40, 66).At(290, 44, 900, 84);
        (_name.Align, _name.Color, _name.Wrap) = (Align.Left, Color.White, false);
        var wish = Rect.AddLabel(Text("wants_to_join"), Look.Text).AutoFit(32, 46).At(290, 132, 900, 66);
        (wish.Align, wish.Color) = (Align.Left, Look.SecondPaper);
        _reject = Rect.AddPebble(Look.Stone, Text("reject_upper"), () => Decide(Chat.RejectRequest)).At(40, 242, 560, 150).Named("RejectButton");
        _accept = Rect.AddPebble(Look.Jade, Text("accept_upper"), AcceptRequest).At(642, 242, 560, 150).Named("AcceptButton");
    }

    public void DisplayRequest(JoinRequest request)
    {
        if (request.user_id != _request.user_id)
            App.Pointer.Renew(Object);
        _request = request;
        _name.Text = Markup.Escape(request.username);
        _portrait.SetAvatar(false, request.avatar, request.user_id, request.avatar_url, request.crown_level);
        _accept.Lock(false);
        _reject.Lock(false);
    }

    private void AcceptRequest()
    {
        // Use the member count of the chat, as the one in the club's profile may be outdated.
        if (Chat.MemberCount >= ClubChoices.MostMembers)
            PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.club_full_cannot_join);
        else
            Decide(Chat.AcceptRequest);
    }

    private void Decide(Action<string> decision)
    {
        _accept.Lock(true, patience: 1);
        _reject.Lock(true, patience: 1);
        decision(_request.user_id);
        decided();
    }
}
