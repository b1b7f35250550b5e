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
    private readonly SystemFonts _systemFonts = new();
    private Func<string, Sprite?>? _findInlineSprite;
    private string _language = "en";

    internal Fonts()
    {
        _shaper = new Shaper(this);
        Fallbacks = new FontList(RefreshTexts);
        foreach (var weight in Enum.GetValues<FontWeight>())
            Main.AddSource((int)weight, () => SKTypeface.FromFile(Path.Combine(AppContext.BaseDirectory, "fonts", $"Roboto-{weight}.ttf")));
    }

    public Font Main { get; } = new("Roboto");

    /// <summary>Searched in this order for characters that <see cref="Main"/> lacks. Changes to the list update all texts.</summary>
    public IList<Font> Fallbacks { get; }

    /// <summary>Function that finds the sprite with the name given in a sprite tag; see <see cref="Markup"/>.</summary>
    public Func<string, Sprite?>? FindInlineSprite
    {
        get => _findInlineSprite;
        set
        {
            _findInlineSprite = value;
            RefreshTexts();
        }
    }

    /// <summary>Whether a typeface installed on this machine has these characters. Thread-safe. The first call may be slow.</summary>
    public bool HasSystemFontFor(string characters) => _systemFonts.Find(characters, "") is not null;

    /// <summary>Whether to use the typefaces installed on the machine. If false, they are treated as missing.</summary>
    public bool UseSystemFonts
    {
        get => _systemFonts.IsEnabled;
        set
        {
            _systemFonts.IsEnabled = value;
            RefreshTexts();
        }
    }

    /// <summary>Culture name of the displayed language. Some characters look different in each language, e.g. those that Chinese and Japanese share.</summary>
    public string Language
    {
        get => _language;
        set
        {
            _language = value;
            ShapingLanguage = new Language(value);
            RefreshTexts();
        }
    }

    internal Language ShapingLanguage { get; private set; } = new("en");

    /// <summary>Incremented whenever all texts must be laid out again, e.g. after a change of typefaces.</summary>
    internal int Version { get; private set; } = 1;

    /// <summary>Raised when all texts must be laid out again, e.g. after a change of typefaces. Texts may then need more or less space.</summary>
    public event Action? Changed;

    /// <summary>Lays out all texts again. Must be called after loading a sprite that is used in a displayed text.</summary>
    public void RefreshTexts()
    {
        Version++;
        Changed?.Invoke();
    }

    /// <summary>Finds an installed typeface for a script by the script's four-letter ISO code. Returns null if there is none.</summary>
    public Font? FindForScript(string script) => script switch
    {
        "Arab" => _systemFonts.Find("عربي", "ar"),
        "Beng" => _systemFonts.Find("বাংলা", "bn"),
        "Deva" => _systemFonts.Find("हिन्दी", "hi"),
        "Hans" => _systemFonts.Find("简体中文", "zh-Hans"),
        "Hant" => _systemFonts.Find("繁體中文", "zh-Hant"),
        "Hebr" => _systemFonts.Find("עברית", "he"),
        "Jpan" => _systemFonts.Find("日本語ひらカタ", "ja"),
        "Kore" => _systemFonts.Find("한국어", "ko"),
        "Thai" => _systemFonts.Find("ไทย", "th"),
        "Zsye" => _systemFonts.Find("😀", "en"),
        _ => throw new ArgumentException($"The script {script} is not supported"),
    };

    /// <summary>Size of a text that is wrapped at <paramref name="width"/>.</summary>
    public Vector2 Measure(string text, TextStyle style, float width = float.PositiveInfinity) =>
        new TextLayout(Shape(text, style), style, new Vector2(width, float.PositiveInfinity)).Size;

    internal ShapedText Shape(string text, in TextStyle style) =>
        _shaper.Shape(Markup.Parse(text), style.Weight, style.LetterSpacing != 0);

    /// <summary>Finds the first typeface that has a letter with all its accents, or else a typeface that has the letter alone.</summary>
    /// <param name="precedingFace">Typeface of the preceding letter. Preferred to other installed typefaces, to keep a word in one typeface.</param>
    internal FontFace? FindFace(ReadOnlySpan<char> textElement, FontWeight weight, FontFace? precedingFace)
    {
        if (textElement is "\n")
            return null;
        if (Main.GetFace(weight) is { } main && HasGlyphs(main, textElement))
            return main;
        foreach (var font in Fallbacks)
            if (font.GetFace(weight) is { } face && HasGlyphs(face, textElement))
                return face;
        if (precedingFace is not null && HasGlyphs(precedingFace, textElement))
            return precedingFace;
        // The search checks only the regular weight. Use that if the requested weight lacks the character, as bold weights often do.
        if (_systemFonts.Find(textElement.ToString(), _language) is { } found)
            return found.GetFace(weight) is { } face && HasGlyphs(face, textElement) ? face : found.GetFace(FontWeight.Regular);
        // Show the letter without its accents rather than nothing.
        Rune.DecodeFromUtf16(textElement, out _, out var length);
        return length < textElement.Length ? FindFace(textElement[..length], weight, precedingFace) : null;
    }

    private static bool HasGlyphs(FontFace face, ReadOnlySpan<char> textElement)
    {
        foreach (var rune in textElement.EnumerateRunes())
            if (!face.HasGlyph(rune.Value) && !IsInvisible(rune))
                return false;
        return true;
    }

    /// <summary>Whether a character is invisible, like joiners and variation selectors. Typefaces don't have to contain it.</summary>
    internal static bool IsInvisible(Rune rune) =>
        Rune.GetUnicodeCategory(rune) == UnicodeCategory.Format || rune.Value is >= 0xFE00 and <= 0xFE0F or 0x034F;

    public void Dispose()
    {
        Main.Dispose();
        foreach (var font in Fallbacks)
            font.Dispose();
        _systemFonts.Dispose();
        _shaper.Dispose();
    }

    private sealed class FontList(Action onChanged) : Collection<Font>
    {
        protected override void InsertItem(int index, Font item)
        {
            base.InsertItem(index, item);
            onChanged();
        }

        protected override void SetItem(int index, Font item)
        {
            base.SetItem(index, item);
            onChanged();
        }

        protected override void RemoveItem(int index)
        {
            base.RemoveItem(index);
            onChanged();
        }

        protected override void ClearItems()
        {
            base.ClearItems();
            onChanged();
        }
    }
}
