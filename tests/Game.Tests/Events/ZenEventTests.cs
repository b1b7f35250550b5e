using Morvane.Rules;

namespace Morvane.Game.Tests.Events;

public class ZenEventTests : StoreTest
{
    private const int Hour = 3600, Week = 604800;

    private static void ReceiveDates(int startsIn, int endsIn, string week = "2026.25") =>
        ZenEvent.SetServerEventData(Parse($$"""{"event_week":"{{week}}","event_starts":{{startsIn}},"event_ends":{{endsIn}},"event_length":{{Week}} }"""));

    private const string Tiers = """
        [{"levels":0,"free":{"item":"coins","amount":10},"pass":{"item":"zen_silver","amount":1}},
        {"levels":1,"free":{"item":"booster_undo","amount":2},"pass":{"item":"booster_thunder","amount":3}},
        {"levels":1,"free":{"item":"coin","amount":10},"pass":{"item":"coins","amount":20}},
        {"levels":2,"free":{"item":"coins","amount":30},"pass":{"item":"coins","amount":40}}]
        """;

    private static void ReceiveTiers(int progress, int pass = 0) =>
        ZenEvent.UpdateZenEventInfo(Parse($$"""{"claimed":[],"progress":{{progress}},"pass":{{pass}},"event":{{Tiers}} }"""));

    /// <summary>The numbers are seconds from now.</summary>
    [Theory]
    [InlineData(Hour, 0, Hour, Hour + Week, false)]
    [InlineData(0, 2 * Hour, 2 * Hour - Week, 2 * Hour, true)]
    [InlineData(-Hour, 0, -Week, Week - Hour, true)]
    public void Zen_event_dates_are_calculated_from_the_relative_seconds_of_the_server(int startsIn, int endsIn, int start, int end, bool participates)
    {
        ZenEvent.PlayerIsParticipating = true;
        ReceiveDates(startsIn, endsIn);
        Assert.Equal((Noon.AddSeconds(start), Noon.AddSeconds(end), participates, 25, "2026.25"),
            (ZenEvent.EventStartDate, ZenEvent.EventEndDate, ZenEvent.PlayerIsParticipating, ZenEvent.CurrentWeek, ZenEvent.CurrentWeekAndYear));
        ReceiveDates(5, 5, week: "nonsense");
        Assert.Equal((Noon.AddSeconds(start), 25), (ZenEvent.EventStartDate, ZenEvent.CurrentWeek));
    }

    [Fact]
    public void Rewards_of_a_week_that_was_played_on_another_computer_are_pending_here_too()
    {
        ReceiveOpenWeek();
        Assert.Equal((true, "2026.24"), (ZenEvent.HasPendingRewards, ZenEvent.CompletedWeekAndYear));
        // The server may report the rewards again while they are being claimed.
        ZenEvent.HasPendingRewards = false;
        ReceiveOpenWeek();
        Assert.False(ZenEvent.HasPendingRewards);

        static void ReceiveOpenWeek() => ZenEvent.SetServerEventData(Parse(
            $$"""{"event_week":"2026.25","event_starts":{{Hour}},"event_ends":{{Hour + Week}},"event_length":{{Week}},"open_week":"2026.24"}"""));
    }

    [Theory]
    [InlineData(-2, 0, 0, 1, 0, false)]
    [InlineData(0, 0, 0, 1, 0, false)]
    [InlineData(1, 1, 1, 2, 0, false)]
    [InlineData(3, 3, 2, 3, 1, false)]
    [InlineData(9, 4, 3, 3, 0, true)]
    public void The_reached_and_the_next_tier_follow_from_the_progress(int received, int progress, int reached, int next, int tierProgress, bool hasAll)
    {
        ReceiveTiers(received);
        Assert.Equal((progress, reached, next, tierProgress, hasAll), (ZenEvent.CurrentEventProgress, ZenEvent.GetMaxReachedTierWithCurrentProgress(),
            ZenEvent.GetNextTierData()!.tierIndex, ZenEvent.GetLocalTierProgress(), ZenEvent.PlayerCompletedAllTiers));
    }

