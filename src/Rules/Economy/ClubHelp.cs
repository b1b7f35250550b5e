namespace Morvane.Rules;

/// <summary>Members of a club help each other.</summary>
public static class ClubHelp
{
    /// <summary>Others who have to help with a request.</summary>
    public const int Needed = 5;

    /// <summary>Seconds between two requests of a member.</summary>
    public const int Wait = 4 * 60 * 60;
}
