using System.Numerics;
using Morvane.Rules;
using SkiaSharp;

namespace Morvane.Game;

/// <summary>
/// Fills the gaps that rounded corners leave between a tile and its northern neighbour, using the colour of the tiles. Only for one A/B test group.
/// </summary>
public sealed class FillingGapsController : Visual
{
    /// <summary>
    /// Size of the gap on each side of the tiles. It begins where the neighbour's lower corner starts to curve, and ends where this tile has its full
    /// width.
    /// </summary>
    private const float GapWidth = 0.05f, GapHeight = 0.2f;

    /// <summary>Distance from the upper end of the gap to the upper edge of this tile.</summary>
    private const float GapHeightAboveTile = 0.07f;

    /// <summary>Width of the transparent edge of the tiles' pictures. The filling must not cover it, otherwise it would be wider than the tiles.</summary>
    private const float TransparentEdge = 0.004f;

    /// <summary>True while the filling is visible or fading in.</summary>
    private bool _shown;

    public FillingGapsController() => Color = Color.Clear;

    public override Box Bounds => Box.FromCentre(Vector2.Zero, MorvaneTile.Size);

    private static Color GapColor => ContentPacksManager.Instance.ActiveTileset switch
    {
        E_TilesetName.mahjong => Color.FromHex("#5DA97F"),
        E_TilesetName.country => Color.FromHex("#7BA6CC"),
        E_TilesetName.animals => Color.FromHex("#8DB877"),
        E_TilesetName.candy => Color.FromHex("#DE97A4"),
        E_TilesetName.sealife => Color.FromHex("#7DB4BC"),
        _ => Color.FromHex("#D6A56B"),
    };

    public void UpdateNorthCorners(bool hasATileOnNorth, bool instant = false)
    {
        if (_shown == hasATileOnNorth)
            return;
        _shown = hasATileOnNorth;
        App.Tweens.Kill(this);
        var color = _shown ? GapColor : Color.WithAlpha(0);
        if (instant)
            Color = color;
        else
            this.ColorTo(color, _shown ? 0.5f : 0.1f).SetEase(Ease.Linear);
    }

    /// <summary>Changes the colour to match a new tileset.</summary>
    public void Recolor()
    {
        App.Tweens.Kill(this);
        Color = GapColor.WithAlpha(_shown ? 1 : 0);
    }

    public void HideAllCorners() => UpdateNorthCorners(false, instant: true);

    protected override void Draw(Painter painter)
    {
        var box = Bounds.SkiaRect;
        var top = box.Top - GapHeightAboveTile;
        painter.DrawBox(SKRect.Create(box.Left + TransparentEdge, top, GapWidth, GapHeight), Color);
        painter.DrawBox(SKRect.Create(box.Right - TransparentEdge - GapWidth, top, GapWidth, GapHeight), Color);
    }
}
