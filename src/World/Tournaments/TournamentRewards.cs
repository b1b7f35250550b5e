namespace Morvane.World.Tournaments;

/// <summary>Rewards by position in a tournament.</summary>
internal static class TournamentRewards
{
    private static readonly int[] _coinsByPosition = [1000, 750, 500, 400, 300, 250, 200, 150, 120, 100];
    private static readonly int[] _clubCoinsByPosition = [5000, 3000, 2000, 1000, 500];

    /// <summary>Coins for a player's position: 1000 for the first, 100 for the tenth, and none for lower positions.</summary>
    public static int GetCoins(int position) => position >= 1 && position <= _coinsByPosition.Length ? _coinsByPosition[position - 1] : 0;

    /// <summary>
    /// Flowers for a player's position: 40 for the first, 8 for the 65th, and none for lower positions. Players who always finish 40th reach about
    /// the tenth crown of a season.
    /// </summary>
    public static int GetFlowerCount(int position) => position is < 1 or > 65 ? 0 : (int)Math.Round(8 + 32 * Math.Pow((65 - position) / 64.0, 1.8));

    /// <summary>Coins for a club's position in its league. The club's members share them.</summary>
    public static int GetClubCoins(int position) => position >= 1 && position <= _clubCoinsByPosition.Length ? _clubCoinsByPosition[position - 1] : 0;
}
