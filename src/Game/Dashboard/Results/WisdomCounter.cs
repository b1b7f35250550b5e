using System.Numerics;

namespace Morvane.Game;

/// <summary>The player's wisdom points on a result screen. The number counts up to the new value.</summary>
public sealed class WisdomCounter : Behaviour
{
    private const float CountUpDuration = 0.6f;

    private const float Width = 1050, CentreX = Width / 2;
    private const float EnlargedScale = 1.2f, GlowScale = 1.1f;

    /// <summary>Maximum width of the number, including <see cref="_gainBadge"/>.</summary>
    private const float MaxNumberWidth = 868;

    private const float GainBadgeWidth = 176;

    /// <summary>Distance between the number and <see cref="_gainBadge"/>.</summary>
    private const float GainBadgeGap = 28;

    private RollingNumber _rollingNumber = null!;
    private UIRect _icon = null!, _glow = null!;

    /// <summary>Badge to the right of the number, which shows the gained points.</summary>
    private UIRect _gainBadge = null!;
    private Label _gainLabel = null!;
    private int _previousWisdomValue, _newWisdomValue;
    private bool _isShrunk;

    /// <summary>Scale of the number before it is enlarged. Set it before <see cref="Init"/>.</summary>
    public float BaseScale { get; set; } = 1;

    private int GainedPoints => _newWisdomValue - _previousWisdomValue;

    /// <summary>Number of wisdom points that the counter displays. Lower than the player's real number until the counter has counted up.</summary>
    public int DisplayedPoints => (int)_rollingNumber.Value;

    protected override void OnCreated()
    {
        Rect.Sized(Width, 300);
        var glow = Rect.AddPicture(Picture.glow).Sized(1000, 460);
        glow.Color = Color.FromHex("#FFE9A8");
        _glow = glow.Rect;
        var heading = Rect.AddRow(spacing: 24).At(0, 0, Width, 88);
        _icon = heading.AddPicture(Picture.wisdom).Sized(88, 88).Rect;
        heading.AddLabel(Text("wisdom_upper"), StyleHeading);

        var numberRect = Rect.AddRect("Number");
        numberRect.Pivot = new(0.5f, 1);
        _rollingNumber = numberRect.Add(new RollingNumber()).Centred(CentreX, 96 + RollingNumber.Height / 2);
        _gainBadge = numberRect.AddPicture(Theme.Gold.ButtonPicture).Sized(GainBadgeWidth, 101)
            .Centred(numberRect.Width + GainBadgeGap + GainBadgeWidth / 2, 92).Pin(Side.Right).Rect;
        _gainLabel = _gainBadge.AddLabel("").StyleForColor(Theme.Gold, 58).Fill(new Edges(16, 0, 16, 9));
    }

    private static void StyleHeading(Label label)
    {
        label.FontSize = 52;
        label.Weight = FontWeight.Black;
        label.Color = Theme.SoftInk;
        label.LetterSpacing = 0.11f;
    }

    /// <summary>Hides all elements, and reads the wisdom points from before and after the level.</summary>
    /// <param name="isLevelReplay">Whether the level had been completed before.</param>
    /// <param name="showsIcon">Whether to show the wisdom icon. Not needed if another element of the screen contains it.</param>
    public void Init(bool isLevelReplay, bool showsIcon)
    {
        _icon.Active = showsIcon;
        _isShrunk = false;
        _glow.Centred(CentreX, 96 + EnlargedScale * BaseScale * RollingNumber.Height / 2);
        App.Tweens.Kill(this);
        _newWisdomValue = Inventory.Wisdom;
        _previousWisdomValue = isLevelReplay ? _newWisdomValue : Inventory.previousWisdom;
        _rollingNumber.MaxExpectedValue = _previousWisdomValue;
        _rollingNumber.Value = _previousWisdomValue;
        _gainLabel.Text = $"+{Notation.SpacedNumber(GainedPoints)}";
        Rect.LocalScale = default;
        _glow.LocalScale = default;
        _gainBadge.LocalScale = default;
        _rollingNumber.Rect.LocalScale = new(GetFittingScale(BaseScale, 0));
        _rollingNumber.Rect.AnchoredPosition = _rollingNumber.Rect.AnchoredPosition with { X = CentreX };
    }

