namespace Morvane.Game;

/// <summary>The player's wisdom points on a result screen. The number counts up to the new value.</summary>
public sealed class WisdomCount : Behaviour
{
    private const float CountTime = 0.6f, Growth = 1.2f, GlowGrowth = 1.1f, Width = 1050, Middle = Width / 2, Room = 868, GainWidth = 176, GainGap = 28;

    private RollingNumber _number = null!;
    private UIRect _sign = null!, _gain = null!, _glow = null!;
    private Label _gainLabel = null!;
    private int _previousWisdomValue, _newWisdomValue;
    private bool _hasSteppedBack;

    /// <summary>Scale of the number before it is enlarged.</summary>
    public float Size { get; set; } = 1;

    private int Gained => _newWisdomValue - _previousWisdomValue;

    /// <summary>Number that is currently visible.</summary>
    public int Shown => (int)_number.Value;

    protected override void OnCreated()
    {
        Rect.Sized(Width, 300);
        _glow = Rect.AddPicture(Picture.glow).With(glow => glow.Color = Color.Hex("#FFE9A8")).Sized(1000, 460).Rect;
        var heading = Rect.AddRow(spacing: 24).At(0, 0, Width, 88);
        _sign = heading.AddPicture(Picture.wisdom).Sized(88, 88).Rect;
        heading.AddLabel(Text("wisdom_upper"), Heading);

        var place = Rect.AddRect("Number");
        place.Pivot = new(0.5f, 1);
        _number = place.Add(new RollingNumber()).Centred(Middle, 96 + RollingNumber.Height / 2);
        _gain = place.AddPicture(Look.Gold.Pebble).Sized(GainWidth, 101).Centred(place.Width + GainGap + GainWidth / 2, 92).Pin(Side.Right).Rect;
        _gainLabel = _gain.AddLabel("").On(Look.Gold, 58).Fill(new Edges(16, 0, 16, 9));
    }

    private static void Heading(Label label) =>
        (label.Size, label.Weight, label.Color, label.LetterSpacing) = (52, Weight.Black, Look.SoftInk, 0.11f);

    /// <summary>Hides all elements, and reads the wisdom points from before and after the level.</summary>
    /// <param name="replayed">Whether the level had been completed before.</param>
    /// <param name="sign">Whether to show the wisdom icon. Not needed if another element of the screen contains it.</param>
    public void Init(bool replayed, bool sign)
    {
        (_sign.Active, _hasSteppedBack) = (sign, false);
        _glow.Centred(Middle, 96 + Growth * Size * RollingNumber.Height / 2);
        App.Tweens.Kill(this);
        _newWisdomValue = Inventory.Wisdom;
        _previousWisdomValue = replayed ? _newWisdomValue : Inventory.previousWisdom;
        _number.Value = _previousWisdomValue;
        _gainLabel.Text = $"+{Notation.SpacedNumber(Gained)}";
        Rect.LocalScale = _glow.LocalScale = _gain.LocalScale = default;
        _number.Rect.LocalScale = new(SizeFor(Size, 0));
        _number.Rect.AnchoredPosition = _number.Rect.AnchoredPosition with { X = Middle };
    }

    /// <summary>Returns the wanted scale, or less for long numbers, which must not be wider than the elements below.</summary>
    private float SizeFor(float wanted, float beside) => MathF.Min(wanted, Room / (_number.Rect.Width + beside));

    public void Appear(Curve ease)
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_result_wisdom_appears);
        Rect.ScaleTo(1, 0.3f).Ease(ease).On(this);
    }

    /// <summary>Enlarges the number. If the player has gained wisdom points, also counts up to the new value.</summary>
    public void Grow(Curve ease)
    {
        Swell(ease);
        if (Gained <= 0)
            return;
        AudioManager.Instance?.PlayWisdomIncreaseSound(Gained);
        UpdateWisdomValue();
    }

    private void Swell(Curve ease)
    {
        var beside = Gained > 0 ? GainGap + GainWidth : 0;
        var grown = SizeFor(Growth * Size, beside);
        _number.Rect.ScaleTo(grown, CountTime).Ease(ease).On(this);
        _number.Rect.MoveAnchoredXTo(Middle - grown * beside / 2, CountTime / 2).Ease(Ease.OutCubic).On(this);
        _glow.ScaleTo(GlowGrowth, CountTime).Ease(ease).On(this);
        if (Gained > 0)
            _gain.ScaleTo(1, CountTime / 2).Delay(CountTime / 3).Ease(Ease.OutBack).On(this);
    }

    private void UpdateWisdomValue()
    {
        var (from, gained) = (_previousWisdomValue, Gained);
        App.Tweens.Value(0, 1, CountTime, part =>
        {
            _number.Value = from + (double)part * gained;
            if (Settings.vibrations)
                App.Device.Buzz(Haptic.Selection);
        }).On(this);
    }

    /// <summary>Shows the final state without an animation. Does nothing if the number has already made room for a gift.</summary>
    public void ShowAtOnce(Curve ease)
    {
        if (_hasSteppedBack)
            return;
        App.Tweens.Kill(this);
        Rect.LocalScale = new(1);
        _number.Value = _newWisdomValue;
        Swell(ease);
        App.Tweens.Kill(this, complete: true);
    }

    /// <summary>Shrinks the number again, to make room for a gift below.</summary>
    public void StepBack()
    {
        _hasSteppedBack = true;
        App.Tweens.Kill(this, complete: true);
        _number.Rect.ScaleTo(SizeFor(Size, 0), 0.3f).Ease(Ease.OutCubic).On(this);
        _number.Rect.MoveAnchoredXTo(Middle, 0.3f).Ease(Ease.OutCubic).On(this);
        _gain.ScaleTo(0, 0.2f).On(this);
        _glow.ScaleTo(0, 0.2f).On(this);
    }
}
