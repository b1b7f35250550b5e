using System.Runtime.InteropServices;
using HarfBuzzSharp;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>One weight of a typeface, open for shaping and for drawing.</summary>
internal sealed class Face : IDisposable
{
    private readonly HarfBuzzSharp.Font _shaper;

    /// <param name="thicken">Draw it bolder than it is, for a typeface that has no bold.</param>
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

    /// <summary>What 1 means in a shaped buffer, as a part of the font size.</summary>
    public float Unit { get; }

    public bool Has(int rune) => _shaper.TryGetNominalGlyph(rune, out _);

    /// <summary>Turns the buffer's characters into glyphs.</summary>
    public void Shape(HarfBuzzSharp.Buffer buffer, Feature[] features) => _shaper.Shape(buffer, features);

    /// <summary>The shaper keeps its tables until it is told to let go; the drawing library cleans up by itself.</summary>
    public void Dispose() => _shaper.Dispose();

    /// <summary>Only the few tables that shaping needs are read: some typefaces are a hundred megabytes large.</summary>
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
