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
    private const int CodeLength = 6, CodeCount = 1 << 30, CodeMultiplier = 0x2545F491;

    public static void AcceptInvitation(RequestContext context)
    {
        if (context.Database.HasInviter(context.Player.id))
            context.Add("invitation", "already");
        else if (FindPlayerByFriendCode(context.World, context["friend_code"]) is not var (inviterId, name))
            context.Add("invitation", "unknown");
        else if (inviterId == context.Player.id || context.Database.HaveSameDevice(inviterId, context.Player.id))
            // Older versions of the game ignore "own_computer", and say that the code is unknown.
            context.Add("invitation", "unknown").Add("own_computer", 1);
        else if (CanEnterFriendCode(context))
        {
            context.Database.AddInvitedFriend(inviterId, context.Player.id);
            context.Add("invitation", "accepted").Add("username", name);
        }
    }

    /// <summary>Whether the player registered recently enough to enter the code of the friend who has invited them.</summary>
    private static bool CanEnterFriendCode(RequestContext context) => context.Now < context.Player.diary.began.AddDays(MaxDaysToEnterFriendCode);

    public static void ClaimReward(RequestContext context)
    {
        if (context["reward"] == RewardName
            && context.Database.GetUnrewardedFriendIds(context.Player.id, LevelToWinForReward).Contains(context.GetInt("friend_id"))
            && context.Database.TryClaimFriendReward(context.Player.id, context.GetInt("friend_id")))
            context.Player.wallet.ChangeBalance(E_RewardType.coin, CoinRewards.PerInvitedFriend);
    }

    /// <summary>
    /// Called before an account is deleted. Removes the player from all invitations. If their inviter has earned a reward, it can still be claimed.
    /// </summary>
    public static void RemovePlayer(GameWorld world, int playerId) => world.Database.RemovePlayerFromInvitations(playerId, LevelToWinForReward);

    public static void AddToResponse(RequestContext context) => context.Add("friend_code", GetFriendCode(context.Player.id))
        .Add("can_be_invited", CanEnterFriendCode(context) && !context.Database.HasInviter(context.Player.id))
        .Add("friend_rewards", context.Database.GetUnrewardedFriendIds(context.Player.id, LevelToWinForReward)
            .Select(friendId => new Friend($"{friendId}", RewardName)).ToList());

    private sealed record Friend(string friend_id, string reward);

    /// <summary>The player's unique friend code. Consecutive ids result in very different codes.</summary>
    public static string GetFriendCode(int playerId)
    {
        var number = (int)((long)playerId * CodeMultiplier % CodeCount);
        return string.Create(CodeLength, number, static (code, rest) =>
        {
            for (var i = 0; i < code.Length; i++, rest /= CodeCharacters.Length)
                code[i] = CodeCharacters[rest % CodeCharacters.Length];
        });
    }

    /// <returns>The player with this code; null if there is none.</returns>
    public static (int Id, string Name)? FindPlayerByFriendCode(GameWorld world, string code) =>
        DecodePlayerId(code) is > 0 and var playerId && world.FindPlayerSummary(playerId) is { } summary
            ? (playerId, PublicProfile.GetName(playerId, summary)) : null;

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

    /// <summary>Inverse of <see cref="CodeMultiplier"/> modulo <see cref="CodeCount"/>, found by Newton's method.</summary>
    private static readonly long _codeMultiplierInverse = ComputeCodeMultiplierInverse();

    private static long ComputeCodeMultiplierInverse()
    {
        long inverse = CodeMultiplier;
        for (var i = 0; i < 5; i++)
            inverse = inverse * (2 - CodeMultiplier * inverse % CodeCount + CodeCount) % CodeCount;
        return inverse;
    }
}
