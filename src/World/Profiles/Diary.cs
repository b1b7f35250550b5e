namespace Morvane.World.Profiles;

/// <summary>What a player has done since he began.</summary>
internal sealed class Diary
{
    public DateTime began;

    /// <summary>Levels and challenges that he won, each time.</summary>
    public int games;

    /// <summary>For members of his clubs.</summary>
    public int helps;

    /// <summary>Daily challenges that he solved, and the months in which he solved them all, as in "2026-1".</summary>
    public int challenges;
    public List<string> trophies = [];
}
