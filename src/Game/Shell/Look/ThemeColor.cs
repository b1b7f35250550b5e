namespace Morvane.Game;

/// <summary>A colour of the game, with the pictures of buttons and ribbons in that colour.</summary>
/// <param name="MainColor">Main colour.</param>
/// <param name="EdgeColor">Colour of the lower edge, and of the shadow below white letters.</param>
/// <param name="TextColor">Colour of text on an element in this colour.</param>
/// <param name="ButtonPicture">Picture of a button with round ends, for any width and height.</param>
/// <param name="RowButtonPicture">Picture of a button with rounded corners, for rows of a list and for high buttons.</param>
/// <param name="RoundButtonPicture">Picture of a round button.</param>
public sealed record ThemeColor(Color MainColor, Color EdgeColor, Color TextColor,
    Picture ButtonPicture, Picture RowButtonPicture, Picture? RoundButtonPicture = null, Picture? RibbonPicture = null)
{
    public static implicit operator Color(ThemeColor tone) => tone.MainColor;
}
