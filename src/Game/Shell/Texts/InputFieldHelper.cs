using System.Text.RegularExpressions;
using Morvane.Base;

namespace Morvane.Game;

/// <summary>Keeps the text of the field beside it clean: no emoji, and no longer than the server takes.</summary>
/// <param name="limit">In units of UTF-16, so that no pile of accents passes as one letter.</param>
public sealed partial class InputFieldHelper(int limit) : Behaviour
{
    public const int NameLimit = 15, DescriptionLimit = 150;

    private InputField _inputField = null!;
    private Action? _cachedEditCallback;

    /// <summary>The last clean text.</summary>
    public string cachedString { get; private set; } = "";

    protected override void OnCreated()
    {
        _inputField = Object.Get<InputField>()!;
        (_inputField.LengthLimit, _inputField.Filter) = (limit, EraseEmojis);
        _inputField.Changed += text => cachedString = text;
        _inputField.TypingEnded += _ =>
        {
            Clean();
            _cachedEditCallback?.Invoke();
        };
    }

    /// <param name="callback">Called whenever the player has ended typing.</param>
    public void InitInputField(Action callback) => _cachedEditCallback = callback;

    /// <summary>Puts a text into the field as it is.</summary>
    public void InitCachedstring(string value) => _inputField.Text = cachedString = value;

    private void Clean()
    {
        cachedString = FormatString(_inputField.Text, limit);
        if (_inputField.Text != cachedString)
            _inputField.Text = cachedString;
    }

    public static string FormatString(string text, int limit) => Accents.Cut(EraseEmojis(text), limit);

    public static string EraseEmojis(string text) => Emoji().Replace(text, "");

    [GeneratedRegex(RegexPatterns.EMOJI_REGEX_PATTERN)]
    private static partial Regex Emoji();
}
