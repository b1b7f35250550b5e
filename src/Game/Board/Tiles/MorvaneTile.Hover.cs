namespace Morvane.Game;

// Highlights the tile under the mouse if the player can pick it.
public sealed partial class MorvaneTile
{
    private static readonly Color HighlightTint = new(1.14f, 1.12f, 1.08f);

    private bool CanBePicked => !IsBlocked && !_tileIsSelected && IsUncovered;

    public Cursor Cursor => CanBePicked ? Cursor.Hand : Cursor.Arrow;

    public void OnHover(bool over)
    {
        var tint = over && CanBePicked ? HighlightTint : Color.White;
        tileSprite.Tint = tint;
        iconSprite.Tint = tint;
    }
}
