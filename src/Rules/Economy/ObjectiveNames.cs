using static Morvane.Rules.E_ObjectiveType;

namespace Morvane.Rules;

/// <summary>Converts types of objectives to the names that the server uses for them, and back.</summary>
public static class ObjectiveNames
{
    /// <summary>Types for which the server's name differs from the name of the enum member.</summary>
    private static readonly Dictionary<E_ObjectiveType, string> _serverNamesByType = new()
    {
        [get_zen] = "zen_event",
        [help_club_members] = "club_help",
        [request_help] = "club_help_request",
        [complete_daily_challenges] = "complete_challenges",
        [claim_daily_gift] = "daily_gift",
        [use_magic_wand] = "use_magic_wands",
        [use_shuffle] = "use_shuffles",
        [use_undo] = "use_undos",
        [play_golden_tile_tournament] = "golden_tile_tournament",
        [claim_reward_in_zen_event] = "zen_event_reward",
        [complete_zen_event_time] = "zen_event_complete",
        [change_full_month_daily_challenges] = "daily_challenges_month",
        [rank_1st_golden_tile_tournament] = "golden_tile_tournament_1st",
        [secure_your_account] = "secure_account",
    };

    public static string GetObjectiveServerName(E_ObjectiveType type) => _serverNamesByType.GetValueOrDefault(type, $"{type}");

    /// <summary>Returns the type of an all-time or weekly objective by its name on the server.</summary>
    /// <returns><see cref="None"/> if no type has this name.</returns>
    public static E_ObjectiveType GetAllTimeObjectiveName(string name)
    {
        foreach (var (type, serverName) in _serverNamesByType)
            if (serverName == name)
                return type;
        return Enum.GetNames<E_ObjectiveType>().Contains(name) ? Enum.Parse<E_ObjectiveType>(name) : None;
    }
}
