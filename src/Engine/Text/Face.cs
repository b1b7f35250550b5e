using System.Runtime.InteropServices;
using HarfBuzzSharp;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>One weight of a typeface, open for shaping and for drawing.</summary>
internal sealed class Face
{
    private readonly HarfBuzzSharp.Font _shaper;
    private readonly float _em;

    /// <param name="thicken">Draw it bolder than it is, for a typeface that has no bold.</param>
    public Face(SKTypeface typeface, bool thicken = false)
    {
        Typeface = typeface;
        Thicken = thicken;
        var face = new HarfBuzzSharp.Face((_, tag) => Table(typeface, tag));
        face.UnitsPerEm = Math.Max(typeface.UnitsPerEm, 1);
        _em = face.UnitsPerEm;
        _shaper = new HarfBuzzSharp.Font(face);
    }

    public SKTypeface Typeface { get; }
    public bool Thicken { get; }

    public bool Has(int rune) => _shaper.TryGetNominalGlyph(rune, out _);

    /// <summary>Turns the buffer's characters into glyphs; <paramref name="unit"/> makes parts of the size from their numbers.</summary>
    public void Shape(HarfBuzzSharp.Buffer buffer, Feature[] features, out float unit)
    {
        _shaper.Shape(buffer, features);
        unit = 1 / _em;
    }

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
