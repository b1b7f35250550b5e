namespace Morvane.Player;

/// <summary>Localised texts. The game's code can use them without a prefix, e.g. <c>Text("week_number", ("num", 7))</c>.</summary>
public static class Words
{
    /// <summary>Returns a text in the player's language, with the values filled in.</summary>
    /// <param name="key">Key of the text in assets/words.</param>
    /// <param name="values">Values for the placeholders "{name}" in the text.</param>
    public static string Text(string key, params ReadOnlySpan<(string Name, object Value)> values)
    {
        var text = LocalizationManager.GetKeyValue(key);
        foreach (var (name, value) in values)
            text = text.Replace($"{{{name}}}", $"{value}");
        return text;
    }
}
