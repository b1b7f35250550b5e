using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Animates a tile when it is lifted, flies to the queue bar, changes its slot, or returns to the board. When a tile flies, its object is
/// moved to the destination immediately, and only its sprites are animated. The slot can therefore still change during the flight.
/// </summary>
public sealed partial class AnimableTile(MorvaneTile tile, SceneObject sprites) : Behaviour
{
    /// <summary>Scale of a tile that the player is holding.</summary>
    private const float LiftedScale = 1.6f;

    /// <summary>Seconds that a tile takes to sink back onto the board if it was lifted, but not picked.</summary>
    internal const float SinkDuration = 0.3f;

    private static readonly Curve _rotationLoopCurve = new((0, 0), (0.25f, 1), (0.75f, -1), (1, 0));

    private TaskSlot _flightTask = null!;

    /// <summary>Position of the slot to which the tile is sliding within the queue bar; otherwise null.</summary>
    private Vector2? _cachedTargetPos;

    /// <summary>True while an undo moves the tile back to the board.</summary>
    private bool _isReturningToBoard;

    public MorvaneTile MorvaneTile => tile;

    /// <summary>Parent of the tile's sprites and effects.</summary>
    public SceneObject spritesGroupTransform => sprites;

    /// <summary>The queue bar that the tile is in, or flies to.</summary>
    public QueueBarVisualController? queueBarVisualController { get; set; }

    /// <summary>True while the player is holding the tile, and while it flies to the queue bar.</summary>
    public bool isBeingAnimatedFloatingOrFlying { get; private set; }

    /// <summary>True while the tile slides to another slot.</summary>
    public bool isUpdatingPosition => _cachedTargetPos is not null;
    public bool flyingToQueueAnimationGoingOn { get; private set; }
    public bool AnimationGoingOn => isBeingAnimatedFloatingOrFlying || isUpdatingPosition;
    public E_TileType currentType => tile.Type;

    /// <summary>World position to which an undo returns the tile.</summary>
    public Vector2 startingPos => tile.LayerObject.LocalToWorld(tile.Home);

    private Vector2 TargetPosition => queueBarVisualController!.GetTilePosition(this);

    protected override void OnCreated() => _flightTask = new TaskSlot(App);

    protected override void OnDisabled()
    {
        App.Tweens.Kill(sprites);
        App.Tweens.Kill(Object);
        _cachedTargetPos = null;
    }

    /// <summary>Puts the tile in its place on the board, without an animation.</summary>
    public void Init()
    {
        _flightTask.Kill();
        ResetAnimation();
        App.Tweens.Kill(Object);
        _cachedTargetPos = null;
        _isReturningToBoard = false;
        queueBarVisualController = null;
        SetParentAndPosition(tile.LayerObject, tile.Home);
        sprites.LocalPosition = Vector2.Zero;
        sprites.LocalScale = Vector2.One;
    }

    private void ResetAnimation()
    {
        App.Tweens.Kill(sprites);
        sprites.LocalRotation = 0;
        isBeingAnimatedFloatingOrFlying = false;
        flyingToQueueAnimationGoingOn = false;
    }

    private void SetParentAndPosition(SceneObject parent, Vector2 localPosition)
    {
        Object.SetParent(parent, keepWorldPose: false);
        Object.LocalPosition = localPosition;
        Object.LocalScale = Vector2.One;
        Object.LocalRotation = 0;
    }

    /// <summary>Moves the tile's object, but leaves its sprites where they are, so that they can be animated to the new position.</summary>
    private void ChangeParentAndAnimablePositions(SceneObject parent, Vector2 localPosition)
    {
        var currentPosition = sprites.Position;
        var currentScale = sprites.Scale;
        SetParentAndPosition(parent, localPosition);
        sprites.Position = currentPosition;
        sprites.Scale = currentScale;
    }

    // Animations while the player holds the tile

