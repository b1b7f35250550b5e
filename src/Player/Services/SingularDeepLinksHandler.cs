using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Whoever was invited starts the game with the friend's link, or does so while it runs: the server hears whose it was, as soon as
/// the game has loaded.
/// </summary>
public sealed class SingularDeepLinksHandler : Behaviour
{
    private string _receivedFriendCode = "";
    private bool _gameFinishedLoading;

    protected override void OnCreated()
    {
        Hear(GameManager.GameHasFinishedLoading, SendInviteFriendNow);
        App.StartedAgain += TakeLinks;
        TakeLinks(App.Options.Arguments);
    }

    protected override void OnDestroyed() => App.StartedAgain -= TakeLinks;

    private void TakeLinks(IReadOnlyList<string> arguments)
    {
        foreach (var link in arguments)
            if (Invitation.CodeOf(link) is { } code)
                SetReceivedCode(code);
    }

    public void SetReceivedCode(string code)
    {
        Log.Debug($"A friend's link has come, and the game {(_gameFinishedLoading ? "has loaded" : "still loads")}");
        _receivedFriendCode = code;
        if (_gameFinishedLoading)
            SendInviteFriendNow();
    }

    private void SendInviteFriendNow()
    {
        _gameFinishedLoading = true;
        if (_receivedFriendCode.Length > 0)
            APIManager.FriendsAPI.FriendJoined(_receivedFriendCode);
        _receivedFriendCode = "";
    }
}
