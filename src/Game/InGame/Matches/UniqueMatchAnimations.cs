using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Special animations for some tile types, e.g. burning flames or ringing bells. Each is played at most once per level, for the last
/// triple of its type. The effects are children of the queue bar. Particles start in front of the tiles, and soon move behind them.
/// </summary>
public sealed partial class UniqueMatchAnimations : Behaviour
{
    /// <summary>Seconds from the start of an animation until all its effects are removed.</summary>
    private const float MaxDuration = 3.2f;

    /// <summary>Seconds for which particles stay in front of the tiles.</summary>
    private const float InFrontDuration = 0.2f;

    private static readonly E_TileType[] _animatedTypes =
    [
        E_TileType.flame, E_TileType.thunder, E_TileType.water_drop, E_TileType.rose, E_TileType.cherry, E_TileType.hot_air_balloon,
        E_TileType.banana, E_TileType.bell,
    ];

    private readonly HashSet<E_TileType> _alreadyAnimatedTypes = [];

    /// <summary>Contains the effects of the last animation.</summary>
    private UIRect _container = null!;

    protected override void OnCreated() => Object.Add(new AtlasHolder("matches"));

    /// <summary>
    /// Returns whether to animate a completed triple: once per level for each type, when no other tile of this type is left on the board. If so, marks
    /// the type as animated.
    /// </summary>
    public bool TryClaimAnimation(E_TileType type)
    {
        if (!HasAnimation(type))
            return false;
        var isTypeOnBoard = MorvaneBoardManager.Instance?.levelLoader.matchableControl.IsThereAnyTileOfType(type) == true;
        return !isTypeOnBoard && _alreadyAnimatedTypes.Add(type);
    }

    /// <summary>
    /// Whether triples of this type have a special animation now. The player can disable these animations in the settings.
    /// Only the original tileset has them, because other tilesets show other pictures for the same types.
    /// </summary>
    private static bool HasAnimation(E_TileType type) =>
        Settings.tileAnimations && _animatedTypes.Contains(type) && ContentPacksManager.Instance.ActiveTileset == E_TilesetName.original;

    /// <summary>Plays the animation. The task ends when the tiles can vanish, but some effects continue after that.</summary>
    /// <param name="tiles">The three tiles, from left to right.</param>
    /// <param name="tileCollapseTime">Seconds from the moment when one tile vanishes until the next one does. Sets the pace of the animation.</param>
    public IEnumerator<Wait> C_RunAnimation(IReadOnlyList<MorvaneTile> tiles, E_TileType type, float tileCollapseTime)
    {
        Log.Debug($"{type}");
        _container = Rect.AddRect($"{type}").Centred();
        _container.Add(new CanvasGroup { ReceivesInput = false });
        App.Tasks.RunDelayed(MaxDuration, _container.Destroy, _container);
        List<UIRect> tileOverlays = [.. tiles.Select(AddTileOverlay)];
        var collapseTime = tiles.Count * tileCollapseTime;
        return type switch
        {
            E_TileType.thunder => C_StrikeLightning(tileOverlays, interval: tileCollapseTime),
            E_TileType.water_drop => C_ShowRain(tileOverlays, collapseTime),
            E_TileType.rose => C_EmitShower(tileOverlays, MatchEmissions.RosePetals, 20, collapseTime),
            E_TileType.banana => C_EmitShower(tileOverlays, MatchEmissions.Bananas, 5, collapseTime),
            E_TileType.bell => C_RingBells(tiles, tileOverlays),
            E_TileType.flame => C_BurnTiles(tiles, tileOverlays, collapseTime),
            E_TileType.cherry => C_SpinReels(tiles, tileOverlays, collapseTime),
            _ => C_FlyBalloonsAway(tiles, tileOverlays, collapseTime),
        };
    }

    /// <summary>Adds a container that follows a tile, because the queue bar can move during the animation.</summary>
    private UIRect AddTileOverlay(MorvaneTile tile)
    {
        var place = _container.AddRect("Stone").Centred();
        place.Add(Layers.InFrontOfTiles);
        place.Add(new TileFollower(tile));
        return place;
    }

    /// <summary>Emits particles in front of the tiles, and moves the particles behind the tiles a moment later.</summary>
    private void EmitParticles(IEnumerable<UIRect> tileOverlays, ParticleSettings emission, int count)
    {
        foreach (var overlay in tileOverlays)
        {
            var place = _container.AddRect("Pieces").Centred();
            place.Position = overlay.Position;
            var layer = place.Add(Layers.InFrontOfTiles);
            place.Add(new Particles { Settings = emission }).Emit(count);
            App.Tasks.RunDelayed(InFrontDuration, () => MoveBehindTiles(layer), place);
        }
    }

    private static void MoveBehindTiles(SortingGroup effect)
    {
        var layerBehindTiles = Layers.BehindAllTiles;
        effect.SortingLayer = layerBehindTiles.SortingLayer;
        effect.SortingOrder = layerBehindTiles.SortingOrder;
    }

    private IEnumerator<Wait> C_EmitShower(List<UIRect> tileOverlays, ParticleSettings emission, int count, float delay)
    {
        yield return Wait.Seconds(delay / 2);
        EmitParticles(tileOverlays, emission, count);
        yield return Wait.Seconds(delay / 2);
    }

    private sealed class TileFollower(MorvaneTile tile) : Behaviour, IUpdate
    {
        protected override void OnCreated() => Update(0);

        public void Update(float seconds)
        {
            if (tile.Object.ActiveInTree)
                Object.Position = tile.Object.Position;
        }
    }
}
