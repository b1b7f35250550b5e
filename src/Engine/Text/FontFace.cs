using System.Runtime.InteropServices;
using HarfBuzzSharp;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>One weight of a typeface, loaded for shaping and drawing text.</summary>
internal sealed class FontFace : IDisposable
{
    private readonly HarfBuzzSharp.Font _shapingFont;

    /// <param name="embolden">Whether to draw the glyphs bolder, because the typeface has no bold weight.</param>
    public FontFace(SKTypeface typeface, bool embolden = false)
    {
        Typeface = typeface;
        IsEmboldened = embolden;
        using var face = new HarfBuzzSharp.Face((_, tag) => ReadTable(typeface, tag));
        face.UnitsPerEm = Math.Max(typeface.UnitsPerEm, 1);
        FontUnitSize = 1f / face.UnitsPerEm;
        _shapingFont = new HarfBuzzSharp.Font(face);
        if (typeface.VariationDesignPositionCount > 0)
            _shapingFont.SetVariations([.. typeface.VariationDesignPosition.Select(at => new Variation { Tag = at.Axis, Value = at.Value })]);
    }

    public SKTypeface Typeface { get; }
    public bool IsEmboldened { get; }

    /// <summary>Length of a font unit relative to the font size. The shaper measures glyphs in font units.</summary>
    public float FontUnitSize { get; }

    public bool HasGlyph(int rune) => _shapingFont.TryGetNominalGlyph(rune, out _);

    /// <summary>Turns the buffer's characters into glyphs.</summary>
    public void Shape(HarfBuzzSharp.Buffer buffer, Feature[] features) => _shapingFont.Shape(buffer, features);

    /// <summary>Frees the font tables of the shaper. The <see cref="Typeface"/> is left to the garbage collector.</summary>
    public void Dispose() => _shapingFont.Dispose();

    /// <summary>Reads one table of the font file. The shaper needs only a few, and some files are as large as a hundred megabytes.</summary>
    private static Blob ReadTable(SKTypeface typeface, Tag tag)
    {
        var size = typeface.GetTableSize(tag);
        if (size <= 0)
            return Blob.Empty;
        var memory = Marshal.AllocHGlobal(size);
        if (typeface.TryGetTableData(tag, 0, size, memory))
            return new Blob(memory, size, MemoryMode.ReadOnly, () => Marshal.FreeHGlobal(memory));
        Marshal.FreeHGlobal(memory);
        return Blob.Empty;
    }
}
