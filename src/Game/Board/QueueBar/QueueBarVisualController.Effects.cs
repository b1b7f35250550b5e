using System.Numerics;

namespace Morvane.Game;

// Shows and hides the bar, with glow, burst and sparkle effects.
public sealed partial class QueueBarVisualController
{
    /// <summary>Seconds between the animations of two slots when the bar appears or disappears.</summary>
    private const float SecondsBetweenSlots = 0.03f;

    private ParticleSystemPool _goldenExplosions = null!, _lineEmitters = null!, _breakingTiles = null!, _minorSparkles = null!;
    private ParticleSystemPool _finalTripleExplosions = null!;
    private TileSlotGlowPool _tileSlotGlows = null!;
    private SpritePool _tileGlows = null!, _goldenTileGlows = null!;

    private void BuildEffects()
    {
        var effects = AddLayer("Effects", MorvaneTile.SortOrderInFlight + 2);
        var slotGlows = AddLayer("Slot glows", MorvaneTile.SortOrderInBar - 2);
        _tileSlotGlows = slotGlows.Add(new TileSlotGlowPool(parent => parent.Add<BurstMatchTileYellowGlowEffect>()));
        _goldenExplosions = AddPool(BoardEmissions.GoldenExplosion);
        _lineEmitters = AddPool(BoardEmissions.SlotDust);
        _breakingTiles = AddPool(BoardEmissions.BreakingTile);
        _minorSparkles = AddPool(BoardEmissions.MinorSparkle);
        _finalTripleExplosions = AddPool(BoardEmissions.FinalTripleStars);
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

    /// <summary>Shows the slots one after another, or hides them in reverse order. At the end of a level, they disappear with sparkles.</summary>
    public void ShowQueueBar(bool show, bool hidingAfterLevelEnd)
    {
        App.Tweens.Kill(_frame.Object);
        foreach (var slot in _queueBarCells)
            App.Tweens.Kill(slot.Object);
        if (show)
            AnimateAppearance();
        else
            AnimateDisappearance(withSparkles: hidingAfterLevelEnd);
    }

    private void AnimateAppearance()
    {
        _frame.Object.ScaleTo(1, 0.25f).SetEase(Ease.OutCubic);
        // Show the first slot when the frame of the bar has almost appeared.
        foreach (var (i, slot) in _queueBarCells.Index())
            slot.Object.ScaleTo(1, 0.2f).From(0).SetEase(Ease.OutBack).SetDelay(0.15f + i * SecondsBetweenSlots);
    }

    private void AnimateDisappearance(bool withSparkles)
    {
        _frame.Object.ScaleTo(0, 0.3f).SetEase(Ease.InCubic).SetDelay(0.2f);
        foreach (var (i, slot) in _queueBarCells.Index())
        {
            var delay = (_queueBarCells.Count - 1 - i) * SecondsBetweenSlots;
            slot.Object.ScaleTo(0, 0.3f).SetEase(Ease.InOutBack).SetDelay(delay);
            if (withSparkles)
                App.Tasks.RunDelayed(delay + 0.2f, () => PlayParticles(_minorSparkles, slot.Object.Position, 0.75f), Object);
        }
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
            PlayParticles(_breakingTiles, position, 2);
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
