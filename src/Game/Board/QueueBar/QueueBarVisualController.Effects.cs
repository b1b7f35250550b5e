using System.Numerics;

namespace Morvane.Game;

/// <summary>Glow, burst and sparkle effects of the queue bar.</summary>
public sealed partial class QueueBarVisualController
{
    private ParticleSystemPool _goldenExplosions = null!, _lineEmitters = null!, _breakingStones = null!, _minorSparkles = null!,
        _finalTripleCollapseExplotion = null!;
    private TileSlotGlowPool _tileSlotGlows = null!;
    private SpritePool _glowForTile = null!, _goldenGlowForTile = null!;

    private void BuildEffects()
    {
        var effects = AddLayer("Effects", MorvaneTile.InTheAir + 2);
        _tileSlotGlows = AddLayer("Slot glows", MorvaneTile.InBar - 2).Add(new TileSlotGlowPool(place => place.Add<BurstMatchTileYellowGlowEffect>()));
        _goldenExplosions = AddPool(Emissions.GoldenExplosion);
        _lineEmitters = AddPool(Emissions.SlotDust);
        _breakingStones = AddPool(Emissions.BreakingStone);
        _minorSparkles = AddPool(Emissions.MinorSparkle);
        _finalTripleCollapseExplotion = AddPool(Emissions.FinalTriple);
        _glowForTile = AddGlows(Color.White);
        _goldenGlowForTile = AddGlows(Color.Hex("#FFD23F"));

        ParticleSystemPool AddPool(Emission emission) =>
            effects.AddChild("Particles").Add(new ParticleSystemPool(place => place.Add(new Particles { Emission = emission })));

        SpritePool AddGlows(Color color) => effects.AddChild("Glows").Add(new SpritePool(place =>
        {
            place.Add(new SortingGroup { Layer = "UI", Order = MorvaneTile.InTheAir + 1 });
            return place.Add(new SpriteView { Size = MorvaneTile.Size * 2.2f, Color = color.WithAlpha(0) }).Show(Picture.glow);
        }));
    }

    private void Burst(ParticleSystemPool pool, Vector2 at, float seconds)
    {
        var particles = pool.GetObject();
        particles.Object.Position = at;
        particles.Play();
        App.Tasks.Call(seconds, () => pool.RecycleObject(particles), Object);
    }

    /// <summary>Shows effects in the slot of a tile that has vanished.</summary>
    public void TileFinishedCollapsing(Vector2 at, bool emitParticles)
    {
        if (!emitParticles)
            return;
        if (Settings.breakingBlocksAnimation)
        {
            Burst(_breakingStones, at, 2);
            LightUp(at);
        }
        Burst(_goldenExplosions, at, 1);
        Burst(_lineEmitters, at - new Vector2(0, 0.3f), 1);
    }

    private void LightUp(Vector2 slot)
    {
        var glow = _tileSlotGlows.GetObject();
        glow.Object.Position = slot;
        glow.Animate();
        App.Tasks.Call(0.5f, () => _tileSlotGlows.RecycleObject(glow), Object);
    }

    public void GlowEffectForMagicWandSelectedTiles(IEnumerable<MorvaneTile> tiles) => Glow(_glowForTile, tiles, 0.18f);
    public void GlowEffectForAutomaticAIArtTiles(IEnumerable<MorvaneTile> tiles) => Glow(_goldenGlowForTile, tiles, 0.25f);

    private static void Glow(SpritePool pool, IEnumerable<MorvaneTile> tiles, float seconds)
    {
        foreach (var tile in tiles)
        {
            var glow = pool.GetObject();
            glow.Object.SetParent(tile.spritesContainer, keepWorldPose: false);
            (glow.Object.LocalPosition, glow.Object.LocalScale) = (Vector2.Zero, Vector2.One);
            glow.FadeTo(1, seconds).Ease(Ease.InOutCubic).Loops(2, Loop.YoYo).OnComplete(() => pool.RecycleObject(glow));
        }
    }
}
