namespace Morvane.Game;

/// <summary>Highlights the tile under the mouse if it can be picked.</summary>
public sealed partial class MorvaneTile
{
    private static readonly Color Lit = new(1.14f, 1.12f, 1.08f);

    private bool CanBeTaken => !Resting && !_tileIsSelected && IsUncovered;

    public Cursor Cursor => CanBeTaken ? Cursor.Hand : Cursor.Arrow;

    public void Hover(bool over) => tileSprite.Tint = iconSprite.Tint = over && CanBeTaken ? Lit : Color.White;
}
