using Morvane.World.Clubs;

namespace Morvane.World;

/// <summary>Deletes accounts. If players request the deletion on a web page, they have a week to cancel it.</summary>
internal static class AccountDeletion
{
    private static readonly TimeSpan _delay = TimeSpan.FromDays(7), _retryDelay = TimeSpan.FromHours(1);

    public static void Schedule(GameWorld world, int playerId) => world.Database.PlannedDeletions.Schedule(playerId, world.Now + _delay);

    /// <summary>Cancels the planned deletion of the player's account.</summary>
    public static void Cancel(RequestContext context) => context.Database.PlannedDeletions.Cancel(context.Player.id);

    /// <summary>
    /// Deletes one account whose deletion is due. Called once a second. If hundreds of accounts were deleted at once, all players would have to wait.
    /// </summary>
    /// <returns>
    /// False if no deletion is due, or if the data file can't be written. In the second case, don't try again at once, as all players have to wait
    /// during each attempt.
    /// </returns>
    public static bool TryRunNextDue(GameWorld world)
    {
        var id = 0;
        var error = world.RunTransaction(() =>
        {
            id = world.Database.PlannedDeletions.FindDuePlayerId(world.Now);
            // Plan the next attempt before this one, so that a failing deletion doesn't block those of other accounts.
            if (id > 0)
                world.Database.PlannedDeletions.Postpone(id, world.Now + _retryDelay);
        });
        if (id == 0 || error is not null)
            return false;
        world.RunTransaction(() =>
        {
            Delete(world, id);
            world.RemovePlayer(id);
        });
        return true;
    }

    /// <summary>Deletes an account from the database. The player may still be in memory, and connected.</summary>
    public static void Delete(GameWorld world, int playerId)
    {
        if (world.FindPlayer(playerId) is { } player)
            ClubMembership.RemoveAllData(world, player);
        Friends.RemovePlayer(world, playerId);
        world.Database.Accounts.Delete(playerId);
    }
}
