using System.Numerics;

namespace Morvane.Game;

/// <summary>Shows a player's wisdom (points earned in levels) on a rounded background, which adapts its width to the number.</summary>
/// <param name="padding">How much wider the background is than the number.</param>
/// <param name="fontSize">Font size of the number.</param>
public sealed class WisdomBadge(float padding, float fontSize) : Behaviour
{
    private static readonly Color
        OwnBackgroundColor = Color.FromHex("#DDF4E6"), OwnBorderColor = Color.FromHex("#8FCBAA"), OwnTextColor = Color.FromHex("#1C6B4F"),
        BackgroundColor = Color.FromHex("#F3EAFB"), BorderColor = Color.FromHex("#D9C4EE"), TextColor = Color.FromHex("#6B3F86");

    private Image _background = null!;
    private Label _amountLabel = null!;

    protected override void OnCreated()
    {
        var height = Rect.Height;
        _background = Rect.AddBox(BackgroundColor, height / 2).Fill();
        _background.BorderWidth = 3;
        var icon = Rect.AddPicture(Picture.wisdom).Centred(0.37f * padding, height / 2, 0.9f * height, 0.9f * height);
        icon.KeepsAspectRatio = true;
        _amountLabel = Rect.AddLabel("", Theme.StyleText).At(0.68f * padding, 0, 400, height);
        _amountLabel.FontSize = fontSize;
        _amountLabel.Weight = FontWeight.Black;
        _amountLabel.WordWrap = false;
        _amountLabel.Align = Align.Left;
    }

    /// <summary>
    /// Shows the number, and resizes the background to fit it. <see cref="UIRect.ResizePivot"/> determines which end stays in place.
    /// </summary>
    public void Show(int wisdom, bool isSelf)
    {
        _amountLabel.Text = Notation.SpacedNumber(wisdom);
        _amountLabel.Color = isSelf ? OwnTextColor : TextColor;
        _background.Color = isSelf ? OwnBackgroundColor : BackgroundColor;
        _background.BorderColor = isSelf ? OwnBorderColor : BorderColor;
        Rect.Resize(new Vector2(_amountLabel.Measure().X + padding, Rect.Height));
    }
}
