using System.Runtime.InteropServices;
using HarfBuzzSharp;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>One weight of a typeface, loaded for shaping and drawing text.</summary>
internal sealed class Face : IDisposable
{
    private readonly HarfBuzzSharp.Font _shaper;

    /// <param name="thicken">Whether to embolden the glyphs, as the typeface has no bold weight.</param>
    public Face(SKTypeface typeface, bool thicken = false)
    {
        (Typeface, Thicken) = (typeface, thicken);
        using var face = new HarfBuzzSharp.Face((_, tag) => Table(typeface, tag));
        face.UnitsPerEm = Math.Max(typeface.UnitsPerEm, 1);
        Unit = 1f / face.UnitsPerEm;
        _shaper = new HarfBuzzSharp.Font(face);
        if (typeface.VariationDesignPositionCount > 0)
            _shaper.SetVariations([.. typeface.VariationDesignPosition.Select(at => new Variation { Tag = at.Axis, Value = at.Value })]);
    }

    public SKTypeface Typeface { get; }
    public bool Thicken { get; }

    /// <summary>Size of a font unit, in which the shaper measures glyphs, relative to the font size.</summary>
    public float Unit { get; }

    public bool Has(int rune) => _shaper.TryGetNominalGlyph(rune, out _);

    /// <summary>Turns the buffer's characters into glyphs.</summary>
    public void Shape(HarfBuzzSharp.Buffer buffer, Feature[] features) => _shaper.Shape(buffer, features);

    /// <summary>Frees the font tables of the shaper. The <see cref="Typeface"/> is left to the garbage collector.</summary>
    public void Dispose() => _shaper.Dispose();

    /// <summary>Reads one table of the font file. The shaper needs only a few, and some files have a size of a hundred megabytes.</summary>
    private static Blob Table(SKTypeface typeface, Tag tag)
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
