namespace Morvane.Game;

/// <summary>The tiles of all levels: each plays with those of the one before.</summary>
public sealed class TilePool(Func<SceneObject, MorvaneTile> template) : GenericPool<MorvaneTile>(template)
{
    public static TilePool Instance { get; private set; } = null!;

    protected override void OnCreated()
    {
        Instance = this;
        base.OnCreated();
    }

    /// <summary>Has about as many tiles made as a level has, one in a frame, so that it opens faster. Nobody waits for them.</summary>
    public void Prepare(int level)
    {
        var wanted = level switch { < 2 => 0, < 18 => 30, 18 => 50, < 87 => 60, _ => 90 };
        // A game that starts again has those of its last levels.
        PopulatePool(wanted - AvailableObjects.Count);
    }
}
