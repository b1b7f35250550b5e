namespace Morvane.Rules;

/// <summary>Settings that the leader of a club can choose from, and limits that apply to all clubs.</summary>
public static class ClubChoices
{
    public const int EmblemColorCount = 10, EmblemIconCount = 20, MaxMembers = 50, MaxNameLength = 30, MaxDescriptionLength = 150;

    /// <summary>Choices for the minimum wisdom of new members.</summary>
    public static readonly IReadOnlyList<int> WisdomRequirements = [0, 100, 500, 1000, 2500, 5000, 10000, 25000];

    /// <summary>Choices for the number of days after which inactive members are removed. 0 means never.</summary>
    public static readonly IReadOnlyList<int> InactiveDaysBeforeRemoval = [0, 7, 30];
}
