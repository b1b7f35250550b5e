using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World;

/// <summary>Handles invitations of new players, and the rewards for them.</summary>
internal static class Friends
{
    private const string RewardName = "reached_level_12";
    private const int MaxDaysToEnterFriendCode = 7;

    /// <summary>Level that an invited friend must win before the inviter can claim the reward. The friend has then reached level 12.</summary>
    private const int LevelToWinForReward = 11;

    /// <summary>Records who has invited the player, if they have entered that friend's code.</summary>
    public static void AcceptInvitation(RequestContext context)
    {
        var database = context.Database;
        var playerId = context.Player.id;
        if (database.Invitations.HasInviter(playerId))
            context.Add("invitation", "already");
        else if (FindPlayerByFriendCode(context.World, context["friend_code"]) is not var (inviterId, name))
            context.Add("invitation", "unknown");
        else if (inviterId == playerId || database.Accounts.HaveSameDevice(inviterId, playerId))
            // Older versions of the game ignore "own_computer", and say that the code is unknown.
            context.Add("invitation", "unknown").Add("own_computer", 1);
        else if (CanEnterFriendCode(context))
        {
            database.Invitations.Add(inviterId, playerId);
            context.Add("invitation", "accepted").Add("username", name);
        }
        // Otherwise, the player registered too long ago. The game then hides the field for the code, so no reason is sent.
    }

    /// <summary>Whether the player registered recently enough to enter the code of the friend who has invited them.</summary>
    private static bool CanEnterFriendCode(RequestContext context) => context.Now < context.Player.diary.began.AddDays(MaxDaysToEnterFriendCode);

    public static void ClaimReward(RequestContext context)
    {
        var player = context.Player;
        var friendId = context.GetInt("friend_id");
        if (context["reward"] != RewardName || !context.Database.Invitations.GetUnrewardedFriendIds(player.id, LevelToWinForReward).Contains(friendId))
            return;
        if (context.Database.Invitations.TryClaimReward(player.id, friendId))
            player.wallet.ChangeBalance(E_RewardType.coin, CoinRewards.PerInvitedFriend);
    }

    /// <summary>
    /// Called before an account is deleted. Removes the player from all invitations. If their inviter has earned a reward, it can still be claimed.
    /// </summary>
    public static void RemovePlayer(GameWorld world, int playerId) => world.Database.Invitations.RemovePlayer(playerId, LevelToWinForReward);

    public static void AddToResponse(RequestContext context)
    {
        var playerId = context.Player.id;
        var canBeInvited = CanEnterFriendCode(context) && !context.Database.Invitations.HasInviter(playerId);
        var unrewardedFriendIds = context.Database.Invitations.GetUnrewardedFriendIds(playerId, LevelToWinForReward);
        context.Add("friend_code", FriendCode.Create(playerId))
            .Add("can_be_invited", canBeInvited)
            .Add("friend_rewards", unrewardedFriendIds.ConvertAll(friendId => new Friend($"{friendId}", RewardName)));
    }

    private sealed record Friend(string friend_id, string reward);

    /// <returns>The player with this code; null if there is none.</returns>
    public static (int Id, string Name)? FindPlayerByFriendCode(GameWorld world, string code)
    {
        var playerId = FriendCode.DecodePlayerId(code);
        if (playerId <= 0)
            return null;
        var summary = world.FindPlayerSummary(playerId);
        return summary is null ? null : (playerId, PublicProfile.GetName(playerId, summary));
    }
}
