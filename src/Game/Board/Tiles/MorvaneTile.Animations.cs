using System.Numerics;

namespace Morvane.Game;

// Animations: intro, outro, shake, shuffle and undo.
public sealed partial class MorvaneTile
{
    public enum E_StoneOutroType { up, down, scale }

    /// <summary>Moment at which the tile first touches the board during its intro, as a fraction of the intro's duration.</summary>
    private const float IntroFractionAtLanding = 0.55f;

    private static readonly Curve _bounceCurve = new((0, 0), (IntroFractionAtLanding, 1), (0.75f, 1.05f), (1, 1));

    /// <summary>True from loading until the tile first touches the board. Until then, it doesn't shade other tiles.</summary>
    private bool _isInTheAir;

    /// <summary>True from loading until the tile's intro animation has ended. During this time, the player can't pick the tile.</summary>
    public bool IntroAnimRunning { get; private set; }

    /// <summary>Shakes the tile to show that it can't be picked.</summary>
    public void ShakeTileAnimation()
    {
        CompleteAnimation();
        ShowTilesBelow();
        spritesContainer.LocalPosition = new Vector2(-0.1f, 0);
        spritesContainer.MoveXTo(0, 1).SetEase(Ease.OutElastic).OnComplete(HideTilesBelow);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_errorShake);
    }

    /// <summary>Skips to the end of the current animation, even if it is the intro.</summary>
    private void CompleteAnimation()
    {
        App.Tweens.Kill(spritesContainer, complete: true);
        spritesContainer.LocalPosition = Vector2.Zero;
    }

    public void IntroAnimation(float duration)
    {
        if (!Active)
            return;
        IntroAnimRunning = true;
        _isInTheAir = true;
        SetLayerNameAndOrder(StoneAnimationsSortingLayer, SortingLayer);
        App.Tweens.Kill(spritesContainer);
        spritesContainer.Active = true;
        var isRain = Settings.introAnimation == E_TileIntroAnimation.TileRain;
        Tween intro = isRain ? FallOntoBoard(duration) : GrowOnBoard(duration);
        App.Tasks.RunDelayed(IntroFractionAtLanding * duration, OnLanded, Object);
        intro.OnComplete(() =>
        {
            SetLayerNameAndOrder(StonesSortingLayer, SortingLayer);
            IntroAnimRunning = false;
            OnLanded();
        });
    }

    private Tween FallOntoBoard(float duration)
    {
        spritesContainer.LocalPosition = new Vector2(0, 10);
        spritesContainer.LocalScale = Vector2.One;
        return spritesContainer.MoveYTo(0, duration).SetEase(_bounceCurve);
    }

    private Tween GrowOnBoard(float duration)
    {
        spritesContainer.LocalPosition = Vector2.Zero;
        spritesContainer.LocalScale = Vector2.Zero;
        return spritesContainer.ScaleTo(1, duration).SetEase(_bounceCurve);
    }

    /// <summary>Begins to shade the tiles below. Called when the tile first touches the board, and again at the end of its intro.</summary>
    private void OnLanded()
    {
        if (!_isInTheAir)
            return;
        _isInTheAir = false;
        UpdateOwnShadeAndShadesBelow(ShadeFadeDuration / 3);
    }

    /// <param name="p_time">Duration in seconds.</param>
    /// <param name="p_outroType">How the tile disappears.</param>
    /// <param name="p_disableTileAfterAnimation">Whether to return the tile to the pool after the animation.</param>
    public void OutroAnimation(float p_time, E_StoneOutroType p_outroType, bool p_disableTileAfterAnimation)
    {
        SetLayerNameAndOrder(StoneAnimationsSortingLayer, SortingLayer);
        _gapFiller?.HideAllCorners();
        CompleteAnimation();
        spritesContainer.LocalScale = Vector2.One;
        Tween outro = p_outroType switch
        {
            E_StoneOutroType.up => spritesContainer.MoveYTo(15, p_time).SetEase(Ease.OutBounce),
            E_StoneOutroType.down => spritesContainer.MoveYTo(-15, p_time).SetEase(Ease.OutBounce),
            _ => spritesContainer.ScaleTo(0, p_time).SetEase(Ease.InSine),
        };
        outro.OnComplete(() =>
        {
            SetLayerNameAndOrder(StonesSortingLayer, SortingLayer);
            spritesContainer.Active = false;
            if (p_disableTileAfterAnimation)
                TilePool.Instance.RecycleObject(this);
        });
    }

    /// <summary>Moves the tile away from the centre of the view and back, while its type changes.</summary>
    public IEnumerator<Wait> C_ShuffleAnimation(float duration)
    {
        _gapFiller?.HideAllCorners();
        CompleteAnimation();
        IsRendered = true;
        // Imitate perspective: lower layers are further away, and therefore move less.
        var position = spritesContainer.Position;
        var depth = 30 - 2 * TileLayer;
        var direction = position / MathF.Sqrt(position.LengthSquared() + MathF.Pow(depth, 2));
        App.Tweens.CreateSequence()
            .Append(spritesContainer.MoveLocalTo(10 * direction, duration).SetEase(Ease.OutQuad))
            .Join(spritesContainer.ScaleTo(1.2f, duration).SetEase(Ease.OutQuad))
            .Append(spritesContainer.MoveLocalTo(Vector2.Zero, duration / 2).SetEase(Ease.InQuad))
            .Join(spritesContainer.ScaleTo(1, duration / 2).SetEase(Ease.InQuad))
            .Append(spritesContainer.PunchPosition(-0.2f * direction, 0.2f, 5, 0.5f)).Join(spritesContainer.PunchScale(-0.2f, 0.2f, 5, 0.5f));
        yield return Wait.Seconds(duration * 1.95f);
        IsRendered = !IsCompletelyCovered;
        UpdateFillGapCorners();
    }

    /// <summary>Undoes a pick. The tile flies back to its place, even if the board has been resized in the meantime.</summary>
    public IEnumerator<Wait> C_Restore()
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_undo);
        animableTile.RestoreParentAndAnimablePositions();
        PutBackOnBoard();
        _gapFiller?.HideAllCorners();
        _tileIsSelected = false;
        ShowSprites();
        TileRestored.Raise();
        yield return Wait.For(animableTile.ReturnTileToBoard());
        // Stop if the tile has been picked again in the meantime.
        if (!Active || animableTile.isBeingAnimatedFloatingOrFlying)
            yield break;
        SetLayerNameAndOrder(StonesSortingLayer, SortingLayer);
        UpdateFillGapCorners();
    }
}
