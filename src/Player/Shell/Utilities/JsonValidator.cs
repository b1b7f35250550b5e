using Morvane.Base;

namespace Morvane.Player;

public static class JsonValidator
{
    /// <summary>Whether a text can be read as such a record. To read it as well, use <see cref="Json.TryRead"/>.</summary>
    public static bool IsValid<T>(string? text) => Json.TryRead<T>(text, out _);
}
