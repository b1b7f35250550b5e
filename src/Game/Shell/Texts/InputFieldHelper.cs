using System.Text.RegularExpressions;
using Morvane.Base;

namespace Morvane.Game;

/// <summary>Removes emoji from the input field on the same object, and limits the text to the length that the server accepts.</summary>
/// <param name="maxLength">Maximum length in UTF-16 code units. A letter with several accents counts as more than one.</param>
public sealed partial class InputFieldHelper(int maxLength) : Behaviour
{
    public const int MaxNameLength = 15, MaxDescriptionLength = 150;

    private InputField _inputField = null!;
    private Action? _cachedEditCallback;

    /// <summary>Text of the field after its last change. Emoji that the player typed are removed.</summary>
    public string cachedString { get; private set; } = "";

    protected override void OnCreated()
    {
        _inputField = Object.GetBehaviour<InputField>()!;
        _inputField.MaxLength = maxLength;
        _inputField.Filter = EraseEmojis;
        _inputField.TextChanged += text => cachedString = text;
        _inputField.TypingEnded += _ =>
        {
            RemoveEmojiAndShorten();
            _cachedEditCallback?.Invoke();
        };
    }

    /// <param name="callback">Called whenever the player has finished typing.</param>
    public void InitInputField(Action callback) => _cachedEditCallback = callback;

    /// <summary>Sets the text of the field without removing emoji or shortening the text.</summary>
    public void InitCachedstring(string value)
    {
        cachedString = value;
        _inputField.Text = value;
    }

    private void RemoveEmojiAndShorten()
    {
        cachedString = FormatString(_inputField.Text, maxLength);
        if (_inputField.Text != cachedString)
            _inputField.Text = cachedString;
    }

    public static string FormatString(string text, int maxLength) => Accents.TruncateText(EraseEmojis(text), maxLength);

    public static string EraseEmojis(string text) => EmojiRegex().Replace(text, "");

    [GeneratedRegex(RegexPatterns.EMOJI_REGEX_PATTERN)]
    private static partial Regex EmojiRegex();
}
