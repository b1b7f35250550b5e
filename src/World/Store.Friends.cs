namespace Morvane.World;

// Who has brought whom along.
internal sealed partial class Store
{
    /// <summary>Who has been brought along once has been for ever.</summary>
    public void AddFriend(int inviter, int friend) => Do("insert or ignore into friend(friend, inviter) values($1, $2)", friend, inviter);

    public bool HasInviter(int player) => One("select 1 from friend where friend = $1", _ => true, player);

    public bool ShareDevice(int player, int other) =>
        One("select 1 from player a join player b on a.device = b.device where a.id = $1 and b.id = $2", _ => true, player, other);

    /// <summary>Of those who are gone, only they are still here who had come so far.</summary>
    public List<int> FriendsToReward(int inviter, int lastWin) => All("""
        select friend from friend where inviter = $1 and claimed = 0
            and (exists(select 1 from won where player = friend and level >= $2) or not exists(select 1 from player where id = friend))
        """, row => row.GetInt32(0), inviter, lastWin);

    /// <returns>Whether it was still to be claimed.</returns>
    public bool ClaimFriend(int inviter, int friend)
    {
        var isNew = Do("update friend set claimed = 1 where friend = $2 and inviter = $1 and claimed = 0", inviter, friend) > 0;
        Do("delete from friend where friend = $1 and not exists(select 1 from player where id = $1)", friend);
        return isNew;
    }

    /// <summary>
    /// A player is about to be deleted. His number stays until whoever brought him along has been paid for it, and those whom he has brought
    /// along still can't be brought by another.
    /// </summary>
    public void ForgetFriend(int player, int lastWin)
    {
        Do("""
            delete from friend where friend = $1 and (claimed = 1 or inviter = 0 or not exists(select 1 from won where player = $1 and level >= $2))
                or inviter = $1 and not exists(select 1 from player where id = friend)
            """, player, lastWin);
        Do("update friend set inviter = 0 where inviter = $1", player);
    }
}