    /// <summary>Reduces the scale for long numbers, so that they don't become wider than the elements below.</summary>
    /// <param name="reservedWidth">Width to keep free beside the number, before scaling.</param>
    private float GetFittingScale(float desiredScale, float reservedWidth) =>
        MathF.Min(desiredScale, MaxNumberWidth / (_rollingNumber.Rect.Width + reservedWidth));

    public void AnimateIn(Curve ease)
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_result_wisdom_appears);
        Rect.ScaleTo(1, 0.3f).SetEase(ease).SetTarget(this);
    }

    /// <summary>Enlarges the number. If the player has gained wisdom points, also counts up to the new value.</summary>
    public void AnimateGain(Curve ease)
    {
        MakeRoomForNewDigits();
        Enlarge(ease);
        if (GainedPoints <= 0)
            return;
        AudioManager.Instance?.PlayWisdomIncreaseSound(GainedPoints);
        UpdateWisdomValue();
    }

    /// <summary>Widens the number to its final width, and keeps its digits in place. Otherwise, they would jump when the number gets longer.</summary>
    private void MakeRoomForNewDigits()
    {
        var number = _rollingNumber.Rect;
        var previousWidth = number.Width;
        _rollingNumber.MaxExpectedValue = _newWisdomValue;
        var addedWidth = number.LocalScale.X * (number.Width - previousWidth);
        number.AnchoredPosition -= new Vector2(addedWidth / 2, 0);
    }

    private void Enlarge(Curve ease)
    {
        var reservedWidth = GainedPoints > 0 ? GainBadgeGap + GainBadgeWidth : 0;
        var enlargedScale = GetFittingScale(EnlargedScale * BaseScale, reservedWidth);
        _rollingNumber.Rect.ScaleTo(enlargedScale, CountUpDuration).SetEase(ease).SetTarget(this);
        _rollingNumber.Rect.MoveAnchoredXTo(CentreX - enlargedScale * reservedWidth / 2, CountUpDuration / 2).SetEase(Ease.OutCubic).SetTarget(this);
        _glow.ScaleTo(GlowScale, CountUpDuration).SetEase(ease).SetTarget(this);
        if (GainedPoints > 0)
            _gainBadge.ScaleTo(1, CountUpDuration / 2).SetDelay(CountUpDuration / 3).SetEase(Ease.OutBack).SetTarget(this);
    }

    private void UpdateWisdomValue()
    {
        var from = _previousWisdomValue;
        var gained = GainedPoints;
        App.Tweens.AnimateValue(0, 1, CountUpDuration, part =>
        {
            _rollingNumber.Value = from + (double)part * gained;
            if (Settings.vibrations)
                App.Device.Vibrate(Haptic.Selection);
        }).SetTarget(this);
    }

    /// <summary>Skips the animation, and shows the final number at its full size. Does nothing after <see cref="Shrink"/>.</summary>
    /// <param name="ease">Curve of the skipped animation.</param>
    public void ShowFinalState(Curve ease)
    {
        if (_isShrunk)
            return;
        App.Tweens.Kill(this);
        Rect.LocalScale = new(1);
        _rollingNumber.Value = _newWisdomValue;
        Enlarge(ease);
        App.Tweens.Kill(this, complete: true);
    }

    /// <summary>Shrinks the number back to its size before <see cref="AnimateGain"/>, to make room for a gift below.</summary>
    public void Shrink()
    {
        _isShrunk = true;
        App.Tweens.Kill(this, complete: true);
        _rollingNumber.Rect.ScaleTo(GetFittingScale(BaseScale, 0), 0.3f).SetEase(Ease.OutCubic).SetTarget(this);
        _rollingNumber.Rect.MoveAnchoredXTo(CentreX, 0.3f).SetEase(Ease.OutCubic).SetTarget(this);
        _gainBadge.ScaleTo(0, 0.2f).SetTarget(this);
        _glow.ScaleTo(0, 0.2f).SetTarget(this);
    }
}
