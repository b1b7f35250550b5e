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

    /// <summary>Characters of friend codes, without those that look alike.</summary>
    private const string CodeCharacters = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
    private const int CodeLength = 6;

    /// <summary>Number of different codes: 32 characters to the power of six.</summary>
    private const int CodeCount = 1 << 30;

    /// <summary>An odd number. Multiplied by it, modulo <see cref="CodeCount"/>, each id results in another code.</summary>
    private const int CodeMultiplier = 0x2545F491;

    /// <summary>Inverse of <see cref="CodeMultiplier"/> modulo <see cref="CodeCount"/>.</summary>
    private static readonly long _codeMultiplierInverse = ComputeCodeMultiplierInverse();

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
        context.Add("friend_code", GetFriendCode(playerId))
            .Add("can_be_invited", canBeInvited)
            .Add("friend_rewards", unrewardedFriendIds.ConvertAll(friendId => new Friend($"{friendId}", RewardName)));
    }

    private sealed record Friend(string friend_id, string reward);

    /// <summary>The player's unique friend code. Consecutive ids result in very different codes.</summary>
    public static string GetFriendCode(int playerId)
    {
        var number = (int)((long)playerId * CodeMultiplier % CodeCount);
        var code = new char[CodeLength];
        for (var i = 0; i < CodeLength; i++)
        {
            code[i] = CodeCharacters[number % CodeCharacters.Length];
            number /= CodeCharacters.Length;
        }
        return new string(code);
    }

    /// <returns>The player with this code; null if there is none.</returns>
    public static (int Id, string Name)? FindPlayerByFriendCode(GameWorld world, string code)
    {
        var playerId = DecodePlayerId(code);
        if (playerId <= 0)
            return null;
        var summary = world.FindPlayerSummary(playerId);
        return summary is null ? null : (playerId, PublicProfile.GetName(playerId, summary));
    }

    public static bool IsFriendCode(string text) => text.Length == CodeLength && text.All(CodeCharacters.Contains);

    /// <returns>The player's id; 0 if the text isn't a friend code.</returns>
    private static int DecodePlayerId(string code)
    {
        if (!IsFriendCode(code))
            return 0;
        long number = 0;
        for (var i = CodeLength - 1; i >= 0; i--)
            number = number * CodeCharacters.Length + CodeCharacters.IndexOf(code[i]);
        return (int)(number * _codeMultiplierInverse % CodeCount);
    }

    private static long ComputeCodeMultiplierInverse()
    {
        // Newton's method.
        long inverse = CodeMultiplier;
        for (var i = 0; i < 5; i++)
            inverse = inverse * (2 - CodeMultiplier * inverse % CodeCount + CodeCount) % CodeCount;
        return inverse;
    }
}
