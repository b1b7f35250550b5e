using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Contains the effects of one special animation. Particles start in front of the tiles, and soon move behind them.
/// </summary>
internal sealed class MatchStage
{
    /// <summary>Seconds from the start of an animation until all its effects are removed.</summary>
    private const float MaxDuration = 3.2f;

    /// <summary>Seconds for which particles stay in front of the tiles.</summary>
    private const float InFrontDuration = 0.2f;

    public MatchStage(UIRect parent, IReadOnlyList<MorvaneTile> tiles, string name)
    {
        Container = parent.AddRect(name).Centred();
        Container.Add(new CanvasGroup { ReceivesInput = false });
        App.Tasks.RunDelayed(MaxDuration, Container.Destroy, Container);
        Tiles = tiles;
        TileOverlays = [.. tiles.Select(AddTileOverlay)];
    }

    public App App => Container.App;
    public UIRect Container { get; }

    /// <summary>The three tiles, from left to right.</summary>
    public IReadOnlyList<MorvaneTile> Tiles { get; }

    /// <summary>A container in front of each tile. It follows the tile, because the queue bar can move during the animation.</summary>
    public IReadOnlyList<UIRect> TileOverlays { get; }

    /// <summary>Size of the icons on tiles in the queue bar.</summary>
    public static Vector2 IconSize =>
        (StonesLocaldatabase.GetTileIcon(E_TileType.cherry)?.Size ?? Vector2.One) * QueueBarVisualController.DesignUnitsPerBoardUnit;

    private UIRect AddTileOverlay(MorvaneTile tile)
    {
        var overlay = Container.AddRect("Stone").Centred();
        overlay.Add(Layers.InFrontOfTiles);
        overlay.Add(new TileFollower(tile));
        return overlay;
    }

    /// <summary>Emits particles from each tile.</summary>
    /// <param name="count">Number of particles for each tile.</param>
    public void EmitParticles(ParticleSettings emission, int count)
    {
        foreach (var overlay in TileOverlays)
        {
            var source = Container.AddRect("Pieces").Centred();
            source.Position = overlay.Position;
            var layer = source.Add(Layers.InFrontOfTiles);
            source.Add(new Particles { Settings = emission }).Emit(count);
            App.Tasks.RunDelayed(InFrontDuration, () => MoveBehindTiles(layer), source);
        }
    }

    private static void MoveBehindTiles(SortingGroup effect)
    {
        var layerBehindTiles = Layers.BehindAllTiles;
        effect.SortingLayer = layerBehindTiles.SortingLayer;
        effect.SortingOrder = layerBehindTiles.SortingOrder;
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
