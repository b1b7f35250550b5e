using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>Club settings that the leader can change.</summary>
/// <param name="AutoLeaveDays">Days of absence after which a member is removed; 0 for never.</param>
internal sealed record ClubRules(
    string Name, string Description, int Color, int Icon, int WisdomRequired, bool RequiresApplication, int AutoLeaveDays)
{
    public const string JoinTypeByRequest = "by_request", JoinTypeAnyone = "anyone";

    /// <summary>Name of the join type in messages between game and server.</summary>
    public string JoinType => RequiresApplication ? JoinTypeByRequest : JoinTypeAnyone;

    public static ClubRules CreateRandom(string name, string description, SeededRandom random) => new(name, description,
        random["color"].GetIntBelow(ClubChoices.EmblemColorCount), random["icon"].GetIntBelow(ClubChoices.EmblemIconCount),
        random["strict"].Chance(.5) ? 0 : ClubChoices.WisdomRequirements[1 + random["wisdom"].GetIntBelow(5)],
        random["by request"].Chance(.3), random["auto leave"].Choose(ClubChoices.InactiveDaysBeforeRemoval));
}
