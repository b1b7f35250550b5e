namespace Morvane.Rules;

/// <summary>The level from which a player has what is not there from the beginning.</summary>
public static class FirstLevels
{
    public const int Rankings = 11, Clubs = 51, Tournaments = 61, ZenEvent = 80;
}
