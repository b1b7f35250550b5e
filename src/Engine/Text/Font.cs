using SkiaSharp;

namespace Morvane.Engine;

public enum FontWeight { Regular = 400, Medium = 500, Bold = 700, Black = 900 }

/// <summary>A typeface with its weights. Each weight is loaded when a text first needs it.</summary>
public sealed class Font : IDisposable
{
    private readonly List<(int FontWeight, Func<SKTypeface?> Open)> _sources = [];
    private readonly Dictionary<FontWeight, FontFace?> _faces = [];

    internal Font(string name) => Name = name;

    public string Name { get; }

    /// <summary>Loads a typeface from a single file, from which all weights are derived.</summary>
    public static Font Load(string name, Stream file)
    {
        using var data = SKData.Create(file);
        var typeface = SKTypeface.FromData(data) ?? throw new InvalidDataException($"{name} isn't a font");
        return new Font(name).AddSource(typeface.FontWeight, () => typeface);
    }

    internal Font AddSource(int weight, Func<SKTypeface?> open)
    {
        _sources.Add((weight, open));
        return this;
    }

    internal FontFace? GetFace(FontWeight weight)
    {
        if (_faces.TryGetValue(weight, out var face))
            return face;
        if (_sources.MinBy(source => Math.Abs(source.FontWeight - (int)weight)).Open() is { } typeface)
            face = CreateVariation(typeface, weight) is { } varied ? new FontFace(varied)
                : new FontFace(typeface, embolden: weight >= FontWeight.Bold && typeface.FontWeight < 600);
        return _faces[weight] = face;
    }

    /// <summary>Frees the memory of all weights. A weight is loaded again if a text still needs it.</summary>
    public void Dispose()
    {
        foreach (var face in _faces.Values)
            face?.Dispose();
        _faces.Clear();
    }

    /// <summary>Returns a variable font's typeface for a weight, or null if the font has no variable weight.</summary>
    private static SKTypeface? CreateVariation(SKTypeface typeface, FontWeight weight)
    {
        if (typeface.VariationDesignParameterCount > 0)
            foreach (var axis in typeface.VariationDesignParameters)
                if (axis.Tag == SKFourByteTag.Parse("wght"))
                    return typeface.Clone([new() { Axis = axis.Tag, Value = Math.Clamp((int)weight, axis.Min, axis.Max) }]);
        return null;
    }
}
