namespace Morvane.Game;

/// <summary>A colour of the game, with the pictures of buttons and ribbons in that colour.</summary>
/// <param name="Face">Main colour.</param>
/// <param name="Edge">Colour of the lower edge, and of the shadow below white letters.</param>
/// <param name="Letters">Colour of text on an element in this colour.</param>
/// <param name="Pebble">Picture of a button with round ends, for any width and height.</param>
/// <param name="Slab">Picture of a button with rounded corners, for rows of a list and for high buttons.</param>
/// <param name="Round">Picture of a round button.</param>
public sealed record Tone(Color Face, Color Edge, Color Letters, Picture Pebble, Picture Slab, Picture? Round = null, Picture? Ribbon = null)
{
    public static implicit operator Color(Tone tone) => tone.Face;
}
