namespace Morvane.Player;

/// <summary>Reports who has invited the player, and claims rewards for invited friends.</summary>
public sealed class InviteFriendsAPI : APIModule
{
    private const string FriendJoinedRequest = "friend_joined", ClaimRequest = "friend_reward_claim";

    private string _lastSentFriendCode = "";

    public InviteFriendsAPI()
    {
        RegisterReceiver("user_reload", response => InviteFriends.UpdateInfoOnUserReload(response));
        RegisterReceiver(FriendJoinedRequest, response =>
        {
            APIManager.Trace("[InviteFriendsAPI][friend_joined] Friend Joined Response Received!");
            InviteFriends.HandleInvitationResponse(response);
        });
    }

    /// <summary>True while the server hasn't confirmed all claimed rewards.</summary>
    internal static bool HasUnconfirmedClaims => APIManager.IsQueued(ClaimRequest);

    /// <param name="friendCode">Code of the friend who invited the player.</param>
    public void FriendJoined(string friendCode)
    {
        // Ignore a double click. Otherwise, the second request would be answered with an error that the player was already invited.
        if (IsUnanswered(friendCode))
            return;
        _lastSentFriendCode = friendCode;
        APIManager.QueueRequestAndSend(FriendJoinedRequest, new() { ["friend_code"] = friendCode });
    }

    /// <summary>Whether this was the last code passed to <see cref="FriendJoined"/>, and the server hasn't answered yet.</summary>
    public bool IsUnanswered(string friendCode) => friendCode == _lastSentFriendCode && APIManager.IsQueued(FriendJoinedRequest);

    public void FriendRewardClaim(string friendId, E_FriendReward reward) =>
        APIManager.QueueRequestAndSend(ClaimRequest, new() { ["friend_id"] = friendId, ["reward"] = $"{reward}" });
}
