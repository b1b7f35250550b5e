namespace Morvane.World.Clubs;

/// <summary>A simulated member of a club, with the period of membership.</summary>
internal readonly record struct Mate(int Person, DateTime Joined, DateTime Left)
{
    public Mate(int person) : this(person, DateTime.MinValue, DateTime.MaxValue) { }

    public bool IsThere(DateTime at) => at >= Joined && at < Left;
}
