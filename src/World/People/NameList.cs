using Morvane.Base;
using Morvane.Rules;

namespace Morvane.World.People;

/// <summary>Names of simulated players and clubs in one language.</summary>
internal sealed class NameList
{
    /// <summary>Maximum length of a player's name in UTF-16 code units.</summary>
    public const int MaxPlayerNameLength = 15;

    private static readonly Lazy<Dictionary<string, NameList>> _namesByLanguage = new(() =>
        Json.Read<Dictionary<string, NameList>>(EmbeddedAssets.ReadAllText("names.json")));

    /// <summary>First names.</summary>
    public string[] first = [];

    /// <summary>Nicknames. Empty for languages that the game doesn't have. Players then get English nicknames.</summary>
    public string[] nick = [];

    /// <summary>Names of clubs.</summary>
    public string[] clubs = [];

    /// <summary>Descriptions of the clubs, in the same order as their names.</summary>
    public string[] about = [];

    /// <summary>
    /// First names in Latin letters, for machines that can't display the language's own letters. Empty if every machine can display them, e.g. in
    /// Russian.
    /// </summary>
    public string[] latin = [];

    /// <summary>Names of clubs in Latin letters. Empty if <see cref="latin"/> is empty.</summary>
    public string[] latinClubs = [];

    public static NameList Get(E_GameLanguage language) => Get(language.ToString());

    /// <param name="language">A language of the game, or the <see cref="Country.NameLanguage"/> of a country.</param>
    public static NameList Get(string language) => _namesByLanguage.Value[language];

    /// <summary>The same names in Latin letters, for machines without a font for the language.</summary>
    public NameList LatinNames => latin.Length == 0 ? this : new()
    {
        first = latin, nick = latin, clubs = latinClubs, about = Get(E_GameLanguage.English).about,
    };

    /// <summary>Creates a player's name: often just a first name, sometimes with an addition, or a nickname.</summary>
    public string CreatePlayerName(SeededRandom random)
    {
        var name = random["first"].Choose(first);
        var style = random["style"].Fraction;
        var drawn = style switch
        {
            < .45 => name,
            < .62 => AddInitial(name, random["initial"].Choose(first)),
            < .74 => name.ToLowerInvariant() + ChooseNumber(random["number"]),
            < .80 => name.ToLowerInvariant(),
            < .84 => name + random["end"].Choose([" :)", "!", "*"]),
            _ => random["nick"].Choose(nick.Length > 0 ? nick : Get(E_GameLanguage.English).nick),
        };
        return drawn.Length > MaxPlayerNameLength ? name : drawn;
    }

    /// <summary>Chooses a number from 10 to 99, except 38 (an insult in Chinese), 69 (sexual) and 88 (a Nazi code).</summary>
    private static int ChooseNumber(SeededRandom random)
    {
        var number = 10 + random.GetIntBelow(90);
        return number is 38 or 69 or 88 ? number + 1 : number;
    }

    /// <summary>Adds the initial of a second name, as in "Anna B.", unless the names are written in a script without capital letters.</summary>
    private static string AddInitial(string name, string secondName)
    {
        var hasCapitalLetter = char.IsAscii(name[0]) || char.IsUpper(name[0]);
        return hasCapitalLetter ? $"{name} {secondName[0]}." : name;
    }
}
