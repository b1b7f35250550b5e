namespace Morvane.Game;

/// <summary>Crown in a <see cref="CrownStrip"/>. It grows and brightens when it is highlighted.</summary>
public sealed class GoldenTileTournamentCrown : Behaviour
{
    private const float HighlightScaleIncrease = 0.35f, MinBrightness = 0.6f;

    private UIRect _floatingRect = null!;
    private bool _isWon;
    private SeasonPicture _picture = null!;

    /// <summary>Strength of the highlight on this crown: 1 if it is highlighted, 0 if another crown is, and in between while the highlight moves.</summary>
    public float HighlightStrength { get; private set; } = -1;

    public Image crownImage { get; private set; } = null!;

    protected override void OnCreated()
    {
        _floatingRect = Rect.AddRect("Float").Fill();
        crownImage = _floatingRect.AddImage(null).Fill();
        crownImage.KeepsAspectRatio = true;
        _picture = crownImage.Object.Add<SeasonPicture>();
    }

    protected override void OnEnabled() => _floatingRect.MoveAnchoredYTo(12, 1.2f).From(0).SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo).SetTarget(this);

    protected override void OnDisabled() => App.Tweens.Kill(this);

    public void SetCrown(string season, int level) => _picture.Show(season, $"{level}");

    /// <summary>Makes the crown jump when the player wins it.</summary>
    public void JumpAnimation() =>
        Rect.MoveAnchoredYTo(40, 0.4f).SetRelative().SetEase(Ease.OutSine).SetLoops(2, LoopMode.YoYo).SetId($"{Object.Id}_jump_movement");

    /// <param name="strength">1 if this crown is highlighted. Falls to 0 while the highlight moves to the next crown, and below 0 beyond that.</param>
    /// <param name="isWon">Whether the player has won the crown. Won crowns are as bright as the highlighted one.</param>
    public void SetHighlight(float strength, bool isWon)
    {
        strength = Math.Clamp(strength, 0, 1);
        // Change the highlight slowly near 0 and 1, and faster in between.
        strength *= strength * (3 - 2 * strength);
        if (strength == HighlightStrength && isWon == _isWon)
            return;
        HighlightStrength = strength;
        _isWon = isWon;
        Rect.LocalScale = new(1 + HighlightScaleIncrease * strength);
        var brightness = isWon ? 1 : MinBrightness + (1 - MinBrightness) * strength;
        crownImage.Color = new Color(brightness, brightness, brightness);
    }
}
