namespace Morvane.World.Tests;

public class TextTests
{
    [Theory]
    [InlineData("  Tea & Tiles\n", "Tea & Tiles")]
    [InlineData("\u202Egnp.exe", "gnp.exe")]
    [InlineData("Ten signs!👩‍👩‍👧", "Ten signs!")]
    [InlineData("Nine more👩‍👩‍👧x", "Nine more")]
    [InlineData("\u200B\u3164 \u2800", "")]
    [InlineData("\u200D\u0301", "")]
    [InlineData("\u3164Ada\u200B", "Ada")]
    [InlineData("क्\u200Dष", "क्\u200Dष")]
    public void A_text_reaches_others_whole_or_cut_between_characters(string written, string read) => Assert.Equal(read, Texts.Cleaned(written, 12));
}
