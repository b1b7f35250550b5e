namespace Morvane.Game;

/// <summary>One of the game's colours, as a plain colour and as the material of buttons and ribbons.</summary>
/// <param name="Face">The colour itself.</param>
/// <param name="Edge">Its lower edge, and the shadow of white letters on it.</param>
/// <param name="Letters">What is written on it.</param>
/// <param name="Pebble">A button with round ends, at any width and height.</param>
/// <param name="Slab">A button with round corners, for rows and tall ones.</param>
/// <param name="Round">A round button.</param>
public sealed record Tone(Color Face, Color Edge, Color Letters, Picture Pebble, Picture Slab, Picture? Round = null, Picture? Ribbon = null)
{
    public static implicit operator Color(Tone tone) => tone.Face;
}
