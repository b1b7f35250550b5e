using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>Club settings that the leader can change.</summary>
/// <param name="AutoLeave">Days of absence after which a member is removed; 0 for never.</param>
internal sealed record ClubRules(
    string Name, string Description, int Color, int Icon, int WisdomRequired, bool ByRequest, int AutoLeave)
{
    public const string ByRequestWord = "by_request", AnyoneWord = "anyone";

    /// <summary>Name of the join type in messages between game and server.</summary>
    public string JoinType => ByRequest ? ByRequestWord : AnyoneWord;

    public static ClubRules Draw(string name, string description, Luck luck) => new(name, description,
        luck["color"].Below(ClubChoices.Colors), luck["icon"].Below(ClubChoices.Signs),
        luck["strict"].Chance(.5) ? 0 : ClubChoices.Wisdom[1 + luck["wisdom"].Below(5)],
        luck["by request"].Chance(.3), luck["auto leave"].Of(ClubChoices.AutoLeaveDays));
}
