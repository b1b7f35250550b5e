namespace Morvane.Player;

/// <summary>Tells the server who brought whom.</summary>
public sealed class InviteFriendsAPI : APIModule
{
    public InviteFriendsAPI()
    {
        Receive("user_reload", answer => InviteFriends.UpdateInfoOnUserReload(answer));
        Receive("friend_joined", answer =>
        {
            APIManager.Trace("[InviteFriendsAPI][friend_joined] Friend Joined Response Received!");
            InviteFriends.HearAnswer(answer);
        });
    }

    /// <param name="friendCode">That of the friend who invited the player.</param>
    public void FriendJoined(string friendCode) => APIManager.QueueRequestAndSend("friend_joined", new() { ["friend_code"] = friendCode });

    public void FriendRewardClaim(string friendId, E_FriendReward reward) =>
        APIManager.QueueRequestAndSend("friend_reward_claim", new() { ["friend_id"] = friendId, ["reward"] = $"{reward}" });
}
