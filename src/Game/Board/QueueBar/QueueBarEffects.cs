using System.Numerics;

namespace Morvane.Game;

/// <summary>Glow, burst and sparkle effects in the queue bar.</summary>
internal sealed class QueueBarEffects
{
    private readonly SceneObject _layer;
    private readonly ParticleSystemPool _goldenExplosions, _lineEmitters, _breakingTiles, _minorSparkles, _finalTripleExplosions;
    private readonly TileSlotGlowPool _tileSlotGlows;
    private readonly SpritePool _tileGlows, _goldenTileGlows;

    /// <param name="layer">Parent of the effects in front of the tiles.</param>
    /// <param name="slotGlowLayer">Parent of the glows behind the tiles.</param>
    public QueueBarEffects(SceneObject layer, SceneObject slotGlowLayer)
    {
        _layer = layer;
        _tileSlotGlows = slotGlowLayer.Add(new TileSlotGlowPool(parent => parent.Add<BurstMatchTileYellowGlowEffect>()));
        _goldenExplosions = AddPool(BoardEmissions.GoldenExplosion);
        _lineEmitters = AddPool(BoardEmissions.SlotDust);
        _breakingTiles = AddPool(BoardEmissions.BreakingTile);
        _minorSparkles = AddPool(BoardEmissions.MinorSparkle);
        _finalTripleExplosions = AddPool(BoardEmissions.FinalTripleStars);
        _tileGlows = AddGlows(Color.White);
        _goldenTileGlows = AddGlows(Color.FromHex("#FFD23F"));
    }

    private ParticleSystemPool AddPool(ParticleSettings emission) =>
        _layer.AddChild("Particles").Add(new ParticleSystemPool(parent => parent.Add(new Particles { Settings = emission })));

    private SpritePool AddGlows(Color color) => _layer.AddChild("Glows").Add(new SpritePool(parent =>
    {
        parent.Add(new SortingGroup { SortingLayer = "UI", SortingOrder = MorvaneTile.SortOrderInFlight + 1 });
        return parent.Add(new SpriteView { Size = MorvaneTile.Size * 2.2f, Color = color.WithAlpha(0) }).Show(Picture.glow);
    }));

    /// <summary>Shows that a tile has vanished from its slot.</summary>
    public void ShowBurst(Vector2 slotPosition)
    {
        if (Settings.breakingBlocksAnimation)
        {
            PlayParticles(_breakingTiles, slotPosition, 2);
            ShowSlotGlow(slotPosition);
        }
        PlayParticles(_goldenExplosions, slotPosition, 1);
        PlayParticles(_lineEmitters, slotPosition - new Vector2(0, 0.3f), 1);
    }

    public void ShowSparkles(Vector2 slotPosition) => PlayParticles(_minorSparkles, slotPosition, 0.75f);

    public void ShowFinalTripleStars(Vector2 position) => PlayParticles(_finalTripleExplosions, position, 2);

    private void PlayParticles(ParticleSystemPool pool, Vector2 position, float seconds)
    {
        var particles = pool.GetObject();
        particles.Object.Position = position;
        particles.Play();
        _layer.App.Tasks.RunDelayed(seconds, () => pool.RecycleObject(particles), _layer);
    }

    public void ShowSlotGlow(Vector2 slotPosition)
    {
        var glow = _tileSlotGlows.GetObject();
        glow.Object.Position = slotPosition;
        glow.Animate();
        _layer.App.Tasks.RunDelayed(0.5f, () => _tileSlotGlows.RecycleObject(glow), _layer);
    }

    public void ShowTileGlows(IEnumerable<MorvaneTile> tiles) => ShowTileGlows(_tileGlows, tiles, 0.18f);
    public void ShowGoldenTileGlows(IEnumerable<MorvaneTile> tiles) => ShowTileGlows(_goldenTileGlows, tiles, 0.25f);

    private static void ShowTileGlows(SpritePool pool, IEnumerable<MorvaneTile> tiles, float seconds)
    {
        foreach (var tile in tiles)
        {
            var glow = pool.GetObject();
            glow.Object.SetParent(tile.spritesContainer, keepWorldPose: false);
            glow.Object.LocalPosition = Vector2.Zero;
            glow.Object.LocalScale = Vector2.One;
            glow.FadeTo(1, seconds).SetEase(Ease.InOutCubic).SetLoops(2, LoopMode.YoYo).OnComplete(() => pool.RecycleObject(glow));
        }
    }

    /// <summary>Returns the glows on tiles to their pools. Otherwise, they would stay on their tiles, which are reused in the next level.</summary>
    public void RemoveTileGlows()
    {
        _tileGlows.ClearPool();
        _goldenTileGlows.ClearPool();
    }
}
