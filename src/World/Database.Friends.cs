namespace Morvane.World;

// Invitations of new players.
internal sealed partial class Database
{
    /// <summary>Stores which friend has invited a player. This can't be changed later.</summary>
    public void AddInvitedFriend(int inviterId, int friendId) => Execute("insert or ignore into friend(friend, inviter) values($1, $2)", friendId, inviterId);

    public bool HasInviter(int playerId) => QueryFirst("select 1 from friend where friend = $1", _ => true, playerId);

    public bool HaveSameDevice(int playerId, int otherPlayerId) =>
        QueryFirst("select 1 from player a join player b on a.device = b.device where a.id = $1 and b.id = $2", _ => true, playerId, otherPlayerId);

    /// <summary>
    /// Ids of the invited friends for whom the player can claim a reward, because they have won the required level. Deleted accounts count, too: their
    /// rows are only kept if the friend had won that level.
    /// </summary>
    public List<int> GetUnrewardedFriendIds(int inviterId, int levelToWinForReward) => QueryAll("""
        select friend from friend where inviter = $1 and claimed = 0
            and (exists(select 1 from won where player = friend and level >= $2) or not exists(select 1 from player where id = friend))
        """, row => row.GetInt32(0), inviterId, levelToWinForReward);

    /// <returns>False if the reward was already claimed.</returns>
    public bool TryClaimFriendReward(int inviterId, int friendId)
    {
        var isNew = Execute("update friend set claimed = 1 where friend = $2 and inviter = $1 and claimed = 0", inviterId, friendId) > 0;
        Execute("delete from friend where friend = $1 and not exists(select 1 from player where id = $1)", friendId);
        return isNew;
    }

    /// <summary>
    /// Called before an account is deleted. Deletes the row that names the player's inviter, unless the inviter can still claim the reward. The friends
    /// whom the player has invited remain in the table without an inviter, so that nobody else can claim to have invited them.
    /// </summary>
    /// <param name="levelToWinForReward">Level that the player must have won for the reward.</param>
    public void RemovePlayerFromInvitations(int playerId, int levelToWinForReward)
    {
        Execute("""
            delete from friend where friend = $1 and (claimed = 1 or inviter = 0 or not exists(select 1 from won where player = $1 and level >= $2))
                or inviter = $1 and not exists(select 1 from player where id = friend)
            """, playerId, levelToWinForReward);
        Execute("update friend set inviter = 0 where inviter = $1", playerId);
    }
}
