namespace Morvane.World.Storage;

/// <summary>Wisdom that each player has won in each month, and in total. Rankings are sorted by it.</summary>
internal sealed class WisdomTable(DataFile file)
{
    // Table "wisdom".
    //   month     12 times the year, plus the number of the month from 1 to 12; 0 for the total of all time
    //   country   code of the player's country

    /// <param name="monthNumber">See the column "month".</param>
    /// <param name="wisdom">Amount to add.</param>
    public void Add(int monthNumber, int playerId, string country, int wisdom) =>
        Set(monthNumber, playerId, country, Get(monthNumber, playerId) + wisdom);

    public void Set(int monthNumber, int playerId, string country, int wisdom) =>
        file.Execute("insert or replace into wisdom(month, player, country, wisdom) values($1, $2, $3, $4)", monthNumber, playerId, country, wisdom);

    public int Get(int monthNumber, int playerId) =>
        file.QueryFirst("select wisdom from wisdom where month = $1 and player = $2", row => row.GetInt32(0), monthNumber, playerId);

    /// <summary>Players with the most wisdom in a country, or worldwide if the country is empty.</summary>
    public List<(int PlayerId, int Wisdom)> GetBestPlayers(int monthNumber, string country, int count) => country == ""
        ? file.QueryAll("select player, wisdom from wisdom where month = $1 order by wisdom desc limit $2",
            row => (row.GetInt32(0), row.GetInt32(1)), monthNumber, count)
        : file.QueryAll("select player, wisdom from wisdom where month = $1 and country = $2 order by wisdom desc limit $3",
            row => (row.GetInt32(0), row.GetInt32(1)), monthNumber, country, count);
}
