using Morvane.Rules;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>Lists the offers in the shop, and credits purchases.</summary>
internal static class Shop
{
    /// <summary>Maximum length of the transaction id and the item's name together.</summary>
    private const int LongestOrder = 200;

    /// <summary>Maximum number of purchases per player and day. They are stored for ever, and nothing else limits free ones.</summary>
    private const int MostADay = 100;

    private const int StarterHours = 48, QuietHours = 72;

    /// <summary>Number of won levels after which players get the offer for new players, the offer to remove ads, and all other offers.</summary>
    private const int FirstOffer = 11, QuietOffer = 18, LevelOfOffers = 20;

    /// <summary>Purchases that aren't named after an <see cref="E_ShopItemType"/>: the zen pass, and packs with an additional prefix.</summary>
    private const string ZenPass = "zen_event_pass", PackPrefix = "pack_";

    public static void Tell(Call call) => call.Tell("items", ItemsFor(call).ToList());

    private static IEnumerable<Item> ItemsFor(Call call)
    {
        var (player, now) = (call.Player, call.Now);
        if (OfHoliday(now) is { } holiday)
            yield return holiday;
        if (player.starterOffer == default)
            player.starterOffer = now;
        if (Starter(player, now) is { } starter)
            yield return starter;
        if (Quiet(player, now) is { } quiet)
            yield return quiet;
        if (call.Store.LastWin(player.id) + 1 >= FirstLevels.Tournaments && Calendar.Tournament(now) is var tournament && tournament.Holds(now))
            yield return Write($"{PackPrefix}{E_ShopItemType.tournament_thunder}", PackContents.Bolts(0), tournament.End - now);
        yield return OfferOfDay(now);
        if (player.wallet.piggyBank >= Winnings.MaxPiggyBankCoins / 2)
            yield return Write(E_ShopItemType.dynamic_piggy_bank, [new(E_RewardType.coin, player.wallet.piggyBank)], UntilMidnight(now));
        foreach (var (pack, contents) in PackContents.Fixed)
            if (pack != E_ShopItemType.pack_remove_ads || !player.wallet.adsRemoved)
                yield return Write($"{pack}", contents, null);
    }

    private static Item? OfHoliday(DateTime now) => Holidays.At(now) is { Pack.Length: > 0 } holiday
        ? Write($"{holiday.Pack}_xl_{holiday.Period.End.Year}", PackContents.Holiday, holiday.Period.End - now)
        : null;

    private static Item? Starter(Player player, DateTime now) => player.starterOffer.AddHours(StarterHours) is var end && now < end
        ? Write(E_ShopItemType.dynamic_starter_pack, PackContents.Starter, end - now)
        : null;

    private static Item? Quiet(Player player, DateTime now) => player.quietOffer.AddHours(QuietHours) is var end && now < end && !player.wallet.adsRemoved
        ? Write(E_ShopItemType.dynamic_remove_ads, PackContents.PeaceAndQuiet, end - now)
        : null;

    private static Item OfferOfDay(DateTime now)
    {
        var (pack, contents) = PackContents.OfDay(DateOnly.FromDateTime(now));
        return Write(pack, contents, UntilMidnight(now));
    }

    private static TimeSpan UntilMidnight(DateTime now) => now.Date.AddDays(1) - now;

    private static Item Write(E_ShopItemType pack, PackContent[] contents, TimeSpan left) => Write($"{pack}", contents, left);
    private static Item Write(string name, PackContent[] contents, TimeSpan? left) =>
        new(name, [.. contents.Select(content => new Line(RewardNames.Item(content.Item), content.Amount))], left is { } time ? (int)time.TotalSeconds : null);

    /// <param name="expires">
    /// Seconds until the offer ends. Only null for packs that are always for sale: the game takes other offers without a time as expired.
    /// </param>
    private sealed record Item(string name, List<Line> contents, int? expires);
    private sealed record Line(string item, int amount);

    /// <summary>Sends a push message about one offer after each login.</summary>
    public static void TellOffer(Call call)
    {
        var (player, now) = (call.Player, call.Now);
        var level = call.Store.LastWin(player.id);
        if (call.Visit.Replays && level >= FirstOffer)
            Announce(call, Starter(player, now) ?? Quiet(player, now) ?? (level < LevelOfOffers ? null : OfHoliday(now) ?? OfferOfDay(now)));
    }

    /// <summary>Starts the offer that players get after winning this level, if there is one.</summary>
    public static void OfferAfter(Call call, int level)
    {
        var (player, now) = (call.Player, call.Now);
        if (level == FirstOffer && player.starterOffer != DateTime.UnixEpoch)
        {
            player.starterOffer = now;
            Announce(call, Starter(player, now));
        }
        else if (level == QuietOffer)
        {
            player.quietOffer = now;
            Announce(call, Quiet(player, now));
        }
    }

    private static void Announce(Call call, Item? offer)
    {
        if (offer is not null)
            call.World.Push(call.Player.id, Push.Write("shop_item_available", offer));
    }

    /// <summary>Credits a purchase. There is no receipt to verify, so purchases are only accepted on a server with play money.</summary>
    public static void Buy(Call call)
    {
        if (call["external_id"].Length + call["item"].Length > LongestOrder)
            return;
        call.Tell("external_id", call["external_id"]);
        if (!call.World.Settings.PlayMoney || !call.Player.ads.Allow(call.Request, DateOnly.FromDateTime(call.Now), MostADay))
        {
            // The game would take any response but an error as a confirmation.
            call.Refuse(Errors.RequestNotFound);
            return;
        }
        var (player, wallet, name) = (call.Player, call.Player.wallet, call["item"]);
        if (name.StartsWith("holiday_", StringComparison.Ordinal) && name.Length > 5)
            name = name[..^5];
        var isPack = Enum.TryParse<E_ShopItemType>(name, out var pack) || Enum.TryParse(name.Replace(PackPrefix, ""), out pack);
        var removesAds = isPack && pack is E_ShopItemType.pack_remove_ads or E_ShopItemType.dynamic_remove_ads;
        // The removal of ads is permanent, and also valid for other accounts of the same person. So accept it even if the transaction is already
        // known.
        wallet.adsRemoved |= removesAds;
        if (!call.Store.AddPurchase(player.id, call["external_id"], call["item"], call.Now))
        {
            if (!removesAds)
                call.Refuse(Errors.DuplicateTransaction);
            return;
        }
        if (name == ZenPass)
        {
            ZenEvents.BuyPass(call);
            wallet.Give(E_RewardType.coin, CoinsFor.ZenPass);
            return;
        }
        if (!isPack)
            return;
        if (pack == E_ShopItemType.dynamic_piggy_bank)
        {
            wallet.Give(E_RewardType.coin, wallet.piggyBank);
            wallet.piggyBank = 0;
        }
        foreach (var content in PackContents.ContentsOf(pack) ?? [])
            wallet.Give(content.Item, content.Amount);
        if (pack == E_ShopItemType.dynamic_starter_pack)
            player.starterOffer = DateTime.UnixEpoch;
        if ($"{pack}".StartsWith($"{E_ShopItemType.tournament_thunder}", StringComparison.Ordinal))
            player.season.thunderPack = Calendar.Tournament(call.Now).Day;
    }
}
