using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World;

/// <summary>Handles invitations of new players, and the rewards for them.</summary>
internal static class Friends
{
    private const string Reward = "reached_level_12";
    private const int DaysToSayIt = 7;

    /// <summary>Number of wins after which an invited friend has reached level 12, and the inviter gets a reward.</summary>
    private const int WinsToReward = 11;

    /// <summary>Characters of friend codes, without those that look alike.</summary>
    private const string Signs = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
    private const int CodeLength = 6, Codes = 1 << 30, Step = 0x2545F491;

    public static void Join(Call call)
    {
        if (call.Store.HasInviter(call.Player.id))
            call.Tell("invitation", "already");
        else if (Find(call.World, call["friend_code"]) is not var (inviter, name))
            call.Tell("invitation", "unknown");
        else if (inviter == call.Player.id || call.Store.ShareDevice(inviter, call.Player.id))
            // Older versions of the game ignore "own_computer", and say that the code is unknown.
            call.Tell("invitation", "unknown").Tell("own_computer", 1);
        else if (IsNew(call))
        {
            call.Store.AddFriend(inviter, call.Player.id);
            call.Tell("invitation", "accepted").Tell("username", name);
        }
    }

    /// <summary>Whether the player was registered in the last few days. Only then can they name who has invited them.</summary>
    private static bool IsNew(Call call) => call.Now < call.Player.diary.began.AddDays(DaysToSayIt);

    public static void Claim(Call call)
    {
        if (call["reward"] == Reward && call.Store.FriendsToReward(call.Player.id, WinsToReward).Contains(call.Int("friend_id"))
            && call.Store.ClaimFriend(call.Player.id, call.Int("friend_id")))
            call.Player.wallet.Give(E_RewardType.coin, CoinsFor.Friend);
    }

    /// <summary>Called before an account is deleted. The player who has invited its owner can still claim the reward.</summary>
    public static void Forget(GameWorld world, int player) => world.Store.ForgetFriend(player, WinsToReward);

    public static void Tell(Call call) => call.Tell("friend_code", CodeOf(call.Player.id))
        .Tell("can_be_invited", IsNew(call) && !call.Store.HasInviter(call.Player.id))
        .Tell("friend_rewards", call.Store.FriendsToReward(call.Player.id, WinsToReward).Select(friend => new Friend($"{friend}", Reward)).ToList());

    private sealed record Friend(string friend_id, string reward);

    /// <summary>The player's unique friend code. Consecutive ids result in very different codes.</summary>
    public static string CodeOf(int player)
    {
        var number = (int)((long)player * Step % Codes);
        return string.Create(CodeLength, number, static (code, rest) =>
        {
            for (var i = 0; i < code.Length; i++, rest /= Signs.Length)
                code[i] = Signs[rest % Signs.Length];
        });
    }

    /// <returns>The player with this code; null if there is none.</returns>
    public static (int Id, string Name)? Find(GameWorld world, string code) =>
        Read(code) is > 0 and var player && world.LookOf(player) is { } look ? (player, Face.NameOf(player, look)) : null;

    public static bool IsCode(string text) => text.Length == CodeLength && text.All(Signs.Contains);

    /// <returns>The player's id; 0 if the text is no code.</returns>
    private static int Read(string code)
    {
        if (!IsCode(code))
            return 0;
        long number = 0;
        for (var i = CodeLength - 1; i >= 0; i--)
            number = number * Signs.Length + Signs.IndexOf(code[i]);
        return (int)(number * _back % Codes);
    }

    /// <summary>Modular inverse of <see cref="Step"/>, found by Newton's method.</summary>
    private static readonly long _back = Inverse();

    private static long Inverse()
    {
        long inverse = Step;
        for (var i = 0; i < 5; i++)
            inverse = inverse * (2 - Step * inverse % Codes + Codes) % Codes;
        return inverse;
    }
}
