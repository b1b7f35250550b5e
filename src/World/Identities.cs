using Morvane.Rules;

namespace Morvane.World;

/// <summary>Links accounts to sign-ins with an identity provider. Players can later recover their account with the same sign-in.</summary>
internal static class Identities
{
    public static void Connect(RequestContext context)
    {
        if (!HasValidToken(context))
            return;
        var owner = context.Store.FindPlayerByIdentity(context["provider"], context["id"]);
        if (owner != 0 && owner != context.Player.id)
        {
            context.Add("status", "duplicate");
            return;
        }
        context.Store.AddIdentity(context["provider"], context["id"], context.Player.id);
        context.Add("status", "connected");
        if (context.Player.isConnectRewarded)
            return;
        context.Player.isConnectRewarded = true;
        context.Player.wallet.ChangeBalance(E_RewardType.coin, CoinRewards.FirstSignIn);
        Objectives.AddProgress(context, E_ObjectiveType.secure_your_account);
    }

    /// <summary>Moves the linked account to this device. The game on the previous device is logged out when it reconnects.</summary>
    public static void Recover(RequestContext context)
    {
        if (!HasValidToken(context) || context.Store.FindPlayerByIdentity(context["provider"], context["id"]) is not (not 0 and var owner))
            return;
        context.Add("user_id", $"{owner}").Add("access_token", Accounts.ReplaceToken(context, owner));
        Accounts.AddAccountData(context, owner);
    }

    public static void Disconnect(RequestContext context) => context.Store.RemoveIdentity(context["provider"], context.Player.id);

    /// <summary>Verifies that the identity provider has issued the token for the user in the request.</summary>
    private static bool HasValidToken(RequestContext context) =>
        context.World.IdentityTokens.IsValid(context["provider"], context["id"], context["token"], context.Now);

    public static void AddToResponse(RequestContext context) => context.Add("connect_rewarded", context.Player.isConnectRewarded ? 1 : 0);
}
