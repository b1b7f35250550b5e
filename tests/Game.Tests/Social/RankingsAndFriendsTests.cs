namespace Morvane.Game.Tests;

public class RankingsAndFriendsTests : StoreTest
{
    private const string Rankings = """
        {"country":"DE","month":"2026-06","month_wisdom":300,"time_left":60,
        "month_world":[{"user_id":"7","username":"Fern","wisdom":400},{"user_id":"8","username":"Moss","wisdom":200},{"user_id":""}],
        "alltime_country":[{"user_id":"7","username":"Fern","wisdom":4000},{"user_id":"1","username":"Me","wisdom":10,"is_self":true}]}
        """;

    /// <summary>The player has won more since the server was asked.</summary>
    [Theory]
    [InlineData(E_TimeFrameType.ThisMonth, E_RankingsSelection.World, "1 Fern 400, 2 Owl 350, 3 Moss 200")]
    [InlineData(E_TimeFrameType.ThisMonth, E_RankingsSelection.Region, "1 Owl 350")]
    [InlineData(E_TimeFrameType.AllTime, E_RankingsSelection.World, "1 Owl 5000")]
    [InlineData(E_TimeFrameType.AllTime, E_RankingsSelection.Region, "1 Me 5000, 2 Fern 4000")]
    public void The_player_stands_in_each_list_with_what_this_machine_knows(E_TimeFrameType time, E_RankingsSelection place, string expected)
    {
        Profile.UpdateUsernameAndAvatar(5, "Owl", sendToAPI: false, trackObjective: false);
        Inventory.UpdateInventory(0, 5000, 0, new PlayerBoosters(), 0);
        Leaderboards.UpdateLocalLeaderboards(Json(Rankings));
        Leaderboards.IncreaseMonthWisdom(50);
        Restart();
        (Leaderboards.ActiveTimeFrame, Leaderboards.ActiveRankingsSelection) = (time, place);
        Assert.Equal(expected, string.Join(", ", Leaderboards.GetRankingListToDisplay().Select(row => $"{row.position} {row.username} {row.wisdom}")));
    }

    [Fact]
    public void Nobody_is_first_among_players_of_whom_the_game_has_not_heard()
    {
        Assert.Equal(RankingsItem.Somewhere, Leaderboards.GetRankingListToDisplay().Single().position);
        Leaderboards.UpdateLocalLeaderboards(Json("""{"time_left":60}"""));
        Assert.Equal(1, Leaderboards.GetRankingListToDisplay().Single().position);
    }

    [Theory]
    [InlineData("ABC234", "ABC234")]
    [InlineData(" abc234\n", "ABC234")]
    [InlineData("Want to play? Come: https://games.example:8443/invitation/ABC234.", "ABC234")]
    [InlineData("https://play.example/?friend_code=ABC234&referring_user_name=What%3F", "ABC234")]
    [InlineData("Want to play?", null)]
    [InlineData("Hunter2secret", null)]
    public void A_code_is_found_in_whatever_a_friend_has_sent(string pasted, string? code) => Assert.Equal(code, Invitation.CodeIn(pasted));

    [Fact]
    public void Invited_friends_pay_once()
    {
        InviteFriends.UpdateInfoOnUserReload(Json("""
            {"friend_code":"abc","friend_rewards":[{"friend_id":"7","reward":"reached_level_12"},{"friend_id":"8","reward":"reached_level_12"}]}
            """));
        var coins = Inventory.Coins;
        InviteFriends.ClaimRewards();
        InviteFriends.ClaimRewards();
        Assert.Equal((coins + 1000, false), (Inventory.Coins, InviteFriends.HasInvitedFriendsRewardToClaim));
    }
}
