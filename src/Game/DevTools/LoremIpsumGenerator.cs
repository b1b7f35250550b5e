using Morvane.Base;

namespace Morvane.Game.DevTools;

/// <summary>Generates meaningless text, to test layouts.</summary>
public static class LoremIpsumGenerator
{
    private static readonly string[] _words =
    [
        "lorem", "ipsum", "dolor", "sit", "amet", "consectetuer", "adipiscing", "elit", "sed", "diam",
        "nonummy", "nibh", "euismod", "tincidunt", "ut", "laoreet", "dolore", "magna", "aliquam", "erat",
    ];

    /// <summary>
    /// Returns a single paragraph, in which all sentences have the same number of words. <paramref name="numParagraphs"/> only multiplies the number
    /// of sentences. Both minimums are exclusive.
    /// </summary>
    public static string LoremIpsum(RandomSource random, int minWords, int maxWords, int minSentences, int maxSentences, int numParagraphs)
    {
        var sentenceCount = numParagraphs * GetRandomCount(minSentences, maxSentences);
        var wordCount = GetRandomCount(minWords, maxWords);
        return string.Concat(Enumerable.Range(0, sentenceCount).Select(_ => CreateSentence()));

        int GetRandomCount(int min, int max) => min + 1 + (max > min ? random.Range(0, max - min) : 0);

        string CreateSentence()
        {
            var words = Enumerable.Range(0, wordCount).Select(_ => _words[random.Range(0, _words.Length)]);
            return string.Join(' ', words) + ". ";
        }
    }
}
