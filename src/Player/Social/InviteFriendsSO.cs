using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Goals that bring the player a reward when an invited friend reaches them. The server uses the same names, so they must not change.</summary>
public enum E_FriendReward { reached_level_12 }

public readonly record struct InvitedFriendReward(string FriendId, E_FriendReward Reward);

/// <summary>The player's friend code, and the player's unclaimed rewards for inviting friends. Both are stored on the server.</summary>
public sealed class InviteFriendsSO
{
    public const int COINS_REWARD_PER_FRIEND_REACHED_LEVEL_12 = CoinRewards.PerInvitedFriend;

    /// <summary>Address at which friends can reach the server. Empty if they can use the address in the settings.</summary>
    private string _publicServerAddress = "";

    public string PlayersFriendCode { get; private set; } = "";

    /// <summary>Link to the server's page for the player's friend code. The player sends this link to friends.</summary>
    public string InvitationLink
    {
        get
        {
            var server = _publicServerAddress.Length > 0 ? _publicServerAddress : MorvaneGame.Settings.WebServerAddress;
            return Invitation.CreateLink(server, PlayersFriendCode);
        }
    }

    /// <summary>True while a new player can still enter a friend's code.</summary>
    public bool CanBeInvited { get; private set; }

    /// <summary>Name of the friend who invited the player; empty until the server has sent it.</summary>
    public string InviterName { get; private set; } = "";

    /// <summary>Raised when the server has responded to an invitation that the player has used. The argument is the result.</summary>
    public Signal<E_InvitationResult> InvitationResultReceived { get; } = new();

    /// <summary>The unclaimed rewards.</summary>
    public List<InvitedFriendReward> InvitedFriendsRewards { get; } = [];

    /// <summary>Total number of coins for all unclaimed rewards.</summary>
    public int InvitedFriendTotalReward => COINS_REWARD_PER_FRIEND_REACHED_LEVEL_12 * InvitedFriendsRewards.Count;
    public bool HasInvitedFriendsRewardToClaim => InvitedFriendsRewards.Count > 0;

    public void UpdateInfoOnUserReload(JsonData response)
    {
        Clear();
        PlayersFriendCode = response["friend_code"].Text;
        _publicServerAddress = response["invitation_server"].Text;
        CanBeInvited = response["can_be_invited"].Bool;
        // Until the server knows that the player has claimed the rewards, the response still contains them.
        if (!InviteFriendsAPI.HasUnconfirmedClaims)
            InvitedFriendsRewards.AddRange(response["friend_rewards"].Select(ReadReward));
    }

    private static InvitedFriendReward ReadReward(JsonData data)
    {
        var reward = Enum.TryParse(data["reward"].Text, out E_FriendReward known) ? known : E_FriendReward.reached_level_12;
        return new InvitedFriendReward(data["friend_id"].Text, reward);
    }

    public void HandleInvitationResponse(JsonData response)
    {
        if (!Enum.TryParse(response["invitation"].Text, out E_InvitationResult result))
            return;
        InviterName = response["username"].Text;
        // The player can correct an unknown code. Any other result is final.
        if (result != E_InvitationResult.unknown)
            CanBeInvited = false;
        var isFromOwnComputer = response["own_computer"].Int == 1;
        InvitationResultReceived.Raise(isFromOwnComputer ? E_InvitationResult.own_computer : result);
    }

    /// <summary>Claims all rewards for inviting friends, and credits the coins.</summary>
    public void ClaimRewards()
    {
        var coins = InvitedFriendTotalReward;
        foreach (var (friend, reward) in InvitedFriendsRewards)
            APIManager.FriendsAPI.FriendRewardClaim(friend, reward);
        InvitedFriendsRewards.Clear();
        Inventory.IncreaseCoins(coins, updateUI: false, save: true);
        Inventory.RunDelayedCoinsUpdate();
    }

    public void Clear()
    {
        PlayersFriendCode = "";
        CanBeInvited = false;
        InvitedFriendsRewards.Clear();
    }
}
