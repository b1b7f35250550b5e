namespace Morvane.World.Storage;

/// <summary>Players whom others have invited to the game.</summary>
internal sealed class InvitationTable(DataFile file)
{
    // Table "friend": invited players.
    //   friend    id of the invited player
    //   inviter   id of the player who has invited them; 0 after that account was deleted
    //   claimed   whether the inviter has received the reward

    /// <summary>Stores which friend has invited a player. This can't be changed later.</summary>
    public void Add(int inviterId, int friendId) =>
        file.Execute("insert or ignore into friend(friend, inviter) values($1, $2)", friendId, inviterId);

    public bool HasInviter(int playerId) => file.Exists("select 1 from friend where friend = $1", playerId);

    /// <summary>
    /// Ids of the invited friends for whom the player can claim a reward, because they have won the required level. Deleted accounts count, too: their
    /// rows are only kept if the friend had won that level.
    /// </summary>
    public List<int> GetUnrewardedFriendIds(int inviterId, int levelToWinForReward) => file.QueryAll("""
        select friend from friend where inviter = $1 and claimed = 0
            and (exists(select 1 from won where player = friend and level >= $2) or not exists(select 1 from player where id = friend))
        """, row => row.GetInt32(0), inviterId, levelToWinForReward);

    /// <returns>False if the reward was already claimed.</returns>
    public bool TryClaimReward(int inviterId, int friendId)
    {
        var isNew = file.Execute("update friend set claimed = 1 where friend = $2 and inviter = $1 and claimed = 0", inviterId, friendId) > 0;
        file.Execute("delete from friend where friend = $1 and not exists(select 1 from player where id = $1)", friendId);
        return isNew;
    }

    /// <summary>
    /// Called before an account is deleted. Deletes the row that names the player's inviter, unless the inviter can still claim the reward. The friends
    /// whom the player has invited remain in the table without an inviter, so that nobody else can claim to have invited them.
    /// </summary>
    /// <param name="levelToWinForReward">Level that the player must have won for the reward.</param>
    public void RemovePlayer(int playerId, int levelToWinForReward)
    {
        file.Execute("""
            delete from friend where friend = $1 and (claimed = 1 or inviter = 0 or not exists(select 1 from won where player = $1 and level >= $2))
                or inviter = $1 and not exists(select 1 from player where id = friend)
            """, playerId, levelToWinForReward);
        file.Execute("update friend set inviter = 0 where inviter = $1", playerId);
    }
}
