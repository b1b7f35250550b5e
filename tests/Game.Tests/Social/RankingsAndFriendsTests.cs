namespace Morvane.Game.Tests.Social;

public class RankingsAndFriendsTests : StoreTest
{
    private const string Rankings = """
        {"country":"DE","month":"2026-06","month_wisdom":300,"time_left":60,
        "month_world":[{"user_id":"7","username":"Fern","wisdom":400},{"user_id":"8","username":"Moss","wisdom":200},{"user_id":""}],
        "alltime_country":[{"user_id":"7","username":"Fern","wisdom":4000},{"user_id":"1","username":"Me","wisdom":10,"is_self":true}]}
        """;

    /// <summary>The player has won more wisdom since the server sent the rankings.</summary>
    [Theory]
    [InlineData(E_TimeFrameType.ThisMonth, E_RankingsSelection.World, "1 Fern 400, 2 Owl 350, 3 Moss 200")]
    [InlineData(E_TimeFrameType.ThisMonth, E_RankingsSelection.Region, "1 Owl 350")]
    [InlineData(E_TimeFrameType.AllTime, E_RankingsSelection.World, "1 Owl 5000")]
    [InlineData(E_TimeFrameType.AllTime, E_RankingsSelection.Region, "1 Me 5000, 2 Fern 4000")]
    public void Rankings_list_the_player_with_the_locally_known_name_and_wisdom(E_TimeFrameType time, E_RankingsSelection place, string expected)
    {
        Profile.UpdateUsernameAndAvatar(5, "Owl", sendToAPI: false, trackObjective: false);
        Inventory.UpdateInventory(0, 5000, 0, new PlayerBoosters(), 0);
        Leaderboards.UpdateLocalLeaderboards(Parse(Rankings));
        Leaderboards.IncreaseMonthWisdom(50);
        Restart();
        Leaderboards.ActiveTimeFrame = time;
        Leaderboards.ActiveRankingsSelection = place;
        Assert.Equal(expected, string.Join(", ", Leaderboards.GetRankingListToDisplay().Select(row => $"{row.position} {row.username} {row.wisdom}")));
    }

    [Fact]
    public void The_player_has_no_rank_until_the_server_has_sent_the_rankings()
    {
        Assert.Equal(RankingsItem.UnknownPosition, Leaderboards.GetRankingListToDisplay().Single().position);
        Leaderboards.UpdateLocalLeaderboards(Parse("""{"time_left":60}"""));
        Assert.Equal(1, Leaderboards.GetRankingListToDisplay().Single().position);
    }

    /// <summary>The server leaves out the player's own row if a hundred others have at least as much wisdom.</summary>
    [Theory]
    [InlineData("9", "10")]
    [InlineData("10", "9")]
    public void Friends_with_equal_wisdom_see_the_same_order(string userId, string friendId)
    {
        DataManager.Instance.SavePlayerCredentials(userId, "token");
        Leaderboards.UpdateLocalLeaderboards(Parse(
            $$"""{"time_left":60,"month_wisdom":50,"month_country":[{"user_id":"{{friendId}}","wisdom":50}]}"""));
        Assert.Equal(["9", "10"], Leaderboards.GetRankingListToDisplay().Select(static row => row.user_id));
    }

    /// <summary>The profile from the server is older than the crown.</summary>
    [Theory]
    [InlineData("lagoon", 3)]
    [InlineData("ember", 0)]
    public void The_player_has_the_crown_of_the_current_season_in_rankings(string crownSeason, int expectedLevel)
    {
        GoldenTileTournament.UpdateRankings(Parse("""{"season":"lagoon"}"""));
        Profile.selfPlayerProfileData.crownLevel = 2;
        Profile.LastClaimedCrownLevel = 3;
        Profile.LastClaimedCrownSeason = crownSeason;
        Assert.Equal(expectedLevel, Leaderboards.GetRankingListToDisplay().Single().crown_level);
    }

    [Theory]
    [InlineData("ABC234", "ABC234")]
    [InlineData(" abc234\n", "ABC234")]
    [InlineData("Want to play? Come: https://games.example:8443/invitation/ABC234.", "ABC234")]
    [InlineData("https://play.example/?friend_code=ABC234&referring_user_name=What%3F", "ABC234")]
    [InlineData("Want to play?", null)]
    [InlineData("Hunter2secret", null)]
    public void A_friend_code_is_extracted_from_pasted_text(string pasted, string? code) => Assert.Equal(code, Invitation.FindCode(pasted));

    [Fact]
    public void Rewards_for_invited_friends_are_paid_only_once()
    {
        var response = Parse("""
            {"friend_code":"abc","friend_rewards":[{"friend_id":"7","reward":"reached_level_12"},{"friend_id":"8","reward":"reached_level_12"}]}
            """);
        InviteFriends.UpdateInfoOnUserReload(response);
        var coins = Inventory.Coins;
        InviteFriends.ClaimRewards();
        InviteFriends.ClaimRewards();
        // The server may have sent this response before it received the claims.
        InviteFriends.UpdateInfoOnUserReload(response);
        Assert.Equal((coins + 1000, false), (Inventory.Coins, InviteFriends.HasInvitedFriendsRewardToClaim));
    }
}
