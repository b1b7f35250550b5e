namespace Morvane.World.Tests;

public class TextTests
{
    [Theory]
    [InlineData("  Tea & Tiles\n", "Tea & Tiles")]
    [InlineData("Come.\r\nPlay!", "Come. Play!")]
    [InlineData("\u202Egnp.exe", "gnp.exe")]
    [InlineData("Ten signs!👩‍👩‍👧", "Ten signs!")]
    [InlineData("Nine more👩‍👩‍👧x", "Nine more")]
    [InlineData("\u200B\u3164 \u2800", "")]
    [InlineData("\u200D\u0301", "")]
    [InlineData("\u3164Ada\u200B", "Ada")]
    [InlineData("Z\u0301\u0302\u0303\u0304\u0305\u0306\u0307!", "Z\u0301\u0302!")]
    [InlineData("e\u0323\u0302\u200D\u0301\u20DD", "e\u0323\u0302\u200D")]
    [InlineData("လှို့ ก็็็็็็", "လှို့ ก็็็็")]
    [InlineData("क्\u200Dष", "क्\u200Dष")]
    public void Texts_by_players_lose_control_characters_and_are_only_cut_between_graphemes(string text, string cleaned) =>
        Assert.Equal(cleaned, TextCleaner.Clean(text, 12));
}
