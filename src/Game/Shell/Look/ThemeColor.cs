namespace Morvane.Game;

/// <summary>A colour of the user interface, with the pictures of buttons and ribbons in that colour.</summary>
/// <param name="MainColor">The colour itself, without light or shadow.</param>
/// <param name="EdgeColor">Colour of the lower edge, and of the shadow below white letters.</param>
/// <param name="TextColor">Colour of text on an element in this colour.</param>
/// <param name="ButtonPicture">Picture of a button with round ends, for any width and height.</param>
/// <param name="RowButtonPicture">Picture of a button with rounded corners, for rows of a list and for tall buttons.</param>
/// <param name="RoundButtonPicture">Picture of a round button. Null if there is none in this colour.</param>
/// <param name="RibbonPicture">Picture of a ribbon for titles. Null if there is none in this colour.</param>
public sealed record ThemeColor(Color MainColor, Color EdgeColor, Color TextColor,
    Picture ButtonPicture, Picture RowButtonPicture, Picture? RoundButtonPicture = null, Picture? RibbonPicture = null)
{
    public static implicit operator Color(ThemeColor color) => color.MainColor;
}
