using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>What an invited friend has reached. The names are the server's.</summary>
public enum E_FriendReward { reached_level_12 }

public readonly record struct InvitedFriendReward(string FriendId, E_FriendReward Reward);

/// <summary>The player's friend code, and the rewards that wait for friends who came by it. The server keeps them.</summary>
public sealed class InviteFriendsSO
{
    public const int COINS_REWARD_PER_FRIEND_REACHED_LEVEL_12 = CoinsFor.Friend;

    public string PlayersFriendCode { get; private set; } = "";
    public List<InvitedFriendReward> InvitedFriendsRewards { get; } = [];

    /// <summary>Where friends find the server's page for that code.</summary>
    public string Link => Invitation.LinkTo(_server.Length > 0 ? _server : MorvaneGame.Settings.WebServer, PlayersFriendCode);

    /// <summary>As others call it, if it has another name on this machine.</summary>
    private string _server = "";

    /// <summary>The player is new, and may still say who brought him.</summary>
    public bool CanBeInvited { get; private set; }

    /// <summary>Who has brought the player, as soon as the server has said so.</summary>
    public string InviterName { get; private set; } = "";

    /// <summary>The player has followed an invitation, and the server has said what it thinks of it.</summary>
    public Signal<E_InvitationAnswer> Answered { get; } = new();

    /// <summary>Coins for all that wait.</summary>
    public int InvitedFriendTotalReward => COINS_REWARD_PER_FRIEND_REACHED_LEVEL_12 * InvitedFriendsRewards.Count;
    public bool HasInvitedFriendsRewardToClaim => InvitedFriendsRewards.Count > 0;

    public void UpdateInfoOnUserReload(JsonData answer)
    {
        Clear();
        PlayersFriendCode = answer["friend_code"].Text;
        _server = answer["invitation_server"].Text;
        CanBeInvited = answer["can_be_invited"].Bool;
        foreach (var reward in answer["friend_rewards"])
            InvitedFriendsRewards.Add(new InvitedFriendReward(reward["friend_id"].Text,
                Enum.TryParse(reward["reward"].Text, out E_FriendReward reached) ? reached : E_FriendReward.reached_level_12));
    }

    public void HearAnswer(JsonData answer)
    {
        if (!Enum.TryParse(answer["invitation"].Text, out E_InvitationAnswer told))
            return;
        InviterName = answer["username"].Text;
        CanBeInvited &= told == E_InvitationAnswer.unknown;
        Answered.Raise(answer["own_computer"].Int == 1 ? E_InvitationAnswer.own_computer : told);
    }

    /// <summary>Takes the coins for all friends who wait.</summary>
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