    [Fact]
    public void No_tier_is_reached_before_the_server_has_sent_the_tiers() => Assert.Equal((-1, null, 0, false),
        (ZenEvent.GetMaxReachedTierWithCurrentProgress(), ZenEvent.GetNextTierData(), ZenEvent.GetLocalTierProgress(), ZenEvent.PlayerCompletedAllTiers));

    [Fact]
    public void Claimed_rewards_are_recognised_by_name_and_invalid_names_are_ignored()
    {
        var tiers = string.Join(',', Enumerable.Repeat("""{"levels":1}""", 13));
        ZenEvent.UpdateZenEventInfo(Parse($$"""{"claimed":["tier0_free","tier12_pass","tier","_free","tier3_gold"],"event":[{{tiers}}]}"""));
        Assert.Equal(["0 free", "12 pass"], ZenEvent.TiersData.SelectMany(tier => new[]
        {
            tier.claimedFree ? $"{tier.tierIndex} free" : "", tier.claimedPass ? $"{tier.tierIndex} pass" : "",
        }).Where(mark => mark.Length > 0));
    }

    [Fact]
    public void Won_levels_unlock_tiers_even_without_a_connection()
    {
        ReceiveTiers(2);
        ZenEvent.IncreaseProgressAndCheckIfShouldClaimReward();
        Assert.False(ZenEvent.HasPendingRewards);
        Restart();
        Assert.Equal(3, ZenEvent.CurrentEventProgress);
        ZenEvent.IncreaseProgressAndCheckIfShouldClaimReward();
        Assert.Equal((true, true), (ZenEvent.HasPendingRewards, ZenEvent.PlayerCompletedAllTiers));
        Assert.Equal(1, Objectives.AllTimeUnclaimedObjectives.First(entry => entry.objectiveType == E_ObjectiveType.complete_zen_event_time).progress);
    }

    /// <summary>The last four numbers are the coins, zen silver, undos and thunders after the reward was claimed twice.</summary>
    [Theory]
    [InlineData(0, E_ZenEventRewardType.free, 0, 10, 0, 0, 0)]
    [InlineData(1, E_ZenEventRewardType.free, 0, 0, 0, 2, 0)]
    [InlineData(2, E_ZenEventRewardType.free, 0, 0, 0, 0, 0)]
    [InlineData(3, E_ZenEventRewardType.free, 0, 0, 0, 0, 0)]
    [InlineData(0, E_ZenEventRewardType.pass, 1, 0, 1, 0, 0)]
    [InlineData(1, E_ZenEventRewardType.pass, 1, 0, 0, 0, 3)]
    [InlineData(1, E_ZenEventRewardType.pass, 0, 0, 0, 0, 0)]
    [InlineData(3, E_ZenEventRewardType.pass, 1, 0, 0, 0, 0)]
    [InlineData(4, E_ZenEventRewardType.free, 0, 0, 0, 0, 0)]
    public void A_zen_reward_is_credited_once_if_its_tier_is_reached(int tier, E_ZenEventRewardType type, int pass, int coins, int silver,
        int undos, int thunders)
    {
        ReceiveTiers(progress: 2, pass: pass);
        ZenEvent.ClaimReward(tier, type);
        Restart();
        ZenEvent.ClaimReward(tier, type);
        Assert.Equal((coins, silver, undos, thunders),
            (Inventory.Coins, Inventory.ZenSilver, Inventory.Inventory.boosters.booster_undo, Inventory.Inventory.boosters.booster_thunder));
    }

    [Fact]
    public void The_zen_event_starts_and_ends_once_at_its_dates()
    {
        var events = new List<string>();
        ZenEventSO.EventStarted.Add(() => events.Add("start"));
        ZenEventSO.EventTimerTick.Add(() => events.Add("tick"));
        ZenEventSO.EventFinished.Add(() => events.Add("end"));
        ReceiveDates(Hour, 0);
        ZenEvent.StartTimer();
        TickAt(Noon);
        TickAt(Noon.AddSeconds(Hour));
        Assert.InRange(ZenEvent.EventEndTimeLeft, Week - 1, Week);
        ZenEvent.PlayerIsParticipating = true;
        TickAt(Noon.AddSeconds(Hour + Week));
        Pilot.Wait(2);
        Assert.Equal(["tick", "start", "tick", "end"], events);
        Assert.Equal((false, false), (ZenEvent.PlayerIsParticipating, ZenEvent.IsActive));
    }

