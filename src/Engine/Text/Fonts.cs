using System.Collections.ObjectModel;
using System.Globalization;
using System.Numerics;
using System.Text;
using HarfBuzzSharp;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>All typefaces, by priority: <see cref="Main"/>, the <see cref="Fallbacks"/> in their order, and the installed ones.</summary>
public sealed partial class Fonts : IDisposable
{
    private readonly Shaper _shaper;
    private readonly MachineFonts _machine = new();
    private Func<string, Sprite?>? _inlineSprite;
    private string _language = "en";

    internal Fonts()
    {
        _shaper = new Shaper(this);
        Fallbacks = new FontList(Refresh);
        foreach (var weight in Enum.GetValues<Weight>())
            Main.With((int)weight, () => SKTypeface.FromFile(Path.Combine(AppContext.BaseDirectory, "fonts", $"Roboto-{weight}.ttf")));
    }

    public Font Main { get; } = new("Roboto");

    /// <summary>Searched in this order for characters that <see cref="Main"/> lacks. Changes to the list update all texts.</summary>
    public IList<Font> Fallbacks { get; }

    /// <summary>Function that returns the sprite for the name in a sprite tag; see <see cref="Markup"/>.</summary>
    public Func<string, Sprite?>? InlineSprite
    {
        get => _inlineSprite;
        set
        {
            _inlineSprite = value;
            Refresh();
        }
    }

    /// <summary>Whether a typeface installed on this machine has these characters. Thread-safe. The first call may take long.</summary>
    public bool MachineHas(string signs) => _machine.Find(signs, "") is not null;

    /// <summary>Whether to use the typefaces installed on the machine. If false, they are treated as missing.</summary>
    public bool UseMachine
    {
        get => _machine.InUse;
        set
        {
            _machine.InUse = value;
            Refresh();
        }
    }

    /// <summary>Culture name of the displayed language. Some characters depend on it, e.g. those that Chinese and Japanese share.</summary>
    public string Language
    {
        get => _language;
        set
        {
            _language = value;
            Shaping = new Language(value);
            Refresh();
        }
    }

    internal Language Shaping { get; private set; } = new("en");

    /// <summary>Incremented whenever all texts must be laid out again, e.g. after a change of typefaces.</summary>
    internal int Version { get; private set; } = 1;

    /// <summary>Raised whenever all texts must be laid out again, e.g. after a change of typefaces. Their size may change.</summary>
    public event Action? Changed;

    /// <summary>Lays out all texts again. Must be called if a sprite has been loaded after a text that contains it was displayed.</summary>
    public void Refresh()
    {
        Version++;
        Changed?.Invoke();
    }

    /// <summary>Finds an installed typeface for a script by its four-letter ISO code.</summary>
    public Font? FindForScript(string script) => script switch
    {
        "Arab" => _machine.Find("عربي", "ar"),
        "Beng" => _machine.Find("বাংলা", "bn"),
        "Deva" => _machine.Find("हिन्दी", "hi"),
        "Hans" => _machine.Find("简体中文", "zh-Hans"),
        "Hant" => _machine.Find("繁體中文", "zh-Hant"),
        "Hebr" => _machine.Find("עברית", "he"),
        "Jpan" => _machine.Find("日本語ひらカタ", "ja"),
        "Kore" => _machine.Find("한국어", "ko"),
        "Thai" => _machine.Find("ไทย", "th"),
        "Zsye" => _machine.Find("😀", "en"),
        _ => throw new ArgumentException($"The script {script} is not supported"),
    };

    /// <summary>Size of a text that is wrapped at <paramref name="width"/>.</summary>
    public Vector2 Measure(string text, TextStyle style, float width = float.PositiveInfinity) =>
        new TextLayout(Shape(text, style), style, new Vector2(width, float.PositiveInfinity)).Size;

    internal ShapedText Shape(string text, in TextStyle style) =>
        _shaper.Shape(Markup.Parse(text), style.Weight, style.LetterSpacing != 0);

    /// <summary>Finds the first typeface that has a letter with all its accents, or else one with the letter alone.</summary>
    /// <param name="near">Typeface of the preceding letter. Preferred to other installed typefaces, to avoid a mixture within a word.</param>
    internal Face? Pick(ReadOnlySpan<char> element, Weight weight, Face? near)
    {
        if (element is "\n")
            return null;
        if (Main.Get(weight) is { } main && Covers(main, element))
            return main;
        foreach (var font in Fallbacks)
            if (font.Get(weight) is { } face && Covers(face, element))
                return face;
        if (near is not null && Covers(near, element))
            return near;
        if (_machine.Find(element.ToString(), _language) is { } found)
            return found.Get(weight);
        // Show the letter without its accents rather than nothing.
        Rune.DecodeFromUtf16(element, out _, out var length);
        return length < element.Length ? Pick(element[..length], weight, near) : null;
    }

    private static bool Covers(Face face, ReadOnlySpan<char> element)
    {
        foreach (var rune in element.EnumerateRunes())
            if (!face.Has(rune.Value) && !IsUnseen(rune))
                return false;
        return true;
    }

    /// <summary>Whether a character is invisible, like joiners and variation selectors. Typefaces don't have to contain it.</summary>
    internal static bool IsUnseen(Rune rune) =>
        Rune.GetUnicodeCategory(rune) == UnicodeCategory.Format || rune.Value is >= 0xFE00 and <= 0xFE0F or 0x034F;

    public void Dispose()
    {
        Main.Dispose();
        foreach (var font in Fallbacks)
            font.Dispose();
        _machine.Dispose();
        _shaper.Dispose();
    }

    private sealed class FontList(Action changed) : Collection<Font>
    {
        protected override void InsertItem(int index, Font item)
        {
            base.InsertItem(index, item);
            changed();
        }

        protected override void SetItem(int index, Font item)
        {
            base.SetItem(index, item);
            changed();
        }

        protected override void RemoveItem(int index)
        {
            base.RemoveItem(index);
            changed();
        }

        protected override void ClearItems()
        {
            base.ClearItems();
            changed();
        }
    }
}
