using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>What the leader of a club decides.</summary>
/// <param name="AutoLeave">Days after which it parts with members who don't come any more; 0 for never.</param>
internal sealed record ClubRules(
    string Name, string Description, int Color, int Icon, int WisdomRequired, bool ByRequest, int AutoLeave)
{
    public const int Colors = 10, Icons = 20, MostMembers = 50;

    public const string ByRequestWord = "by_request";

    /// <summary>As game and world call it.</summary>
    public string JoinType => ByRequest ? ByRequestWord : "anyone";

    public static readonly IReadOnlyList<int> WisdomChoices = [0, 100, 500, 1000, 2500, 5000, 10000, 25000];
    public static readonly IReadOnlyList<int> AutoLeaveChoices = [0, 7, 30];

    public static ClubRules Draw(string name, string description, Luck luck) => new(name, description,
        luck["color"].Below(Colors), luck["icon"].Below(Icons), luck["strict"].Chance(.5) ? 0 : WisdomChoices[1 + luck["wisdom"].Below(5)],
        luck["by request"].Chance(.3), luck["auto leave"].Of(AutoLeaveChoices));
}
