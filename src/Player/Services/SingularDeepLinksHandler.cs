using System.Collections.Specialized;
using System.Web;
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Whoever was invited starts the game with the friend's link, or does so while it runs: the server hears whose it was, as soon as
/// the game has loaded.
/// </summary>
public sealed class SingularDeepLinksHandler : Behaviour
{
    private sealed record Passthrough(string? friend_code = null);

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
            if (link.IndexOf('?') is >= 0 and var question && CodeIn(HttpUtility.ParseQueryString(link[question..])) is { } code
                && !string.IsNullOrWhiteSpace(code))
                SetReceivedCode(code);
    }

    /// <summary>What a short link passes through says all that there is to say; a long one says it by itself.</summary>
    private static string? CodeIn(NameValueCollection link) => link["passthrough"] is { Length: > 0 } passed
        ? Json.TryRead<Passthrough>(passed, out var told) ? told.friend_code : null
        : link["friend_code"];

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