    /// <summary>An earlier week is shown until all its rewards are claimed.</summary>
    [Theory]
    [InlineData(false, "2026.25")]
    [InlineData(true, "2026.24")]
    public void Rewards_are_claimed_from_the_week_that_is_shown(bool hasPendingRewards, string week)
    {
        ReceiveDates(-Hour, Hour);
        ZenEvent.CompletedWeekAndYear = "2026.24";
        ZenEvent.HasPendingRewards = hasPendingRewards;
        APIManager.ZenEventAPI.ZenEvent();
        APIManager.ZenEventAPI.SetResponse(Parse($$"""{"response":"zen_event","progress":2,"event":{{Tiers}} }"""));
        Assert.Equal((2, hasPendingRewards), (ZenEvent.CurrentEventProgress, ZenEvent.displayingAPastEvent));
        APIManager.ZenEventAPI.ZenEventClaim(1, E_ZenEventRewardType.free);
        Assert.Equal($"zen_event_claim zen_event_week={week} tier=1 type=free", Requests.LastQueued);
    }

    [Fact]
    public void A_tileset_is_paid_for_when_the_server_has_confirmed_the_purchase()
    {
        var tilesets = Tilesets;
        var wallet = Inventory;
        wallet.IncreaseZenSilver(300, true, false, 0);
        tilesets.TilesetToPurchaseName = E_TilesetName.mahjong;
        tilesets.TilesetToPurchasePrice = 250;
        APIManager.ZenEventAPI.PurchaseTileset(E_TilesetName.mahjong);
        Assert.Equal(300, wallet.ZenSilver);
        APIManager.ZenEventAPI.SetResponse(Parse("""{"response":"ingame_purchase"}"""));
        Assert.Equal((50, E_TilesetName.mahjong, true),
            (wallet.ZenSilver, Settings.selectedTileset, tilesets.Tilesets.Single(one => one.name == E_TilesetName.mahjong).purchased));

        // A response without tilesets doesn't remove any.
        APIManager.ZenEventAPI.SetResponse(Parse("""{"response":"user_reload"}"""));
        Assert.Contains(tilesets.Tilesets, one => one is { name: E_TilesetName.mahjong, purchased: true });
    }

    [Fact]
    public void A_tileset_is_paid_for_once_if_the_response_to_the_first_attempt_was_lost()
    {
        Inventory.IncreaseZenSilver(50, updateUI: false, save: true);
        APIManager.ZenEventAPI.SetResponse(Parse($$"""{"response":"user_reload","tilesets":[{{(int)E_TilesetName.mahjong}}]}"""));
        APIManager.ZenEventAPI.PurchaseTileset(E_TilesetName.mahjong);
        APIManager.ZenEventAPI.SetResponse(Parse("""{"response":"ingame_purchase"}"""));
        Assert.Equal((50, E_TilesetName.mahjong), (Inventory.ZenSilver, Settings.selectedTileset));
    }

    [Fact]
    public void A_late_response_completes_the_purchase_of_the_right_tileset()
    {
        Inventory.IncreaseZenSilver(700, updateUI: false, save: true);
        APIManager.ZenEventAPI.PurchaseTileset(E_TilesetName.mahjong);
        // Meanwhile, the game asks the player whether to buy another tileset.
        Tilesets.TilesetToPurchaseName = E_TilesetName.country;
        Tilesets.TilesetToPurchasePrice = 600;
        APIManager.ZenEventAPI.SetResponse(Parse("""{"response":"ingame_purchase"}"""));
        Assert.Equal((450, E_TilesetName.mahjong), (Inventory.ZenSilver, Settings.selectedTileset));
    }
}
