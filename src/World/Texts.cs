namespace Morvane.World;

/// <summary>What players write reaches other players' screens.</summary>
internal static class Texts
{
    /// <summary>Without control characters, and cut between two signs.</summary>
    public static string Cleaned(string text, int longest)
    {
        text = string.Concat(text.Where(sign => !char.IsControl(sign))).Trim();
        return text.Length <= longest ? text : text[..(char.IsHighSurrogate(text[longest - 1]) ? longest - 1 : longest)];
    }
}
