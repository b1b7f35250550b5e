using System.Numerics;

namespace Morvane.Game;

// Glow, burst and sparkle effects.
public sealed partial class QueueBarVisualController
{
    private ParticleSystemPool _goldenExplosions = null!, _lineEmitters = null!, _breakingStones = null!, _minorSparkles = null!;
    private ParticleSystemPool _finalTripleExplosions = null!;
    private TileSlotGlowPool _tileSlotGlows = null!;
    private SpritePool _tileGlows = null!, _goldenTileGlows = null!;

    private void BuildEffects()
    {
        var effects = AddLayer("Effects", MorvaneTile.SortOrderInFlight + 2);
        var slotGlows = AddLayer("Slot glows", MorvaneTile.SortOrderInBar - 2);
        _tileSlotGlows = slotGlows.Add(new TileSlotGlowPool(parent => parent.Add<BurstMatchTileYellowGlowEffect>()));
        _goldenExplosions = AddPool(Emissions.GoldenExplosion);
        _lineEmitters = AddPool(Emissions.SlotDust);
        _breakingStones = AddPool(Emissions.BreakingStone);
        _minorSparkles = AddPool(Emissions.MinorSparkle);
        _finalTripleExplosions = AddPool(Emissions.FinalTripleStars);
        _tileGlows = AddGlows(Color.White);
        _goldenTileGlows = AddGlows(Color.FromHex("#FFD23F"));

        ParticleSystemPool AddPool(ParticleSettings emission) =>
            effects.AddChild("Particles").Add(new ParticleSystemPool(parent => parent.Add(new Particles { Settings = emission })));

        SpritePool AddGlows(Color color) => effects.AddChild("Glows").Add(new SpritePool(parent =>
        {
            parent.Add(new SortingGroup { SortingLayer = "UI", SortingOrder = MorvaneTile.SortOrderInFlight + 1 });
            return parent.Add(new SpriteView { Size = MorvaneTile.Size * 2.2f, Color = color.WithAlpha(0) }).Show(Picture.glow);
        }));
    }

    private void PlayParticles(ParticleSystemPool pool, Vector2 position, float seconds)
    {
        var particles = pool.GetObject();
        particles.Object.Position = position;
        particles.Play();
        App.Tasks.RunDelayed(seconds, () => pool.RecycleObject(particles), Object);
    }

    /// <summary>Called when a tile has vanished from its slot. Shows effects there.</summary>
    /// <param name="emitParticles">If false, this method does nothing.</param>
    public void TileFinishedCollapsing(Vector2 position, bool emitParticles)
    {
        if (!emitParticles)
            return;
        if (Settings.breakingBlocksAnimation)
        {
            PlayParticles(_breakingStones, position, 2);
            ShowSlotGlow(position);
        }
        PlayParticles(_goldenExplosions, position, 1);
        PlayParticles(_lineEmitters, position - new Vector2(0, 0.3f), 1);
    }

    private void ShowSlotGlow(Vector2 slotPosition)
    {
        var glow = _tileSlotGlows.GetObject();
        glow.Object.Position = slotPosition;
        glow.Animate();
        App.Tasks.RunDelayed(0.5f, () => _tileSlotGlows.RecycleObject(glow), Object);
    }

    public void GlowEffectForMagicWandSelectedTiles(IEnumerable<MorvaneTile> tiles) => ShowTileGlows(_tileGlows, tiles, 0.18f);
    public void GlowEffectForAutomaticAIArtTiles(IEnumerable<MorvaneTile> tiles) => ShowTileGlows(_goldenTileGlows, tiles, 0.25f);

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
}
