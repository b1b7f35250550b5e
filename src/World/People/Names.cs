using Morvane.Base;
using Morvane.Rules;

namespace Morvane.World.People;

/// <summary>What people and clubs of a language call themselves.</summary>
internal sealed class Names
{
    public const int Longest = 15;

    private static readonly Lazy<Dictionary<string, Names>> _all = new(() => Json.Read<Dictionary<string, Names>>(Asset.Read("names.json")));

    public string[] first = [], nick = [], clubs = [], about = [];

    /// <summary>First names and clubs in letters that every machine has; only where those of the language are others.</summary>
    public string[] latin = [], latinClubs = [];

    public static Names Of(E_GameLanguage language) => _all.Value[language.ToString()];

    /// <summary>For readers whose machine has no typeface for the language: empty boxes are no names.</summary>
    public Names InLatin => latin.Length == 0 ? this : new()
    {
        first = latin, nick = latin, clubs = latinClubs, about = Of(E_GameLanguage.English).about,
    };

    /// <summary>Many take their first name as it is, others put something behind it, some are more playful.</summary>
    public string Draw(Luck luck)
    {
        var name = luck["first"].Of(first);
        var style = luck["style"].Part;
        var drawn = style switch
        {
            < .45 => name,
            < .62 => char.IsAscii(name[0]) || char.IsUpper(name[0]) ? $"{name} {luck["initial"].Of(first)[0]}." : name,
            < .74 => name.ToLowerInvariant() + (10 + luck["number"].Below(90)),
            < .80 => name.ToLowerInvariant(),
            < .84 => name + luck["end"].Of([" :)", "!", "*"]),
            _ => luck["nick"].Of(nick),
        };
        return drawn.Length > Longest ? name : drawn;
    }
}
