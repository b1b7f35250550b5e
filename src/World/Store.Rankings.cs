namespace Morvane.World;

internal sealed partial class Store
{
    /// <param name="month">12 times the year, plus the number of the month from 1 to 12; 0 for all time.</param>
    /// <param name="wisdom">Amount to add.</param>
    public void AddWisdom(int month, int playerId, string country, int wisdom) =>
        SetWisdom(month, playerId, country, GetWisdom(month, playerId) + wisdom);

    public void SetWisdom(int month, int playerId, string country, int wisdom) =>
        Execute("insert or replace into wisdom(month, player, country, wisdom) values($1, $2, $3, $4)", month, playerId, country, wisdom);

    public int GetWisdom(int month, int playerId) =>
        QueryFirst("select wisdom from wisdom where month = $1 and player = $2", row => row.GetInt32(0), month, playerId);

    /// <summary>Players with the most wisdom in a country, or worldwide if the country is empty.</summary>
    public List<(int Player, int Wisdom)> GetWisestPlayers(int month, string country, int count) => country == ""
        ? QueryAll("select player, wisdom from wisdom where month = $1 order by wisdom desc limit $2",
            row => (row.GetInt32(0), row.GetInt32(1)), month, count)
        : QueryAll("select player, wisdom from wisdom where month = $1 and country = $2 order by wisdom desc limit $3",
            row => (row.GetInt32(0), row.GetInt32(1)), month, country, count);
}
