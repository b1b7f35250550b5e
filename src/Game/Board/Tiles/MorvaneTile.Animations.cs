using System.Numerics;

namespace Morvane.Game;

/// <summary>Animations of a tile: intro, outro, shake, shuffle and undo.</summary>
public sealed partial class MorvaneTile
{
    public enum E_StoneOutroType { up, down, scale }

    /// <summary>Fraction of the intro, from 0 to 1, after which the tile first touches the board.</summary>
    private const float Touches = 0.55f;

    private static readonly Curve _bounceCurve = new((0, 0), (Touches, 1), (0.75f, 1.05f), (1, 1));

    private bool _isInTheAir;

    /// <summary>True until the tile's intro animation has ended. The tile can't be picked before.</summary>
    public bool IntroAnimRunning { get; private set; }

    /// <summary>Shakes the tile to show that it can't be picked.</summary>
    public void ShakeTileAnimation()
    {
        StopShaking();
        DrawTilesBelow();
        spritesContainer.LocalPosition = new Vector2(-0.1f, 0);
        spritesContainer.MoveXTo(0, 1).Ease(Ease.OutElastic).OnComplete(HideTilesBelow);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_errorShake);
    }

    /// <summary>Completes the current animation immediately, even the intro.</summary>
    private void StopShaking()
    {
        App.Tweens.Kill(spritesContainer, complete: true);
        spritesContainer.LocalPosition = Vector2.Zero;
    }

    public void IntroAnimation(float time)
    {
        if (!Active)
            return;
        IntroAnimRunning = _isInTheAir = true;
        SetLayerNameAndOrder(StoneAnimations, SortingLayer);
        App.Tweens.Kill(spritesContainer);
        var rain = Settings.introAnimation == E_TileIntroAnimation.TileRain;
        spritesContainer.Active = true;
        (spritesContainer.LocalPosition, spritesContainer.LocalScale) = (new Vector2(0, rain ? 10 : 0), new Vector2(rain ? 1 : 0));
        Tween intro = rain ? spritesContainer.MoveYTo(0, time).Ease(_bounceCurve) : spritesContainer.ScaleTo(1, time).Ease(_bounceCurve);
        App.Tasks.Call(Touches * time, TouchBoard, Object);
        intro.OnComplete(() =>
        {
            SetLayerNameAndOrder(Stones, SortingLayer);
            IntroAnimRunning = false;
            TouchBoard();
        });
    }

    private void TouchBoard()
    {
        if (!_isInTheAir)
            return;
        _isInTheAir = false;
        RefreshLight(ShadeSeconds / 3);
    }

    /// <param name="p_time">Duration in seconds.</param>
    /// <param name="p_outroType">How the tile disappears.</param>
    /// <param name="p_disableTileAfterAnimation">Whether to return the tile to the pool afterwards.</param>
    public void OutroAnimation(float p_time, E_StoneOutroType p_outroType, bool p_disableTileAfterAnimation)
    {
        SetLayerNameAndOrder(StoneAnimations, SortingLayer);
        _gaps?.HideAllCorners();
        StopShaking();
        spritesContainer.LocalScale = Vector2.One;
        Tween outro = p_outroType == E_StoneOutroType.scale
            ? spritesContainer.ScaleTo(0, p_time).Ease(Ease.InSine)
            : spritesContainer.MoveYTo(p_outroType == E_StoneOutroType.up ? 15 : -15, p_time).Ease(Ease.OutBounce);
        outro.OnComplete(() =>
        {
            SetLayerNameAndOrder(Stones, SortingLayer);
            spritesContainer.Active = false;
            if (p_disableTileAfterAnimation)
                TilePool.Instance.RecycleObject(this);
        });
    }

    /// <summary>Moves the tile away from the centre of the view and back, while its type changes.</summary>
    public IEnumerator<Wait> C_ShuffleAnimation(float time)
    {
        _gaps?.HideAllCorners();
        StopShaking();
        Drawn = true;
        var at = spritesContainer.Position;
        // Perspective: lower layers are further away, and move less.
        var way = at / MathF.Sqrt(at.LengthSquared() + MathF.Pow(30 - 2 * TileLayer, 2));
        App.Tweens.Sequence()
            .Append(spritesContainer.MoveLocalTo(10 * way, time).Ease(Ease.OutQuad)).Join(spritesContainer.ScaleTo(1.2f, time).Ease(Ease.OutQuad))
            .Append(spritesContainer.MoveLocalTo(Vector2.Zero, time / 2).Ease(Ease.InQuad)).Join(spritesContainer.ScaleTo(1, time / 2).Ease(Ease.InQuad))
            .Append(spritesContainer.PunchPosition(-0.2f * way, 0.2f, 5, 0.5f)).Join(spritesContainer.PunchScale(-0.2f, 0.2f, 5, 0.5f));
        yield return Wait.Seconds(time * 1.95f);
        Drawn = !IsCompletelyCovered;
        UpdateFillGapCorners();
    }

    /// <summary>Undoes a pick: the tile flies back to its place, even if the board was resized since.</summary>
    public IEnumerator<Wait> C_Restore()
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_undo);
        animableTile.RestoreParentAndAnimablePositions();
        LieBack();
        _gaps?.HideAllCorners();
        _tileIsSelected = false;
        ShowSprites();
        TileRestored.Raise();
        yield return Wait.For(animableTile.ReturnTileToBoard());
        // Stop if the tile has been picked again in the meantime.
        if (!Active || animableTile.isBeingAnimatedFloatingOrFlying)
            yield break;
        SetLayerNameAndOrder(Stones, SortingLayer);
        UpdateFillGapCorners();
    }
}
