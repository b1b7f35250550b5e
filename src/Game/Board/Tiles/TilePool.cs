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

    /// <summary>Creates about as many tiles as the level needs, so that it opens faster. Only one tile is created per frame.</summary>
    public void PopulateForLevel(int level)
    {
        var tileCount = level switch { < 2 => 0, < 18 => 30, 18 => 50, < 87 => 60, _ => 90 };
        // The pool keeps its tiles when the game restarts from the loading screen. Only create the missing ones.
        PopulatePool(tileCount - AvailableObjects.Count);
    }
}
