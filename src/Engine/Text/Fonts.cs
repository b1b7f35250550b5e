using System.Collections.ObjectModel;
using System.Globalization;
using System.Numerics;
using System.Text;
using HarfBuzzSharp;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>The typefaces of a program: its own, then the fallbacks in their order, then whatever the machine has.</summary>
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

    /// <summary>Searched in order for what <see cref="Main"/> lacks. All texts follow a change by themselves.</summary>
    public IList<Font> Fallbacks { get; }

    /// <summary>Finds the picture for a sprite tag.</summary>
    public Func<string, Sprite?>? InlineSprite
    {
        get => _inlineSprite;
        set
        {
            _inlineSprite = value;
            Refresh();
        }
    }

    /// <summary>Whether this machine has a typeface with some signs. Callable from any thread; only the first question takes its time.</summary>
    public bool MachineHas(string signs) => _machine.Find(signs, "") is not null;

    /// <summary>Off: only the program's own typefaces, as on a machine that has no others.</summary>
    public bool UseMachine
    {
        get => _machine.InUse;
        set
        {
            _machine.InUse = value;
            Refresh();
        }
    }

    /// <summary>The culture name of the language that is shown: some signs have another form in each.</summary>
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

    /// <summary>Grows when texts may look different from before.</summary>
    internal int Version { get; private set; } = 1;

    /// <summary>Every text may have another size now.</summary>
    public event Action? Changed;

    /// <summary>Lays out all texts anew; needed only when a sprite came to be after the text that names it.</summary>
    public void Refresh()
    {
        Version++;
        Changed?.Invoke();
    }

    /// <summary>A typeface of this machine for a script by its four-letter ISO name.</summary>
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
        _ => throw new ArgumentException($"No sample of the script {script} is known"),
    };

    /// <summary>The room that a text takes when it may be as wide as given.</summary>
    public Vector2 Measure(string text, TextStyle style, float width = float.PositiveInfinity) =>
        new TextLayout(Shape(text, style), style, new Vector2(width, float.PositiveInfinity)).Size;

    internal ShapedText Shape(string text, in TextStyle style) =>
        _shaper.Shape(Markup.Parse(text), style.Weight, style.LetterSpacing != 0);

    /// <summary>The first typeface that can show a letter with all its marks, else one that has at least the letter.</summary>
    /// <param name="near">What the letter before it got: of the machine's many, rather the same again.</param>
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
        // Rather the letter without its marks than nothing.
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

    /// <summary>Joiners and selectors have no picture of their own; no typeface has to have them.</summary>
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
