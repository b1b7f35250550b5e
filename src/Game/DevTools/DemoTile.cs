/*
 * Animates one demo tile and leaves the rules to its board. A tap asks the board whether the tile
 * is uncovered, then hops or wobbles; a hop calls back for the note and the petals. The board also
 * starts hops for its tune, and flips for a shuffle.
 */
using System.Numerics;

namespace Morvane.Game.DevTools;

/// <summary>A tile that shrinks while pressed, and hops when tapped if nothing covers it.</summary>
public sealed class DemoTile(DemoBoard board, SceneObject shadow, int layer, Sprite face) : Behaviour, IPointerTarget
{
    /// <summary>
    /// Shadows of a layer use order 2 * layer and faces the next one: layer 1 has 2 and 3, above 0
    /// and 1 of layer 0.
    /// </summary>
    private readonly SpriteView _view = new() { Sprite = face, SortingLayer = "Stones", SortingOrder = 2 * layer + 1, ReceivesInput = true };
    private Vector2 _restPosition;

    public int Layer => layer;
    public Vector2 RestPosition => _restPosition;

    protected override void OnCreated()
    {
        _restPosition = Object.LocalPosition;
        Object.Add(_view);
    }

    public void OnPress(in Touch touch) => Object.ScaleTo(0.93f, 0.05f);

    public void OnRelease(in Touch touch) => Object.ScaleTo(1, 0.25f).SetEase(Ease.OutBack);

    public void OnTap(in Touch touch)
    {
        if (board.IsUncovered(this))
            Hop();
        else
            Object.PunchRotation(5, 0.35f);
    }

    public void Hop()
    {
        board.PlayNote(this);
        // A hop can start during another hop or a press animation, so it first stops the tweens
        // and restores the resting pose.
        App.Tweens.Kill(Object);
        Object.LocalPosition = _restPosition;
        Object.LocalScale = Vector2.One;
        Object.LocalRotation = 0;
        _view.SortingLayer = "StoneAnimations";
        Object.JumpTo(_restPosition, 0.7f, 1, 0.5f);
        // Takes 0.5 seconds like the jump, so the petals burst on landing.
        Object.RotateTo(-360, 0.5f).OnComplete(() =>
        {
            _view.SortingLayer = "Stones";
            Object.LocalRotation = 0;
            board.EmitPetals(_restPosition);
        });
    }

    /// <summary>Flips the tile to another icon, after a delay in seconds.</summary>
    public void Flip(Sprite nextFace, float delaySeconds) =>
        App.Tweens.CreateSequence()
            .Append(Object.ScaleXTo(0, 0.12f).SetEase(Ease.InQuad))
            .Join(shadow.ScaleXTo(0.4f, 0.12f).SetEase(Ease.InQuad))
            .AppendCallback(() => _view.Sprite = nextFace)
            .Append(Object.ScaleXTo(1, 0.22f).SetEase(Ease.OutBack))
            .Join(shadow.ScaleXTo(1, 0.22f))
            .SetDelay(delaySeconds);
}
