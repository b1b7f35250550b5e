namespace Morvane.Game;

/// <summary>Pool of all tiles. They outlive the level, and are reused in the next one.</summary>
public sealed class TilePool(Func<SceneObject, MorvaneTile> factory) : GenericPool<MorvaneTile>(factory)
{
    public static TilePool Instance { get; private set; } = null!;

    protected override void OnCreated()
    {
        Instance = this;
        base.OnCreated();
    }

    /// <summary>Creates about as many tiles as the level needs, one per frame, so that the level opens faster.</summary>
    public void PopulateForLevel(int level)
    {
        var tileCount = level switch { < 2 => 0, < 18 => 30, 18 => 50, < 87 => 60, _ => 90 };
        // After a restart of the game, the pool still has tiles.
        PopulatePool(tileCount - AvailableObjects.Count);
    }
}
