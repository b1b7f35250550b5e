using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Special animations for some tile types, e.g. burning flames or ringing bells. Each is played at most once per level, for the last
/// triple of its type. The effects are children of the queue bar.
/// </summary>
public sealed class UniqueMatchAnimations : Behaviour
{
    private static readonly E_TileType[] _animatedTypes =
    [
        E_TileType.flame, E_TileType.thunder, E_TileType.water_drop, E_TileType.rose, E_TileType.cherry, E_TileType.hot_air_balloon,
        E_TileType.banana, E_TileType.bell,
    ];

    private readonly HashSet<E_TileType> _alreadyAnimatedTypes = [];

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
        var stage = new MatchStage(Rect, tiles, name: $"{type}");
        var collapseTime = tiles.Count * tileCollapseTime;
        return type switch
        {
            E_TileType.thunder => WeatherAnimations.C_StrikeLightning(stage, interval: tileCollapseTime),
            E_TileType.water_drop => WeatherAnimations.C_ShowRain(stage, collapseTime),
            E_TileType.rose => C_EmitShower(stage, MatchEmissions.RosePetals, 20, collapseTime),
            E_TileType.banana => C_EmitShower(stage, MatchEmissions.Bananas, 5, collapseTime),
            E_TileType.bell => TileAnimations.C_RingBells(stage),
            E_TileType.flame => TileAnimations.C_BurnTiles(stage, collapseTime),
            E_TileType.cherry => SlotMachineAnimation.C_SpinReels(stage, collapseTime),
            _ => TileAnimations.C_FlyBalloonsAway(stage, collapseTime),
        };
    }

    private static IEnumerator<Wait> C_EmitShower(MatchStage stage, ParticleSettings emission, int count, float delay)
    {
        yield return Wait.Seconds(delay / 2);
        stage.EmitParticles(emission, count);
        yield return Wait.Seconds(delay / 2);
    }
}
