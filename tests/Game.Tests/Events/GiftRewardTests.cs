/*
 * Tests how gifts open, from the bare animation to the holiday gift that depends on the server.
 * The first two tests build a single gift controller on an empty page and measure its animation by
 * waiting for exact times. The others start a veteran's game on a date in the holidays and open
 * the gift through pilot commands. Whoever receives a pilot disposes it.
 */
using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game.Tests.Events;

public class GiftRewardTests
{
    /// <summary>
    /// Builds the gift in the callback of StartPart, gives it a reward of 25 coins and lets it idle
    /// for 0.4 seconds. The caller must dispose the returned pilot.
    /// </summary>
    private static (Pilot, TimerChallengeGiftRewardController) StartWithClosedGift()
    {
        TimerChallengeGiftRewardController gift = null!;
        var pilot = TestGame.StartPart(page => gift = page.AddRect("Gift").Centred(621, 1344).Add<TimerChallengeGiftRewardController>());
        gift.InitializeReward(E_RewardType.coin, 25);
        gift.StartIdleGiftAnimation();
        pilot.Wait(0.4f);
        return (pilot, gift);
    }

    [Fact]
    public void A_gift_that_is_opened_twice_starts_again_and_shows_its_reward_once()
    {
        var (pilot, gift) = StartWithClosedGift();
        using var _ = pilot;
        var shownCount = 0;
        Assert.Equal(Vector2.Zero, gift.Badge.Rect.LocalScale);
        gift.CollectGift(() => shownCount++);
        pilot.Wait(2);
        gift.CollectGift(() => shownCount++);
        pilot.Wait(2.4f);
        // The second call came after 2 seconds and restarted the opening, which takes between 2.4
        // and 2.6 seconds. By now 4.4 seconds have passed since the first call, so a count of 0
        // proves that its callback was dropped.
        Assert.Equal((0, false, Vector2.One), (shownCount, ButtonLock.IsOpen, gift.Badge.Rect.LocalScale));
        pilot.Wait(0.2f);
        Assert.Equal((1, true), (shownCount, ButtonLock.IsOpen));
    }

    [Fact]
    public void A_gift_that_is_hidden_while_it_breathes_has_its_full_height_again()
    {
        var (pilot, gift) = StartWithClosedGift();
        using var _ = pilot;
        var body = gift.Rect.Find("Body")!;
        // Makes sure that the body is really squeezed at this moment. Otherwise the check after
        // hiding would prove nothing.
        Assert.InRange(body.LocalScale.Y, 0.94f, 0.99f);
        gift.Object.Active = false;
        pilot.Wait(0.4f);
        Assert.Equal(Vector2.One, body.LocalScale);
    }

    [Fact]
    public void A_holiday_gift_opens_even_if_the_server_needs_8_seconds()
    {
        using var pilot = Veterans.Start(30, "2026-12-26 10:00");
        pilot.Execute("server slow 8", "open HolidayGift", "wait for CLAIM 15", "wait 0.5");
        // A slow response alone must not bring up the connection dialog, as long as the gift
        // arrives.
        Assert.Null(pilot.Screen.Find(Text("dialog_no_internet_connection")));
        // The gift was credited when the response arrived. Claiming it must not change the inventory again.
        var credited = Base.Json.Write(Inventory.Inventory);
        pilot.Execute("tap CLAIM", "wait 12");
        Assert.Equal(credited, Base.Json.Write(Inventory.Inventory));
    }

    [Fact]
    public void Players_can_close_the_holiday_gift_after_10_seconds_if_the_game_is_still_logging_in()
    {
        using var pilot = Veterans.Start(30, "2026-12-26 10:00");
        // The server is slowed down after the restart, while the login is still pending. In this
        // state the dialog has to appear within 11 seconds.
        pilot.Execute("restart", "server slow 9", "wait for dashboard 6", "open HolidayGift", $"wait for {Text("dialog_no_internet_connection")} 11");
    }

    [Fact]
    public void A_holiday_gift_has_its_picture_if_the_season_has_changed_while_the_game_was_open()
    {
        using var pilot = Veterans.Start(30, "2026-12-26 10:00");
        pilot.Execute("clock 2026-12-31 10:00");
        // The clock jumped to another season while the game was running, so the season check is
        // triggered by hand before the gift opens.
        GameManager.Instance.CheckSeasonDate();
        pilot.Execute("open HolidayGift", "wait 0.5");
        Assert.NotNull(pilot.Screen.Find("new_year")?.GetBehaviour<Image>()!.Sprite);
    }

    [Theory]
    [InlineData("open HolidayGift", "wait for CLAIM 15")]
    [InlineData("open DailyReward", "wait 1.5", "tap Choice gold", "wait 3")]
    public void Stars_burst_out_of_the_centre_of_a_gift_and_in_front_of_it(params string[] commands)
    {
        using var pilot = Veterans.Start(30, "2026-12-26 10:00");
        pilot.Execute(commands);
        // In the order in which they are drawn.
        var behaviours = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<Behaviour>();
        var gift = behaviours.OfType<GiftContents>().Single();
        // Single also checks that exactly one explosion is on the screen.
        var stars = behaviours.OfType<Particles>().Single(static effect => effect.Settings == Emissions.Explosion);
        // Later entries are drawn over earlier ones, so the stars must follow the gift to appear
        // in front of it.
        Assert.True(behaviours.IndexOf(gift) < behaviours.IndexOf(stars));
        Assert.Equal(gift.Object.Position, stars.Object.Position);
    }
}
