using Morvane.Rules;

namespace Morvane.World;

/// <summary>Links accounts to sign-ins with an identity provider, and recovers them by the same sign-in.</summary>
internal static class Identities
{
    public static void Connect(Call call)
    {
        if (!IsHis(call))
            return;
        var owner = call.Store.OwnerOf(call["provider"], call["id"]);
        if (owner != 0 && owner != call.Player.id)
        {
            call.Tell("status", "duplicate");
            return;
        }
        call.Store.AddIdentity(call["provider"], call["id"], call.Player.id);
        call.Tell("status", "connected");
        if (call.Player.isConnectRewarded)
            return;
        call.Player.isConnectRewarded = true;
        call.Player.wallet.Give(E_RewardType.coin, CoinsFor.FirstSignIn);
        Objectives.Count(call, E_ObjectiveType.secure_your_account);
    }

    /// <summary>Moves the linked account to this device. The game on the previous device is logged out when it reconnects.</summary>
    public static void Recover(Call call)
    {
        if (!IsHis(call) || call.Store.OwnerOf(call["provider"], call["id"]) is not (not 0 and var owner))
            return;
        call.Tell("user_id", $"{owner}").Tell("access_token", Accounts.NewKey(call, owner));
        Accounts.TellBelongings(call, owner);
    }

    public static void Disconnect(Call call) => call.Store.RemoveIdentity(call["provider"], call.Player.id);

    /// <summary>Verifies that the identity provider has issued the token for the user in the request.</summary>
    private static bool IsHis(Call call) => call.World.IdentityTokens.IsGood(call["provider"], call["id"], call["token"], call.Now);

    public static void Tell(Call call) => call.Tell("connect_rewarded", call.Player.isConnectRewarded ? 1 : 0);
}
