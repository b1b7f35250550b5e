using Morvane.Rules;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>Lists the offers in the shop, and credits purchases.</summary>
internal static class Shop
{
    /// <summary>Maximum number of characters in a purchase's transaction id and item name together.</summary>
    private const int MaxPurchaseTextLength = 200;

    /// <summary>
    /// Maximum number of purchases per player and day. Purchases are stored for ever, and those without payment have no other limit.
    /// </summary>
    private const int MaxPurchasesPerDay = 100;

    private const int StarterOfferHours = 48, AdRemovalOfferHours = 72;

    /// <summary>
    /// After winning this level, players get the offer for new players again, unless they have bought it. It first starts when the game first requests
    /// the shop's items.
    /// </summary>
    private const int StarterOfferLevel = 11;

    /// <summary>After winning this level, players get the offer to remove ads.</summary>
    private const int AdRemovalOfferLevel = 18;

    /// <summary>Level that players must have won before they get push messages about holiday offers and daily offers.</summary>
    private const int MinWonLevelForRegularOffers = 20;

    /// <summary>Item name of the zen pass. Other items are identified by their <see cref="E_ShopItemType"/>.</summary>
    private const string ZenPassItemName = "zen_event_pass";

    /// <summary>Some packs have item names that consist of this prefix and their <see cref="E_ShopItemType"/>.</summary>
    private const string PackNamePrefix = "pack_";

    public static void AddToResponse(RequestContext context) => context.Add("items", GetItems(context).ToList());

    private static IEnumerable<ShopItem> GetItems(RequestContext context)
    {
        var (player, now) = (context.Player, context.Now);
        if (GetHolidayOffer(now) is { } holiday)
            yield return holiday;
        if (player.starterOffer == default)
            player.starterOffer = now;
        if (GetStarterOffer(player, now) is { } starter)
            yield return starter;
        if (GetAdRemovalOffer(player, now) is { } quiet)
            yield return quiet;
        if (context.Database.GetHighestWonLevel(player.id) + 1 >= UnlockLevels.Tournaments
            && EventCalendar.GetTournament(now) is var tournament && tournament.Contains(now))
            yield return CreateItem($"{PackNamePrefix}{E_ShopItemType.tournament_thunder}", PackContents.GetThunderPack(0), tournament.End - now);
        yield return GetDailyOffer(now);
        if (player.wallet.piggyBank >= WinRewards.MaxPiggyBankCoins / 2)
            yield return CreateItem(E_ShopItemType.dynamic_piggy_bank, [new(E_RewardType.coin, player.wallet.piggyBank)], GetTimeUntilMidnight(now));
        foreach (var (pack, contents) in PackContents.PermanentPacks)
            if (pack != E_ShopItemType.pack_remove_ads || !player.wallet.adsRemoved)
                yield return CreateItem($"{pack}", contents, null);
    }

    private static ShopItem? GetHolidayOffer(DateTime now) => Holidays.FindCurrent(now) is { PackName.Length: > 0 } holiday
        ? CreateItem($"{holiday.PackName}_xl_{holiday.Period.End.Year}", PackContents.HolidayPack, holiday.Period.End - now)
        : null;

    private static ShopItem? GetStarterOffer(Player player, DateTime now) => player.starterOffer.AddHours(StarterOfferHours) is var end && now < end
        ? CreateItem(E_ShopItemType.dynamic_starter_pack, PackContents.StarterPack, end - now)
        : null;

    private static ShopItem? GetAdRemovalOffer(Player player, DateTime now) => player.quietOffer.AddHours(AdRemovalOfferHours) is var end && now < end
        && !player.wallet.adsRemoved
        ? CreateItem(E_ShopItemType.dynamic_remove_ads, PackContents.RemoveAdsOffer, end - now)
        : null;

    private static ShopItem GetDailyOffer(DateTime now)
    {
        var (pack, contents) = PackContents.GetDailyOffer(DateOnly.FromDateTime(now));
        return CreateItem(pack, contents, GetTimeUntilMidnight(now));
    }

    private static TimeSpan GetTimeUntilMidnight(DateTime now) => now.Date.AddDays(1) - now;

