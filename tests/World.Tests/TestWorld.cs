namespace Morvane.World.Tests;

/// <summary>A world in a file of its own, whose clock stands still until it is told.</summary>
public sealed class TestWorld : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("world").FullName;

    public TestWorld(bool atHome = false)
    {
        AtHome = atHome;
        World = Open();
    }

    private bool AtHome { get; }
    public DateTime Now { get; set; } = new(2026, 12, 23, 12, 0, 0, DateTimeKind.Utc);
    public GameWorld World { get; private set; }
    public string File => Path.Combine(_folder, "world.db");

    /// <summary>Where the published game lies.</summary>
    public string Games => Path.Combine(_folder, "games");

    public Guest Guest(Guest? @as = null) =>
        new(World, @as is null ? null : (@as.UserId, @as.Token), @as?.Device ?? $"{System.Guid.NewGuid():N}", () => Now);

    /// <summary>Stops the world, and starts it again with the same file.</summary>
    public void Restart()
    {
        World.Dispose();
        World = Open();
    }

    private GameWorld Open() => new(new()
    {
        DataFile = File,
        Games = Games,
        Salt = Tests.Guest.Salt,
        AtHome = AtHome,
        PlayMoney = true,
        Clock = () => Now,
        Report = error => throw new InvalidOperationException("A request failed", error),
    });

    public void Dispose()
    {
        World.Dispose();
        Directory.Delete(_folder, recursive: true);
    }
}
