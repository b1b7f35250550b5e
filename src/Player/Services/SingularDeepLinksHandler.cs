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
        Listen(GameManager.GameHasFinishedLoading, SendInviteFriendNow);
        App.SecondInstanceStarted += HandleLinks;
        HandleLinks(App.Options.Arguments);
    }

    protected override void OnDestroyed() => App.SecondInstanceStarted -= HandleLinks;

    private void HandleLinks(IReadOnlyList<string> arguments)
    {
        foreach (var link in arguments)
            if (Invitation.ParseCode(link) is { } code)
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