    private static ShopItem CreateItem(E_ShopItemType pack, PackContent[] contents, TimeSpan timeLeft) => CreateItem($"{pack}", contents, timeLeft);
    private static ShopItem CreateItem(string name, PackContent[] contents, TimeSpan? timeLeft) =>
        new(name, [.. contents.Select(content => new PackItem(RewardNames.GetNameInRequests(content.RewardType), content.Amount))],
            timeLeft is { } time ? (int)time.TotalSeconds : null);

    /// <param name="expires">
    /// Seconds until the offer ends; null for packs that are always for sale. Must not be null for any other offer, as the game would treat it as
    /// expired.
    /// </param>
    private sealed record ShopItem(string name, List<PackItem> contents, int? expires);
    private sealed record PackItem(string item, int amount);

    /// <summary>Sends a push message about the most important current offer after each login, if the player has won enough levels.</summary>
    public static void SendLoginOffer(RequestContext context)
    {
        var (player, now) = (context.Player, context.Now);
        var level = context.Database.GetHighestWonLevel(player.id);
        if (context.Session.IsReplaying && level >= StarterOfferLevel)
            SendOffer(context, GetStarterOffer(player, now) ?? GetAdRemovalOffer(player, now)
                ?? (level < MinWonLevelForRegularOffers ? null : GetHolidayOffer(now) ?? GetDailyOffer(now)));
    }

    /// <summary>Starts the offer that players get after winning this level, if there is one.</summary>
    public static void StartOfferAfterLevel(RequestContext context, int level)
    {
        var (player, now) = (context.Player, context.Now);
        if (level == StarterOfferLevel && player.starterOffer != DateTime.UnixEpoch)
        {
            player.starterOffer = now;
            SendOffer(context, GetStarterOffer(player, now));
        }
        else if (level == AdRemovalOfferLevel)
        {
            player.quietOffer = now;
            SendOffer(context, GetAdRemovalOffer(player, now));
        }
    }

    private static void SendOffer(RequestContext context, ShopItem? offer)
    {
        if (offer is not null)
            context.World.SendPush(context.Player.id, PushMessage.Create("shop_item_available", offer));
    }

    /// <summary>Credits a purchase. The server can't verify payments, so it only accepts purchases if its settings grant them for free.</summary>
    public static void CreditPurchase(RequestContext context)
    {
        if (context["external_id"].Length + context["item"].Length > MaxPurchaseTextLength)
            return;
        context.Add("external_id", context["external_id"]);
        if (!context.World.Settings.GrantsFreePurchases
            || !context.Player.ads.TryCountAction(context.RequestName, DateOnly.FromDateTime(context.Now), MaxPurchasesPerDay))
        {
            // The game takes any response except an error as a confirmation.
            context.Refuse(Errors.RequestNotFound);
            return;
        }
        var (player, wallet, name) = (context.Player, context.Player.wallet, context["item"]);
        if (name.StartsWith("holiday_", StringComparison.Ordinal) && name.Length > 5)
            name = name[..^5];
        var isPack = Enum.TryParse<E_ShopItemType>(name, out var pack) || Enum.TryParse(name.Replace(PackNamePrefix, ""), out pack);
        var removesAds = isPack && pack is E_ShopItemType.pack_remove_ads or E_ShopItemType.dynamic_remove_ads;
        // The removal of ads is permanent, and also valid for the buyer's other accounts. So accept it even if the transaction is already known.
        wallet.adsRemoved |= removesAds;
        if (!context.Database.TryAddPurchase(player.id, context["external_id"], context["item"], context.Now))
        {
            if (!removesAds)
                context.Refuse(Errors.DuplicateTransaction);
            return;
        }
        if (name == ZenPassItemName)
        {
            ZenEvents.ActivatePass(context);
            wallet.ChangeBalance(E_RewardType.coin, CoinRewards.ZenPass);
            return;
        }
        if (!isPack)
            return;
        if (pack == E_ShopItemType.dynamic_piggy_bank)
        {
            wallet.ChangeBalance(E_RewardType.coin, wallet.piggyBank);
            wallet.piggyBank = 0;
        }
        foreach (var content in PackContents.GetContents(pack) ?? [])
            wallet.ChangeBalance(content.RewardType, content.Amount);
        if (pack == E_ShopItemType.dynamic_starter_pack)
            player.starterOffer = DateTime.UnixEpoch;
        if ($"{pack}".StartsWith($"{E_ShopItemType.tournament_thunder}", StringComparison.Ordinal))
            player.season.thunderPack = EventCalendar.GetTournament(context.Now).StartDayNumber;
    }
}
