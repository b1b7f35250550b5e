using Morvane.Rules;

namespace Morvane.World;

/// <summary>Updates the player's balances by what the game reports. The game keeps its own balances, and both must always be equal.</summary>
internal static class Ledger
{
    private const int AdsADay = 24 * CoinsFor.MostAdsAnHour;

    /// <summary>
    /// Minimum time between two gifts. It is an hour less than in the game, which uses local time: when daylight saving time begins, its wait is an
    /// hour shorter.
    /// </summary>
    private static readonly TimeSpan _betweenDailyGifts = TimeSpan.FromHours(11), _betweenHolidayGifts = TimeSpan.FromHours(23);

    public static void Revive(Call call)
    {
        if (call["currency"] == nameof(E_BoosterOrigin.coins))
            call.Player.wallet.Give(E_RewardType.coin, -Prices.Revive);
    }

    public static void UseBooster(Call call)
    {
        if (!Enum.TryParse<E_BoosterName>(call["type"], out var booster) || !Enum.IsDefined(booster))
            return;
        if (call["currency"] == nameof(E_BoosterOrigin.inventory))
            call.Player.wallet.Give($"{booster}", -1);
        else if (call["currency"] == nameof(E_BoosterOrigin.coins))
            call.Player.wallet.Give(E_RewardType.coin, -Prices.Of(booster));
        Objectives.CountBooster(call, booster);
    }

    /// <summary>
    /// Credits the daily gift, even if an offline game reports it much later. The server can't simply allow one gift per date, as travellers have
    /// longer and shorter days. Instead, gifts must be almost half a day apart, and their number can't exceed the number of days by more than one.
    /// So players gain nothing by false reports.
    /// </summary>
    public static void DailyGift(Call call)
    {
        var (player, when) = (call.Player, call.When);
        var today = DateOnly.FromDateTime(when).DayNumber;
        if (when < player.dailyGift + _betweenDailyGifts || player.lastDailyGift > today
            || !DailyGifts.Has(RewardNames.Read(call["item"]), call.Int("amount")))
            return;
        (player.dailyGift, player.lastDailyGift) = (when, Math.Max(today, player.lastDailyGift + 1));
        player.wallet.Give(call["item"], call.Int("amount") * Math.Clamp(call.Int("multiplier"), 1, 2));
        Objectives.Count(call, E_ObjectiveType.claim_daily_gift);
    }

    // Rewards for watching an ad.

    public static void ClaimThunder(Call call) => GiveForAd(call, E_RewardType.thunder, 1);
    public static void FreeCoins(Call call) => GiveForAd(call, E_RewardType.coin, CoinsFor.AdAfterShop);
    public static void LevelCoins(Call call) => GiveForAd(call, E_RewardType.coin, CoinsFor.AdAfterLevel);

    private static void GiveForAd(Call call, E_RewardType reward, int amount)
    {
        if (call.Player.ads.Allow(call.Request, call.Today, AdsADay))
            call.Player.wallet.Give(reward, amount);
    }

    /// <summary>
    /// Credits a random gift, once a day during a holiday. Further requests on that day are answered with the same gift, but don't credit it again.
    /// </summary>
    public static void HolidayGift(Call call)
    {
        var (player, when) = (call.Player, call.When);
        if (Holidays.At(when) is null)
            return;
        var isNew = when >= player.holidayGift + _betweenHolidayGifts;
        if (isNew)
            player.holidayGift = when;
        var draw = new Random(unchecked(DateOnly.FromDateTime(player.holidayGift).DayNumber * 7919 + player.id * 31));
        var (item, amount) = draw.Next(6) switch
        {
            0 => (E_RewardType.undo, 1),
            1 => (E_RewardType.magic_wand, 1),
            2 => (E_RewardType.shuffle, 1),
            3 => (E_RewardType.thunder, 2),
            4 => (E_RewardType.zen_silver, 10),
            _ => (E_RewardType.coin, 50 + 10 * draw.Next(11)),
        };
        if (isNew)
            call.Give(item, amount);
        else
            call.Tell("gift", new Gift(RewardNames.InAnswers(item), amount));
    }

    // Purchases of tilesets and avatars with zen silver.

    public static void Buy(Call call)
    {
        call.Home?.TakenBy(call);
        var (player, item) = (call.Player, call.Int("item"));
        var (owned, price) = call["type"] == "tileset" ? (player.tilesets, Prices.Of((E_TilesetName)item)) : (player.avatars, Prices.OfAvatar(item));
        if (price == 0 || owned.Contains(item))
            return;
        if (player.wallet.zenSilver < price)
        {
            call.Refuse(Errors.RequestNotFound);
            return;
        }
        player.wallet.Give(E_RewardType.zen_silver, -price);
        owned.Add(item);
        if (call.Home is not null && owned == player.tilesets)
            player.unheardTilesets.Add(item);
    }

    public static void Tell(Call call)
    {
        var (player, wallet) = (call.Player, call.Player.wallet);
        call.Tell("coins", wallet.coins).Tell("wisdom", wallet.wisdom).Tell("zen_silver", wallet.zenSilver).Tell("piggy_bank", wallet.piggyBank)
            .Tell("ads_removed", wallet.adsRemoved ? 1 : 0)
            .Tell("inventory", new Boosters(wallet.undo, wallet.magicWand, wallet.shuffle, wallet.thunder))
            .Tell("tilesets", player.tilesets).Tell("avatars", player.avatars);
    }

    private sealed record Boosters(int booster_undo, int booster_magic_wand, int booster_shuffle, int booster_thunder);
}
