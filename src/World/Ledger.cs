using Morvane.Rules;

namespace Morvane.World;

/// <summary>Updates the player's balances when the game reports a change. The game keeps its own balances, and both must always be equal.</summary>
internal static class Ledger
{
    private const int MaxAdsPerDay = 24 * CoinRewards.MaxAdsPerHour;

    /// <summary>
    /// Minimum time between two daily gifts. The game requires 12 hours in local time, but the clock skips one of them when daylight saving time
    /// begins.
    /// </summary>
    private static readonly TimeSpan _dailyGiftInterval = TimeSpan.FromHours(11);

    /// <summary>Minimum time between two holiday gifts. An hour less than in the game, for the same reason as <see cref="_dailyGiftInterval"/>.</summary>
    private static readonly TimeSpan _holidayGiftInterval = TimeSpan.FromHours(23);

    public static void PayForRevive(RequestContext context)
    {
        if (context["currency"] == nameof(E_BoosterOrigin.coins))
            context.Player.wallet.ChangeBalance(E_RewardType.coin, -Prices.Revive);
    }

    public static void UseBooster(RequestContext context)
    {
        if (!Enum.TryParse<E_BoosterName>(context["type"], out var booster) || !Enum.IsDefined(booster))
            return;
        if (context["currency"] == nameof(E_BoosterOrigin.inventory))
            context.Player.wallet.ChangeBalance($"{booster}", -1);
        else if (context["currency"] == nameof(E_BoosterOrigin.coins))
            context.Player.wallet.ChangeBalance(E_RewardType.coin, -Prices.GetPrice(booster));
        Objectives.CountUsedBooster(context, booster);
    }

    /// <summary>
    /// Credits the daily gift, even if an offline game reports it much later. One gift per date would be unfair, as travellers have longer and shorter
    /// days. Instead, gifts must be 11 hours apart, and a period of N days can have at most N + 1 gifts. So false reports gain no more than one gift.
    /// </summary>
    public static void ClaimDailyGift(RequestContext context)
    {
        var player = context.Player;
        var actionTime = context.ActionTime;
        var today = DateOnly.FromDateTime(actionTime).DayNumber;
        var isTooEarly = actionTime < player.dailyGift + _dailyGiftInterval || player.lastDailyGift > today;
        var item = RewardNames.Parse(context["item"]);
        var amount = context.GetInt("amount");
        if (isTooEarly || !DailyGifts.Contains(item, amount))
            return;
        player.dailyGift = actionTime;
        player.lastDailyGift = Math.Max(today, player.lastDailyGift + 1);
        // Players can double the gift by watching an ad.
        var multiplier = Math.Clamp(context.GetInt("multiplier"), 1, 2);
        player.wallet.ChangeBalance(item, amount * multiplier);
        Objectives.AddProgress(context, E_ObjectiveType.claim_daily_gift);
    }

    // Rewards for watching an ad.

    public static void ClaimThunder(RequestContext context) => CreditAdReward(context, E_RewardType.thunder, 1);
    public static void ClaimShopAdCoins(RequestContext context) => CreditAdReward(context, E_RewardType.coin, CoinRewards.AdAfterShop);
    public static void ClaimLevelAdCoins(RequestContext context) => CreditAdReward(context, E_RewardType.coin, CoinRewards.AdAfterLevel);

    private static void CreditAdReward(RequestContext context, E_RewardType reward, int amount)
    {
        if (context.Player.ads.TryCountAction(context.RequestName, context.ActionDate, MaxAdsPerDay))
            context.Player.wallet.ChangeBalance(reward, amount);
    }

    /// <summary>
    /// Credits a random gift once a day during a holiday. The responses to further requests on that day contain the same gift, but it isn't credited
    /// again.
    /// </summary>
    public static void ClaimHolidayGift(RequestContext context)
    {
        var player = context.Player;
        var actionTime = context.ActionTime;
        if (Holidays.FindCurrent(actionTime) is null)
            return;
        var isNew = actionTime >= player.holidayGift + _holidayGiftInterval;
        if (isNew)
            player.holidayGift = actionTime;
        var (item, amount) = ChooseHolidayGift(player.id, DateOnly.FromDateTime(player.holidayGift));
        if (isNew)
            context.CreditReward(item, amount);
        else
            context.Add("gift", new Gift(RewardNames.GetNameInResponses(item), amount));
    }

    /// <summary>Chooses a random gift, always the same one for a player and day.</summary>
    private static (E_RewardType Item, int Amount) ChooseHolidayGift(int playerId, DateOnly day)
    {
        var random = new Random(unchecked(day.DayNumber * 7919 + playerId * 31));
        return random.Next(6) switch
        {
            0 => (E_RewardType.undo, 1),
            1 => (E_RewardType.magic_wand, 1),
            2 => (E_RewardType.shuffle, 1),
            3 => (E_RewardType.thunder, 2),
            4 => (E_RewardType.zen_silver, 10),
            _ => (E_RewardType.coin, 50 + 10 * random.Next(11)),
        };
    }

    /// <summary>Sells a tileset or an avatar to the player.</summary>
    public static void BuyWithZenSilver(RequestContext context)
    {
        context.SaveData?.UpdateServerData(context);
        var player = context.Player;
        var item = context.GetInt("item");
        var isTileset = context["type"] == "tileset";
        var ownedItems = isTileset ? player.tilesets : player.avatars;
        var price = isTileset ? Prices.GetPrice((E_TilesetName)item) : Prices.GetAvatarPrice(item);
        var isForSale = price > 0;
        if (!isForSale || ownedItems.Contains(item))
            return;
        if (player.wallet.zenSilver < price)
        {
            context.Refuse(Errors.RequestNotFound);
            return;
        }
        player.wallet.ChangeBalance(E_RewardType.zen_silver, -price);
        ownedItems.Add(item);
        if (isTileset && context.SaveData is not null)
            player.unheardTilesets.Add(item);
    }

    public static void AddToResponse(RequestContext context)
    {
        var player = context.Player;
        var wallet = player.wallet;
        context.Add("coins", wallet.coins)
            .Add("wisdom", wallet.wisdom)
            .Add("zen_silver", wallet.zenSilver)
            .Add("piggy_bank", wallet.piggyBank)
            .Add("ads_removed", wallet.adsRemoved ? 1 : 0)
            .Add("inventory", new BoosterInventory(wallet.undo, wallet.magicWand, wallet.shuffle, wallet.thunder))
            .Add("tilesets", player.tilesets)
            .Add("avatars", player.avatars);
    }

    private sealed record BoosterInventory(int booster_undo, int booster_magic_wand, int booster_shuffle, int booster_thunder);
}
