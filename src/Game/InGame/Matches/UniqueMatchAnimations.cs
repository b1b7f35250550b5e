using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// The last triple of some kinds does what its picture promises: the flame burns, the bell rings. Each kind does so once in a level. All
/// pieces hang on the queue bar; they begin on the three stones and then fly behind them.
/// </summary>
public sealed partial class UniqueMatchAnimations : Behaviour
{
    /// <summary>Seconds after which the last piece is gone, and those in which pieces still fly in front of the stones.</summary>
    private const float LastsAtMost = 3.2f, InFront = 0.2f;

    private readonly HashSet<E_TileType> _played = [];
    private UIRect _stage = null!;

    private static E_TileType[] Kinds { get; } =
    [
        E_TileType.flame, E_TileType.thunder, E_TileType.water_drop, E_TileType.rose, E_TileType.cherry, E_TileType.hot_air_balloon,
        E_TileType.banana, E_TileType.bell,
    ];

    /// <summary>Whether the player can see one for this kind: other tilesets have other pictures.</summary>
    public static bool Has(E_TileType type) => Settings.tileAnimations && Kinds.Contains(type)
        && ContentPacksManager.Instance is { ActiveTileset: E_TilesetName.original } packs && !packs.TileTypesInstead.ContainsKey(type);

    protected override void OnCreated() => Object.Add(new HeldArt("matches"));

    /// <summary>Whether this triple is to have its animation: only the first that asks gets it.</summary>
    public bool Take(E_TileType type) =>
        Has(type) && MorvaneBoardManager.Instance?.levelLoader.matchableControl.IsThereAnyTileOfType(type) != true && _played.Add(type);

    /// <summary>Runs until the stones may vanish. What flies on then is only for the eye.</summary>
    /// <param name="tiles">The three, from left to right.</param>
    /// <param name="tileCollapseTime">Seconds from one stone to the next.</param>
    public IEnumerator<Wait> C_RunAnimation(IReadOnlyList<MorvaneTile> tiles, E_TileType type, float tileCollapseTime)
    {
        Log.Debug($"{type}");
        var stage = _stage = Rect.AddRect($"{type}").Centred();
        stage.Add(new CanvasGroup { TakesTouch = false });
        App.Tasks.Call(LastsAtMost, stage.Destroy, stage);
        List<UIRect> stones = [.. tiles.Select(tile => AddStone(tile))];
        return type switch
        {
            E_TileType.thunder => C_Thunder(stones, tileCollapseTime),
            E_TileType.water_drop => C_Rain(stones, 3 * tileCollapseTime),
            E_TileType.rose => C_Shower(stones, Emissions.RosePetals, 20, 3 * tileCollapseTime),
            E_TileType.banana => C_Shower(stones, Emissions.Bananas, 5, 3 * tileCollapseTime),
            E_TileType.bell => C_Ring(tiles, stones),
            E_TileType.flame => C_Burn(tiles, stones, 3 * tileCollapseTime),
            E_TileType.cherry => C_Roulette(tiles, stones, 3 * tileCollapseTime),
            _ => C_FlyAway(tiles, stones, 3 * tileCollapseTime),
        };
    }

    /// <summary>A place that stays on a stone, though the bar may move that meanwhile.</summary>
    private UIRect AddStone(MorvaneTile tile)
    {
        var place = _stage.AddRect("Stone").Centred();
        place.Add(Layers.InFrontOfStones);
        place.Add(new FollowsTile(tile));
        return place;
    }

    /// <summary>Pieces that burst out of all three, and are behind them a moment later.</summary>
    private void Burst(IEnumerable<UIRect> stones, Emission emission, int pieces)
    {
        foreach (var stone in stones)
        {
            var place = _stage.AddRect("Pieces").Centred();
            place.Position = stone.Position;
            var layer = place.Add(Layers.InFrontOfStones);
            place.Add(new Particles { Emission = emission }).Emit(pieces);
            App.Tasks.Call(InFront, () => (layer.Layer, layer.Order) = (Layers.BehindStones.Layer, Layers.BehindStones.Order), place);
        }
    }

    private IEnumerator<Wait> C_Shower(List<UIRect> stones, Emission emission, int pieces, float delay)
    {
        yield return Wait.Seconds(delay / 2);
        Burst(stones, emission, pieces);
        yield return Wait.Seconds(delay / 2);
    }

    private sealed class FollowsTile(MorvaneTile tile) : Behaviour, IUpdate
    {
        protected override void OnCreated() => Update(0);

        public void Update(float seconds)
        {
            if (tile.Object.ActiveInTree)
                Object.Position = tile.Object.Position;
        }
    }
}
