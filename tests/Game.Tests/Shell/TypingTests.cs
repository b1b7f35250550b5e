/*
 * Checks how text gets into the game: the filter for names, the input field that applies it while
 * the player types, and the keyboard controller that hands over finished text. The filter is
 * called directly, whereas the other tests build a page with a single control and send key
 * presses, taps and composed text to it. Limits count UTF-16 units, but a character or a letter
 * with its marks is kept or dropped as a whole.
 */
namespace Morvane.Game.Tests.Shell;

public class TypingTests
{
    /// <summary>
    /// The limit is 15. "Fourteen chars" has 14 units and 𝒜 needs two, which would make 16, so it
    /// is dropped instead of being split. Emoji made of several code points vanish completely: five
    /// of them separated by spaces leave four spaces. Plain symbols such as # and ★ stay.
    /// </summary>
    [Theory]
    [InlineData("ab👍🏽c", "abc")]
    [InlineData("#1 * fan ★ ♪", "#1 * fan ★ ♪")]
    [InlineData("a#\uFE0F\u20E3b1\u20E3", "ab")]
    [InlineData("👩‍👩‍👧 🏴󠁧󠁢󠁥󠁮󠁧󠁿 🇫🇷 ❤️ ©", "    ")]
    [InlineData("नमस्ते Ōkami 龍", "नमस्ते Ōkami 龍")]
    [InlineData("Fourteen chars𝒜", "Fourteen chars")]
    [InlineData("Exactly fifteen and more", "Exactly fifteen")]
    public void Emoji_are_removed_from_names_and_long_names_end_at_a_whole_character(string typed, string expected) =>
        Assert.Equal(expected, InputFieldHelper.FormatString(typed, InputFieldHelper.MaxNameLength));

    [Fact]
    public void An_input_field_removes_emoji_and_excess_characters_while_typing()
    {
        // Assigned by the callback below, which must have run before StartPart returns.
        InputFieldHelper helper = null!;
        var endCount = 0;
        using var pilot = TestGame.StartPart(page =>
        {
            helper = page.AddInputField("Club name").At(100, 100).Object.Add(new InputFieldHelper(InputFieldHelper.MaxNameLength));
            helper.InitInputField(() => endCount++);
        });
        helper.InitCachedstring("Moss");
        pilot.Execute("tap Moss", "key end", "type 🍀y", "wait for Mossy 0", "type , friend of all frogs", "key enter", "wait for Mossy, friend o 0");
        // "Mossy" has 5 characters and ", friend o" has 10, so the rest of the typed text no
        // longer fits. Enter ends the input once.
        Assert.Equal(("Mossy, friend o", 1), (helper.cachedString, endCount));

        // Text that is being composed with an input method is shown completely, even if it exceeds the limit.
        pilot.Execute("tap Mossy, friend o", "key end", "key backspace", "compose zhong", "wait for Mossy, friend zhong 0", "type 中", "compose guo",
            "tap 600,600", "wait for Mossy, friend 中 0");
        // After the backspace 14 characters are left, and 中 is the 15th. The tap beside the field
        // ends the input while "guo" is still being composed, and nothing of it is kept.
        Assert.Equal(("Mossy, friend 中", 2), (helper.cachedString, endCount));
    }

    /// <summary>Typed or pasted text is cut off after the last whole letter that fits into the field.</summary>
    [Theory]
    [InlineData("ขอบคุณมากครับผม", "key end", "ี", "ขอบคุณมากครับผม")]
    [InlineData("Nguyen Van Thue", "key end", "\u0302", "Nguyen Van Thue")]
    [InlineData("अआइईउऊऋएऐओऔकखक्", "key end", "षि", "अआइईउऊऋएऐओऔकखक्")]
    [InlineData("Exactly fifteen", "key home", "Not ", "Exactly fifteen")]
    [InlineData("Fourteen chars", "key home", "𝒜", "Fourteen chars")]
    [InlineData("Eleven name", "key home", "🍀🍀นี่นี่", "นี่Eleven name")]
    public void Typing_into_a_full_name_field_removes_none_of_the_existing_text(string name, string key, string typed, string expected)
    {
        InputFieldHelper helper = null!;
        using var pilot = TestGame.StartPart(page =>
            helper = page.AddInputField("").At(100, 100).Object.Add(new InputFieldHelper(InputFieldHelper.MaxNameLength)));
        helper.InitCachedstring(name);
        helper.Object.GetBehaviour<InputField>()!.Focus();
        pilot.Execute(key);
        pilot.App.TextInput.Type(typed);
        pilot.Execute("key enter");
        // New text gives way, never the existing one: "Not " is refused instead of pushing out the
        // end of a full name. "Eleven name" leaves room for 4 units; นี่ takes 3, so it fits once
        // but not twice.
        Assert.Equal(expected, helper.cachedString);
    }

    [Fact]
    public void TouchKeyboardController_sends_only_confirmed_text()
    {
        TouchKeyboardController keyboard = null!;
        var sent = new List<string>();
        using var pilot = TestGame.StartPart(page => keyboard = page.AddRect("Keyboard").Fill().Add<TouchKeyboardController>());
        // Escape and a tap far from the field discard the text, while Enter and the send button
        // confirm it. That is why only the last two texts arrive.
        Open("draft", "key escape");
        Open("beside", "tap 600,600");
        Open("hello", "key enter");
        Open("world", "tap send_white");
        Assert.Equal(["hello", "world"], sent);

        // A press that narrowly misses the field keeps its text.
        keyboard.onTouchKeyboardFinishEdit += sent.Add;
        keyboard.OpenKeyboard();
        pilot.Execute("wait 0.3", "type again", "tap 600,195", "key enter", "wait 0.5");
        Assert.Equal(["hello", "world", "again"], sent);

        // Listeners are removed after each input.
        keyboard.OpenKeyboard();
        // No listener was added this time, so "lost" must not reach the list. If the earlier ones
        // were still attached, the count would rise above 3.
        pilot.Execute("type lost", "key enter", "wait 0.5");
        Assert.Equal(3, sent.Count);
        Assert.Null(pilot.Screen.Find("send_white"));

        // Text beyond the limit can't be typed, as it would be cut off when it is sent.
        keyboard.OpenKeyboard(characterLimit: 5);
        pilot.Execute("type นี่นี่");
        // Each นี่ has 3 units. The second one would need 6 of the 5 allowed, so it is refused as
        // a whole instead of losing its tone mark.
        Assert.Equal("นี่", keyboard.GetKeyboardInput());

        // Adds the listener before each input because the controller removes it afterwards. The
        // waits let the keyboard finish opening and closing.
        void Open(string text, string end)
        {
            keyboard.onTouchKeyboardFinishEdit += sent.Add;
            keyboard.OpenKeyboard();
            pilot.Execute("wait 0.3", $"type {text}", end, "wait 0.3");
        }
    }
}