    public void PreselectedAnimation()
    {
        ResetAnimation();
        isBeingAnimatedFloatingOrFlying = true;
        App.Tweens.CreateSequence()
            .Append(sprites.ScaleTo(LiftedScale, 0.25f).SetEase(Ease.OutBack)).Join(sprites.MoveXTo(HorizontalOffsetToStayVisible, 0.15f))
            .Append(sprites.ShakeScale(0.2f, 0.2f, 6, 180));
        sprites.RotateTo(8, 3.6f).SetEase(_rotationLoopCurve).SetLoops(-1);
        sprites.MoveYTo(0.16f, 1.8f).SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo);
        TriggerSelectedTileParticles();
    }

    /// <summary>Horizontal offset for the lifted tile. Near the edge of the window, it keeps the enlarged tile completely visible.</summary>
    private float HorizontalOffsetToStayVisible
    {
        get
        {
            var boardScale = Object.Scale.X;
            var liftedWidth = LiftedScale * boardScale * MorvaneTile.Size.X;
            var maxDistanceFromCentre = MathF.Max(0, (App.Camera.ViewSize.X - liftedWidth) / 2);
            var x = Object.Position.X - App.Camera.Position.X;
            var visibleX = Math.Clamp(x, -maxDistanceFromCentre, maxDistanceFromCentre);
            return (visibleX - x) / boardScale;
        }
    }

    /// <summary>Lowers the tile back onto the board, where it shakes slightly.</summary>
    public void DiscardSelection()
    {
        ResetAnimation();
        App.Tweens.CreateSequence()
            .Append(sprites.ScaleTo(1, 0.1f)).Join(sprites.MoveLocalTo(Vector2.Zero, 0.1f))
            .Append(sprites.ShakeScale(0.1f, 0.2f));
    }

    public void TriggerSelectedTileParticles()
    {
        if (ParticleSystemsManager.Instance is not { } effects)
            return;
        var particles = effects.selectedParticlesPool.GetObject();
        particles.Object.SetParent(tile.spritesContainer, keepWorldPose: false);
        particles.Object.LocalPosition = Vector2.Zero;
        particles.Play();
        App.Tasks.RunDelayed(2, () =>
        {
            particles.Stop();
            effects.selectedParticlesPool.RecycleObject(particles);
        }, effects.Object);
    }

    public void TriggerQuestionMarkRevealVFX()
    {
        if (ParticleSystemsManager.Instance is not { } effects)
            return;
        Log.Debug($"[Tile][QMVFX][{tile.Type}][{Object.Name}][{Object.Id}][{tile.TileLayer}][{tile.originalPosition}]");
        var glow = effects.questionMarkRevealVFXPool.GetObject();
        var burst = effects.questionMarkExplotionPool.GetObject();
        glow.Object.Position = Object.Position;
        burst.Object.Position = Object.Position;
        glow.Animate();
        burst.Play();
        App.Tasks.RunDelayed(2, () =>
        {
            effects.questionMarkRevealVFXPool.RecycleObject(glow);
            effects.questionMarkExplotionPool.RecycleObject(burst);
        }, effects.Object);
    }

    // Animations of an undo

    /// <summary>First step of an undo. Moves the tile's object to the board, but leaves its sprites in the queue bar.</summary>
    public void RestoreParentAndAnimablePositions()
    {
        _flightTask.Kill();
        ResetAnimation();
        App.Tweens.Kill(Object);
        _cachedTargetPos = null;
        _isReturningToBoard = true;
        ChangeParentAndAnimablePositions(tile.LayerObject, tile.Home);
    }

    public IEnumerator<Wait> ReturnTileToBoard()
    {
        App.Tweens.CreateSequence().Append(sprites.ScaleTo(1, 0.1f)).Append(sprites.ShakeScale(0.15f, 0.4f));
        yield return Wait.For(sprites.MoveLocalTo(Vector2.Zero, 0.2f).SetEase(Ease.OutQuint));
        _isReturningToBoard = false;
    }
}
