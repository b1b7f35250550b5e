namespace Morvane.Rules;

/// <summary>What the leader of a club can choose from, and how large a club may be.</summary>
public static class ClubChoices
{
    public const int Colors = 10, Signs = 20, MostMembers = 50, LongestName = 30, LongestDescription = 150;

    /// <summary>What newcomers may be asked to have.</summary>
    public static readonly IReadOnlyList<int> Wisdom = [0, 100, 500, 1000, 2500, 5000, 10000, 25000];

    /// <summary>Days after which a club parts with members who don't come any more; 0 for never.</summary>
    public static readonly IReadOnlyList<int> AutoLeaveDays = [0, 7, 30];
}
