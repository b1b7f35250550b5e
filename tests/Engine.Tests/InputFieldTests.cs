using System.Numerics;

namespace Morvane.Engine.Tests;

public class InputFieldTests
{
    private static InputField AddField(App app, string text = "", int limit = 0) =>
        app.AddPage().AddInput(limit: limit).At(100, 200, 600, 144).With(field => field.Text = text);

    private static void PressKeys(App app, params EditKey[] keys)
    {
        foreach (var key in keys)
            app.TextInput.PressKey(key);
    }

    [Theory]
    [InlineData(4, "", "abcdef", "abcd")]
    [InlineData(3, "ab", "👩‍👩‍👧‍👦👍🏽", "ab👩‍👩‍👧‍👦")]
    [InlineData(3, "abc", "d", "abc")]
    [InlineData(0, "", "one\r\ntwo\u0007", "one two ")]
    public void Typed_text_is_cut_to_the_limit_without_splitting_characters(int limit, string before, string typed, string after)
    {
        using var app = TestApp.Start();
        var field = AddField(app, before, limit);
        app.Tap(field.GetPixel());
        PressKeys(app, EditKey.End);
        app.TextInput.Type(typed);
        Assert.Equal(after, field.Text);
    }

    [Fact]
    public void Editing_keys_change_whole_characters_or_the_selection()
    {
        using var app = TestApp.Start();
        var field = AddField(app, "Zoë 👍🏽");
        field.Focus();
        PressKeys(app, EditKey.Backspace, EditKey.Backspace, EditKey.Left, EditKey.Delete);
        Assert.Equal("Zo", field.Text);
        PressKeys(app, EditKey.Home);
        app.TextInput.Type("<b>");
        Assert.Equal("<b>Zo", field.Text);
        Assert.Equal("<b>Zo", field.Label.PlainText);
        app.TextInput.PressKey(EditKey.Left, extendsSelection: true);
        app.TextInput.PressKey(EditKey.Left, extendsSelection: true);
        PressKeys(app, EditKey.Cut);
        Assert.Equal(("<Zo", "b>"), (field.Text, app.Device.ClipboardText));
        PressKeys(app, EditKey.SelectAll);
        app.TextInput.Type("new");
        Assert.Equal("new", field.Text);
    }

    [Fact]
    public void Tab_goes_to_the_next_field_that_can_be_used_and_Shift_Tab_back()
    {
        using var app = TestApp.Start();
        var page = app.AddPage();
        var name = page.AddInput().At(100, 200, 600, 144);
        page.AddInput().At(100, 400, 600, 144);
        page.AddBox(Color.White).At(100, 400, 600, 144).Object.Add<TouchArea>();
        page.AddInput().At(100, 600, 600, 144).Object.Active = false;
        var description = page.AddInput().At(100, 800, 600, 144).With(field => field.Text = "old");
        name.Focus();
        app.TextInput.Type("Night Owls");
        PressKeys(app, EditKey.Tab);
        app.TextInput.Type("Up late");
        Assert.Equal(("Night Owls", "Up late"), (name.Text, description.Text));
        app.TextInput.PressKey(EditKey.Tab, extendsSelection: true);
        Assert.True(name.IsTyping);
        app.TextInput.PressKey(EditKey.Tab, extendsSelection: true);
        Assert.True(description.IsTyping);
    }

    [Fact]
    public void Editing_ends_by_Enter_Escape_or_a_tap_elsewhere()
    {
        using var app = TestApp.Start();
        var page = app.AddPage();
        var field = page.AddInput().At(100, 200, 600, 144);
        var other = page.AddInput().At(100, 600, 600, 144);
        var endReasons = new List<(TypingEndReason, string)>();
        field.TypingEnded += reason => endReasons.Add((reason, field.Text));
        var backPressCount = 0;
        app.BackPressed += () => backPressCount++;

        field.Focus(selectAll: true);
        app.TextInput.Type("1");
        PressKeys(app, EditKey.Enter);
        field.Focus(selectAll: true);
        app.TextInput.Type("2");
        app.PressBack();
        field.Focus(selectAll: true);
        app.TextInput.Type("3");
        app.Tap(other.GetPixel());
        Assert.Equal([(TypingEndReason.Done, "1"), (TypingEndReason.Cancelled, "1"), (TypingEndReason.LostFocus, "3")], endReasons);
        Assert.True(other.IsTyping);
        field.Focus();
        Assert.False(other.IsTyping);
        app.TextInput.Type("4");
        Assert.Equal(("34", ""), (field.Text, other.Text));
        Assert.Equal(0, backPressCount);
        field.Object.Active = false;
        Assert.False(app.TextInput.Active);
        app.PressBack();
        Assert.Equal(1, backPressCount);
    }

