namespace Morvane.Player;

/// <summary>What developers do to the line, to see the game as players do whose connection is bad.</summary>
public sealed class LineTrial
{
    /// <summary>No server can be reached.</summary>
    public bool IsCut { get; set; }

    /// <summary>The server hears everything and says nothing.</summary>
    public bool IsSilent { get; set; }

    /// <summary>Seconds that each answer takes longer.</summary>
    public float Delay { get; set; }

    /// <summary>What was sent since the trial began, if anybody wants to know.</summary>
    public List<string>? Sent { get; set; }
}
