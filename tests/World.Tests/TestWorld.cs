namespace Morvane.World.Tests;

/// <summary>A game server with a data file of its own. Its clock only changes when a test sets it.</summary>
public sealed class TestWorld : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("world").FullName;

    public TestWorld(bool isBuiltInServer = false)
    {
        IsBuiltInServer = isBuiltInServer;
        World = OpenWorld();
    }

    private bool IsBuiltInServer { get; }
    public DateTime Now { get; set; } = new(2026, 12, 23, 12, 0, 0, DateTimeKind.Utc);
    public GameWorld World { get; private set; }
    public string File => Path.Combine(_folder, "world.db");

    /// <summary>Folder for the published game.</summary>
    public string DownloadFolder => Path.Combine(_folder, "games");

    /// <summary>Connects a client.</summary>
    /// <param name="as">Client whose player logs in again; null to register a new player.</param>
    public TestClient Connect(TestClient? @as = null) =>
        new(World, @as is null ? null : (@as.UserId, @as.Token), @as?.DeviceId ?? $"{System.Guid.NewGuid():N}", () => Now);

    /// <summary>Restarts the server with the same data file.</summary>
    public void Restart()
    {
        World.Dispose();
        World = OpenWorld();
    }

    private GameWorld OpenWorld() => new(new()
    {
        DataFile = File,
        DownloadFolder = DownloadFolder,
        SignatureSalt = TestClient.Salt,
        IsBuiltInServer = IsBuiltInServer,
        GrantsFreePurchases = true,
        Clock = () => Now,
        ReportError = error => throw new InvalidOperationException("A request failed", error),
    });

    public void Dispose()
    {
        World.Dispose();
        Directory.Delete(_folder, recursive: true);
    }
}
