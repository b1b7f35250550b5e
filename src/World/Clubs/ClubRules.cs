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

    public static ClubRules CreateRandom(string name, string description, SeededRandom random)
    {
        var needsNoWisdom = random["strict"].Chance(.5);
        var wisdomRequired = needsNoWisdom ? 0 : ClubChoices.WisdomRequirements[random["wisdom"].GetIntBetween(1, 5)];
        return new(
            name,
            description,
            Color: random["color"].GetIntBelow(ClubChoices.EmblemColorCount),
            Icon: random["icon"].GetIntBelow(ClubChoices.EmblemIconCount),
            wisdomRequired,
            RequiresApplication: random["by request"].Chance(.3),
            AutoLeaveDays: random["auto leave"].Choose(ClubChoices.InactiveDaysBeforeRemoval));
    }
}
