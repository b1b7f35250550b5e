using Morvane.Rules;

namespace Morvane.World;

/// <summary>Links players to their Apple or Google accounts. On another device, they can use these to recover their progress.</summary>
internal static class Identities
{
    /// <summary>Links the player to the Apple or Google account in the request, and rewards them the first time.</summary>
    public static void LinkIdentity(RequestContext context)
    {
        if (!HasValidToken(context))
            return;
        var ownerId = context.Database.Accounts.FindIdByIdentity(context["provider"], context["id"]);
        if (ownerId != 0 && ownerId != context.Player.id)
        {
            context.Add("status", "duplicate");
            return;
        }
        context.Database.Accounts.AddIdentity(context["provider"], context["id"], context.Player.id);
        context.Add("status", "connected");
        if (!context.Player.isConnectRewarded)
            RewardFirstSignIn(context);
    }

    private static void RewardFirstSignIn(RequestContext context)
    {
        context.Player.isConnectRewarded = true;
        context.Player.wallet.ChangeBalance(E_RewardType.coin, CoinRewards.FirstSignIn);
        Objectives.AddProgress(context, E_ObjectiveType.secure_your_account);
    }

    /// <summary>
    /// Finds the player who is linked to the Apple or Google account in the request, and moves them to this device. The game on the previous device is
    /// logged out when it reconnects.
    /// </summary>
    public static void RecoverAccount(RequestContext context)
    {
        if (!HasValidToken(context))
            return;
        var ownerId = context.Database.Accounts.FindIdByIdentity(context["provider"], context["id"]);
        if (ownerId == 0)
            return;
        context.Add("user_id", $"{ownerId}").Add("access_token", Accounts.ReplaceToken(context, ownerId));
        Accounts.AddAccountDataToResponse(context, ownerId);
    }

    public static void UnlinkIdentity(RequestContext context) => context.Database.Accounts.RemoveIdentity(context["provider"], context.Player.id);

    /// <summary>Verifies that the identity provider has issued the token for the user in the request.</summary>
    private static bool HasValidToken(RequestContext context) =>
        context.World.CreateIdentityTokens().IsValid(context["provider"], context["id"], context["token"], context.Now);

    public static void AddToResponse(RequestContext context) => context.Add("connect_rewarded", context.Player.isConnectRewarded ? 1 : 0);
}
