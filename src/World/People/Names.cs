using Morvane.Base;
using Morvane.Rules;

namespace Morvane.World.People;

/// <summary>Names of simulated players and clubs in one language.</summary>
internal sealed class Names
{
    public const int Longest = 15;

    private static readonly Lazy<Dictionary<string, Names>> _all = new(() => Json.Read<Dictionary<string, Names>>(Asset.Read("names.json")));

    public string[] first = [], nick = [], clubs = [], about = [];

    /// <summary>Names in Latin letters, which every machine can display. Empty if the language uses them anyway.</summary>
    public string[] latin = [], latinClubs = [];

    public static Names Of(E_GameLanguage language) => _all.Value[language.ToString()];

    /// <summary>The same names in Latin letters. For machines without a font for the language, which would show empty boxes.</summary>
    public Names InLatin => latin.Length == 0 ? this : new()
    {
        first = latin, nick = latin, clubs = latinClubs, about = Of(E_GameLanguage.English).about,
    };

    /// <summary>Creates a player's name: often just a first name, sometimes with an addition, or a nickname.</summary>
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
