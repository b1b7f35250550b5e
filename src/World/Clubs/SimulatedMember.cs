namespace Morvane.World.Clubs;

/// <summary>A simulated member of a club, with the period of membership.</summary>
internal readonly record struct SimulatedMember(int PersonId, DateTime Joined, DateTime Left)
{
    public SimulatedMember(int personId) : this(personId, DateTime.MinValue, DateTime.MaxValue) { }

    public bool IsMemberAt(DateTime at) => at >= Joined && at < Left;
}
