namespace Morvane.Rules;

/// <summary>Numbers of the levels at which features become available to players.</summary>
public static class UnlockLevels
{
    public const int Rankings = 11, Clubs = 51, Tournaments = 61, ZenEvent = 80;
}
