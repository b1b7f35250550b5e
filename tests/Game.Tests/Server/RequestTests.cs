using Morvane.Rules;

namespace Morvane.Game.Tests.Server;

public sealed class RequestTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartPart(_ => { });

    public RequestTests()
    {
        MorvaneGame.Settings.Salt = "0123456789abcdefghijklmn";
        _pilot.App.Clock.LocalTimeZone = TimeZoneInfo.Utc;
        _pilot.App.Clock.SetUtcNow(new DateTime(2026, 12, 18, 9, 28, 0, DateTimeKind.Utc));
    }

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void A_request_is_signed_as_the_server_expects()
    {
        const string body = """{"request":"user_reload","request_id":"5","request_time":"2026-12-18 09:28:00" """;
        Assert.Equal(body.TrimEnd() + ""","request_signature":"3e48351a1d5f4d4fcd40a298c57d1213bade25e8"}""",
            new WssRequest("user_reload", 5).RequestMessage);
    }

    [Fact]
    public void Request_parameters_keep_their_order_and_special_characters()
    {
        var message = new WssRequest("club_create", -1, new() { ["name"] = "클럽 \"é\"\n", ["about"] = null }).RequestMessage;
        Assert.StartsWith("""{"request":"club_create","name":"클럽 \"é\"\n","about":null,"request_id":"-1","request_time":""", message);
        Assert.Throws<ArgumentException>(() => new WssRequest("x", 1, new() { ["request_time"] = "" }));
    }

    private static (Action Request, string Stored)[] Cases =>
    [
        (() => APIManager.InventoryAPI.UpdateDailyReward(E_RewardType.magic_wand, 2, 3), "daily_gift item=booster_magic_wand amount=2 multiplier=3"),
        (() => APIManager.InventoryAPI.UpdateDailyReward(E_RewardType.zen_silver, 2, 1), "daily_gift item= amount=2 multiplier=1"),
        (() => APIManager.InventoryAPI.UseBooster(E_BoosterName.skip, E_BoosterOrigin.ad), "booster_use type=skip currency=ad"),
        (() => APIManager.InventoryAPI.UpdateCoins(12345), "add_coins coins=12345"),
        (APIManager.InventoryAPI.ClaimThunder, "claim_thunder"),
        (APIManager.InventoryAPI.RequestHolidayGift, "holiday_season_gift"),
        (() => APIManager.RandomRewardAPI.SendRandomRewardAPI(E_RewardType.coin, 40), "random_reward item=coins amount=40"),
        (() => APIManager.LevelReviveAPI.LevelRevive(57, "ad"), "level_revive level=57 currency=ad"),
        (() => APIManager.GameplayAPI.LevelStartRegular(7, -1), "level_start type=normal level=7"),
        (() => APIManager.GameplayAPI.LevelStartRegular(7, 0), "level_start type=normal level=7 timer_challenge=0"),
        (() => APIManager.GameplayAPI.LevelStartDailyChallenge("2026-12-18"), "level_start type=daily_challenge date=2026-12-18"),
        (() => APIManager.GameplayAPI.LevelCompleteRegular(9, 3, 0, "", E_RewardType.none, 5), "level_complete type=normal level=9 stars=3"),
        (() => APIManager.GameplayAPI.LevelCompleteRegular(9, 3, 6, "2026.51", E_RewardType.golden_tile, 50),
            "level_complete type=normal level=9 stars=3 zen_event_week=2026.51 golden_tiles_collected=6 timer_challenge_reward_item=coins timer_challenge=50"),
        (() => APIManager.GameplayAPI.LevelCompleteDailyChallenge("2026-12-18", 0), "level_complete type=daily_challenge date=2026-12-18"),
        (() => APIManager.GameplayAPI.LevelRewardMultiplier(9, 2), "level_reward_multiplier level=9 multiplier=2"),
        (APIManager.GameplayAPI.GoldenMatch, "golden_match"),
        (() => APIManager.GameplayAPI.LevelFeedback(50, true), "level_feedback level=50 rating=1"),
        (() => APIManager.SettingsAPI.SettingUpdate(["avatar", "username"], ["7", "Mossy"]), "settings_update avatar=7 username=Mossy"),
        (() => APIManager.SettingsAPI.UpdateFirebaseToken("t"), "settings_update firebase_token=t"),
        (() => APIManager.ZenEventAPI.PurchaseAvatar(31), "ingame_purchase type=avatar item=31 currency=zen_silver"),
        (APIManager.ClubsAPI.ClubLeave, "club_leave"),
        (() => APIManager.FriendsAPI.FriendJoined("ABC234"), "friend_joined friend_code=ABC234"),
        (() => APIManager.FriendsAPI.FriendRewardClaim("77", E_FriendReward.reached_level_12), "friend_reward_claim friend_id=77 reward=reached_level_12"),
        (() => APIManager.ABTestsAPI.SendABTest(4, "B"), "ab_test test=4 group=B"),
        (() => APIManager.AdIdsAPI.UpdateGAID("g"), "user_identifier identifier=gaid value=g"),
    ];

    [Fact]
    public void Requests_that_change_player_data_are_queued_with_their_parameters()
    {
        foreach (var (request, stored) in Cases)
        {
            request();
            Assert.Equal(stored, Requests.LastQueued);
        }
        Assert.Equal(Enumerable.Range(1, Cases.Length), Requests.Queued.Select(record => record.request_id));
    }
}
