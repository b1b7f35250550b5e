namespace Morvane.Player;

/// <summary>What the game says, in the player's language. All code writes it as `Text("week_number", ("num", 7))`.</summary>
public static class Words
{
    /// <param name="key">The name of the text in assets/words.</param>
    /// <param name="values">What takes the place of each "{name}" in it.</param>
    public static string Text(string key, params ReadOnlySpan<(string Name, object Value)> values)
    {
        var text = LocalizationManager.GetKeyValue(key);
        foreach (var (name, value) in values)
            text = text.Replace($"{{{name}}}", $"{value}");
        return text;
    }
}
