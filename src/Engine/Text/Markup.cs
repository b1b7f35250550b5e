using Morvane.Base;

namespace Morvane.Engine;

/// <summary>
/// Tags that texts can contain: color (#rrggbb, #rrggbbaa or a name), b, size (a font size, or a percentage like 80%), noparse, and sprite name="…".
/// Anything else in angle brackets is text.
/// </summary>
public static class Markup
{
    /// <summary>Placeholder for a literal less-than sign. This character never occurs in normal text.</summary>
    internal const char LessThanPlaceholder = '\uFDD0';

    /// <summary>Character that marks the position of a sprite in the text.</summary>
    internal const char SpritePlaceholder = '\uFFFC';

    /// <summary>
    /// Escapes text written by players, so that labels display it literally. Also removes excessive accents, which would cover other lines.
    /// </summary>
    public static string Escape(string? text) => text is null ? "" : EscapeTagsOnly(Accents.LimitPerLetter(text));

    /// <summary>Escapes text like <see cref="Escape"/>, but doesn't remove any accents, so that the indices of characters stay the same.</summary>
    internal static string EscapeTagsOnly(string text) => text.Replace(LessThanPlaceholder, '\uFFFD').Replace('<', LessThanPlaceholder);

    /// <summary>Returns the text without its tags, as it is displayed.</summary>
    public static string RemoveTags(string text) => Parse(text).Text;

    internal static MarkedText Parse(string text) => new MarkupParser(text).Parse();
}