    [Fact]
    public void A_tap_sets_the_caret_and_a_long_text_scrolls_to_keep_it_visible()
    {
        using var app = TestApp.Start();
        var field = AddField(app, "iiiiMMMM");
        field.Padding = 0;
        app.Tap(app.Camera.WorldToScreen(field.Label.Object.LocalToWorld(field.Label.GetCaretBounds(4).Centre)));
        app.TextInput.Type("|");
        Assert.Equal("iiii|MMMM", field.Text);
        PressKeys(app, EditKey.End);
        app.TextInput.Type(new string('M', 40));
        var caret = field.Label.GetCaretBounds(field.Text.Length).Transform(field.Label.Object.WorldMatrix);
        Assert.InRange(caret.Centre.X, field.Rect.WorldBounds.Min.X, field.Rect.WorldBounds.Max.X + 0.01f);
        PressKeys(app, EditKey.Home);
        caret = field.Label.GetCaretBounds(0).Transform(field.Label.Object.WorldMatrix);
        Assert.Equal(field.Rect.LocalToWorld(field.Rect.Bounds.Min).X, caret.Centre.X, 2);
        app.Tap(app.Camera.WorldToScreen(field.Label.Object.LocalToWorld(field.Label.GetCaretBounds(2).Centre)));
        app.TextInput.Type("!");
        Assert.StartsWith("ii!ii|", field.Text);
    }

    [Fact]
    public void The_Up_key_moves_to_the_previous_line_or_to_the_start_of_the_text()
    {
        using var app = TestApp.Start();
        var field = app.AddPage().AddRect("field").At(0, 0, 600, 300).Add(new InputField { IsMultiline = true, Text = "first\nsecond\nthird" });
        field.Focus();
        PressKeys(app, EditKey.Home, EditKey.Up);
        app.TextInput.Type("2 ");
        PressKeys(app, EditKey.Up, EditKey.Up, EditKey.Enter);
        Assert.Equal("\nfirst\n2 second\nthird", field.Text);
    }

    [Theory]
    [InlineData("אבגד", "דגבא")]
    [InlineData("ab אבג 12!", "ab 12 גבא!")]
    public void Selections_and_taps_in_Hebrew_text_apply_to_the_letters_at_their_position(string text, string fromLeftToRight)
    {
        using var app = TestApp.Start();
        Assert.SkipWhen(app.Fonts.FindForScript("Hebr") is null, "This machine has no typeface for Hebrew");
        var field = AddField(app, text);
        field.Focus();
        Box[] boxes = [.. text.Select((_, i) => Assert.Single(field.Label.GetTextBounds(i, i + 1)))];
        Assert.Equal(fromLeftToRight, string.Concat(text.Zip(boxes).OrderBy(letter => letter.Second.Min.X).Select(letter => letter.First)));
        // With some typefaces, rounding errors make the edges differ slightly.
        var (union, whole) = (boxes.Aggregate((a, b) => a.Union(b)), Assert.Single(field.Label.GetTextBounds(0, text.Length)));
        Assert.Equal(union.Min.X, whole.Min.X, 2);
        Assert.Equal(union.Max.X, whole.Max.X, 2);
        for (var i = 0; i < text.Length; i++)
        {
            if (!char.IsLetterOrDigit(text[i]))
                continue;
            // Tap the side of the letter on which the next letter begins.
            var offset = new Vector2(boxes[i].Size.X * (text[i] >= 'א' ? -0.3f : 0.3f), 0);
            app.Tap(app.Camera.WorldToScreen(field.Label.Object.LocalToWorld(boxes[i].Centre + offset)));
            PressKeys(app, EditKey.Backspace);
            Assert.Equal(text.Remove(i, 1), field.Text);
            field.Text = text;
        }
    }

    [Fact]
    public void The_caret_moves_from_right_to_left_through_Hebrew_text()
    {
        using var app = TestApp.Start();
        Assert.SkipWhen(app.Fonts.FindForScript("Hebr") is null, "This machine has no typeface for Hebrew");
        var field = AddField(app);
        field.Focus();
        app.TextInput.Type("אבגד");
        var left = app.TextInput.CaretArea.Min.X;
        // The next word will be on the left, so the caret stays there.
        app.TextInput.Type(" ");
        Assert.Equal(left, app.TextInput.CaretArea.Min.X);
        PressKeys(app, EditKey.Home);
        var right = app.TextInput.CaretArea.Min.X;
        PressKeys(app, EditKey.Left);
        Assert.True(left < app.TextInput.CaretArea.Min.X && app.TextInput.CaretArea.Min.X < right);
        app.TextInput.PressKey(EditKey.Left, extendsSelection: true);
        PressKeys(app, EditKey.Cut, EditKey.Right);
        app.TextInput.Type("ה");
        Assert.Equal(("האגד ", "ב"), (field.Text, app.Device.ClipboardText));
        // Most of the field is on the right of the text. A tap there continues the text.
        app.Tap(field.GetPixel(right: 250));
        app.TextInput.Type("ו");
        Assert.Equal("האגד ו", field.Text);
    }

    [Fact]
    public void Arrow_keys_follow_the_direction_of_the_line_with_the_caret()
    {
        using var app = TestApp.Start();
        var field = app.AddPage().AddRect("field").At(0, 0, 600, 300).Add(new InputField { IsMultiline = true });
        field.Focus();
        app.TextInput.Type("אבג\nhello");
        PressKeys(app, EditKey.Left);
        app.TextInput.Type("X");
        PressKeys(app, EditKey.Up, EditKey.Home, EditKey.Left);
        app.TextInput.Type("ה");
        Assert.Equal("אהבג\nhellXo", field.Text);
    }

