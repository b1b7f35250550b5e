using System.Numerics;

namespace Morvane.Game;

/// <summary>Shows a player's wisdom, the points earned in levels. The rounded background is as wide as the number needs.</summary>
/// <param name="margin">Width of the background in addition to the number.</param>
/// <param name="size">Font size of the number.</param>
public sealed class WisdomBadge(float margin, float size) : Behaviour
{
    private static readonly Color OwnGround = Color.Hex("#DDF4E6"), OwnRim = Color.Hex("#8FCBAA"), OwnInk = Color.Hex("#1C6B4F"),
        Ground = Color.Hex("#F3EAFB"), Rim = Color.Hex("#D9C4EE"), Ink = Color.Hex("#6B3F86");

    private Image _pill = null!;
    private Label _amount = null!;

    protected override void OnCreated()
    {
        var height = Rect.Height;
        _pill = Rect.AddBox(Ground, height / 2).Fill();
        _pill.Border = 3;
        Rect.AddPicture(Picture.wisdom).Centred(0.37f * margin, height / 2, 0.9f * height, 0.9f * height).With(sign => sign.KeepAspect = true);
        _amount = Rect.AddLabel("", Look.Text).With(label => (label.Size, label.Weight, label.Wrap) = (size, Weight.Black, false));
        _amount.At(0.68f * margin, 0, 400, height).Align = Align.Left;
    }

    /// <summary>Shows a number, and resizes the background to fit it. <see cref="UIRect.Grip"/> decides which end stays in place.</summary>
    public void Show(int wisdom, bool isSelf)
    {
        _amount.Text = Notation.SpacedNumber(wisdom);
        (_pill.Color, _pill.BorderColor, _amount.Color) = isSelf ? (OwnGround, OwnRim, OwnInk) : (Ground, Rim, Ink);
        Rect.Resize(new Vector2(_amount.Measure().X + margin, Rect.Height));
    }
}
