using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Handles invitation links that start the game, or that are opened while it runs. The friend's code is sent to the server once the game has loaded.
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
        Log.Debug($"Received an invitation link {(_gameFinishedLoading ? "after" : "while")} loading the game");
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