    [Theory]
    [InlineData("a press elsewhere", "한글")]
    [InlineData("the button", "한글")]
    [InlineData("another field", "한글")]
    [InlineData("a closed page", "한글")]
    [InlineData("a press into the text", "한글")]
    [InlineData("another window", "한글")]
    [InlineData("Escape", "")]
    public void A_composition_is_kept_unless_editing_ends_by_Escape(string end, string kept)
    {
        using var app = TestApp.Start();
        var page = app.AddPage();
        var field = page.AddInput().At(100, 200, 600, 144);
        var other = page.AddInput().At(100, 600, 600, 144);
        field.Focus();
        app.TextInput.SetComposition("한");
        app.TextInput.Type("한");
        app.TextInput.SetComposition("");
        app.TextInput.SetComposition("글");
        Assert.Equal(("한글", "한글", false), (field.Text, field.Label.PlainText, field.HintLabel.Object.Active));
        switch (end)
        {
            case "a press elsewhere": app.Tap(field.GetPixel(up: -900)); break;
            case "the button": field.EndTyping(TypingEndReason.Done); break;
            case "another field": other.Focus(); break;
            case "a closed page": field.Object.Active = false; break;
            case "a press into the text": app.Tap(field.GetPixel()); break;
            case "another window": app.TextInput.CommitComposition(); break;
            case "Escape": field.EndTyping(TypingEndReason.Cancelled); break;
        }
        // The input method may clear its composition afterwards. This must not remove the text that was kept.
        app.TextInput.SetComposition("");
        field.EndTyping(TypingEndReason.Done);
        Assert.Equal((kept, kept, ""), (field.Text, field.Label.PlainText, other.Text));
    }

    [Fact]
    public void Escape_reports_the_text_that_it_restores()
    {
        using var app = TestApp.Start();
        var field = AddField(app, "You");
        var changes = new List<string>();
        field.TextChanged += changes.Add;
        field.Focus(selectAll: true);
        PressKeys(app, EditKey.Backspace, EditKey.Escape);
        field.Focus();
        app.TextInput.SetComposition("ni");
        PressKeys(app, EditKey.Escape, EditKey.Escape);
        Assert.Equal(["", "You", "Youni", "You"], changes);
    }

    [Fact]
    public void The_text_input_area_follows_a_field_that_moves_after_getting_the_focus()
    {
        using var app = TestApp.Start();
        var field = AddField(app, "");
        field.Focus();
        var before = app.TextInput.CaretArea;
        field.Rect.AnchoredPosition += new Vector2(0, 300);
        Assert.True(app.TextInput.CaretArea.Min.Y > before.Max.Y);
    }

    [Fact]
    public void A_composition_replaces_the_selection_and_disables_the_editing_keys()
    {
        using var app = TestApp.Start();
        var field = AddField(app, "old");
        var changes = new List<string>();
        field.TextChanged += changes.Add;
        field.Focus(selectAll: true);
        app.TextInput.SetComposition("ni", selectionStart: 0, caret: 1);
        var after = app.TextInput.CaretArea;
        app.TextInput.SetComposition("ni", selectionStart: 0, caret: 2);
        Assert.True(app.TextInput.CaretArea.Min.X > after.Min.X);
        PressKeys(app, EditKey.Backspace, EditKey.Enter, EditKey.Escape);
        Assert.True(field.IsTyping);
        // Some systems report the next composition before they type the text of the last one.
        app.TextInput.SetComposition("hao");
        app.TextInput.Type("你");
        Assert.Equal("你hao", field.Text);
        app.TextInput.SetComposition("");
        PressKeys(app, EditKey.Enter);
        Assert.Equal(("你", false), (field.Text, field.IsTyping));
        Assert.Equal(["ni", "ni", "hao", "你hao", "你"], changes);

        // A second Escape ends editing even if the input method never ends its composition.
        field.Focus();
        app.TextInput.SetComposition("ni");
        PressKeys(app, EditKey.Escape, EditKey.Escape);
        Assert.Equal(("你", false), (field.Text, field.IsTyping));
    }

    [Fact]
    public void A_full_field_shows_the_whole_composition_but_keeps_only_what_fits()
    {
        using var app = TestApp.Start();
        var field = AddField(app, "三月", limit: 3);
        field.Filter = text => text.Replace("x", "");
        field.Focus();
        app.TextInput.SetComposition("xzhong");
        Assert.Equal(("三月", "三月xzhong"), (field.Text, field.Label.PlainText));
        app.TextInput.Type("中国");
        app.TextInput.SetComposition("guo");
        Assert.Equal(("三月中", "三月中guo"), (field.Text, field.Label.PlainText));
        field.EndTyping(TypingEndReason.LostFocus);
        Assert.Equal(("三月中", "三月中"), (field.Text, field.Label.PlainText));
    }
}
