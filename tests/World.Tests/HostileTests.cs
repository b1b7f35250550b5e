namespace Morvane.World.Tests;

/// <summary>Whatever a game may claim: no request fails (the test world throws if one does), and no other player notices.</summary>
public sealed class HostileTests : IDisposable
{
    private static readonly string[] _requests =
    [
        "golden_tournament", "golden_tournament_result", "club_tournament", "club_tournament_result", "zen_event", "zen_event_claim", "ingame_purchase",
        "club_list", "club_search", "club_profile", "club_edit", "club_cancel", "club_kick", "club_accept", "club_reject", "club_chats", "club_chat",
        "club_help_request", "club_help", "club_help_collect", "player_profile", "leaderboards", "level_complete", "club_create", "club_join", "club_leave", "user_reload",
    ];

    private static readonly string[] _parameters =
        ["user_id", "club_id", "club_name", "club_description", "club_color", "club_icon", "wisdom_required", "auto_leave", "join_type", "text", "tier", "type", "item",
            "zen_event_week", "level", "stars", "golden_tiles_collected"];

    private readonly TestWorld _test = new() { Now = new(2026, 12, 19, 12, 0, 0, DateTimeKind.Utc) };

    public void Dispose() => _test.Dispose();

    [Theory]
    [InlineData(""), InlineData("-1"), InlineData("0"), InlineData("2147483647"), InlineData("99999999999999999999"), InlineData("1000000000"), InlineData("1000049999")]
    [InlineData("'; drop table player; --"), InlineData("%"), InlineData("free"), InlineData("\0\t\u202e"), InlineData("👩‍👩‍👧👩‍👩‍👧👩‍👩‍👧👩‍👩‍👧")]
    public void Nonsense_does_no_harm(string value)
    {
        var (owl, fox) = (_test.Guest(), _test.Guest());
        owl.Ask("club_create", ("club_name", "Owls"), ("join_type", "anyone"));
        owl.Ask("level_complete", ("type", "normal"), ("level", 1), ("stars", 3), ("golden_tiles_collected", 3));
        var before = owl.Ask("user_reload").ToString();
        var parameters = _parameters.Select(parameter => (parameter, (object)value)).ToArray();
        for (var round = 0; round < 2; round++)
            foreach (var request in _requests)
                Assert.True(fox.Ask(request, parameters).Exists, request);
        var rich = fox.Ask("user_reload");
        Assert.Equal((0, 0), (rich["coins"].Int, rich["zen_silver"].Int));
        Assert.Equal(Numberless(before), Numberless(owl.Ask("user_reload").ToString()));
    }

    private static string Numberless(string answer) => answer[answer.IndexOf(",\"coins\"", StringComparison.Ordinal)..];
}
