using Morvane.Rules;

namespace Morvane.World;

/// <summary>Lists the offers in the shop, and notifies players of new ones.</summary>
internal static class Shop
{
    /// <summary>
    /// After winning this level, players get the offer for new players again, unless they have bought it. It first starts when the game first requests
    /// the shop's items.
    /// </summary>
    private const int StarterOfferLevel = 11;

    /// <summary>After winning this level, players get the offer to remove ads.</summary>
    private const int AdRemovalOfferLevel = 18;

    private const int StarterOfferHours = 48, AdRemovalOfferHours = 72;

    /// <summary>Level that players must have won before they get push messages about holiday offers and daily offers.</summary>
    private const int MinWonLevelForRegularOffers = 20;

    /// <summary>Some packs have item names that consist of this prefix and their <see cref="E_ShopItemType"/>.</summary>
    public const string PackNamePrefix = "pack_";

    /// <summary>Value of <see cref="Player.starterOffer"/> after the player has bought the offer.</summary>
    public static readonly DateTime StarterOfferBought = DateTime.UnixEpoch;

    /// <summary>Sends the items that the player can buy now. The first request also starts the offer for new players.</summary>
    public static void AddToResponse(RequestContext context)
    {
        var player = context.Player;
        if (player.starterOffer == default)
            player.starterOffer = context.Now;
        context.Add("items", GetItems(context));
    }

    /// <summary>Starts the offer that players get after winning this level, if there is one.</summary>
    public static void StartOfferAfterLevel(RequestContext context, int level)
    {
        var player = context.Player;
        if (level == StarterOfferLevel && player.starterOffer != StarterOfferBought)
        {
            player.starterOffer = context.Now;
            SendPush(context, GetStarterOffer(player, context.Now));
        }
        else if (level == AdRemovalOfferLevel)
        {
            player.quietOffer = context.Now;
            SendPush(context, GetAdRemovalOffer(player, context.Now));
        }
    }

    /// <summary>
    /// Sends a push message about the most important current offer, if the player has just logged in and has won enough levels. Called whenever the game
    /// requests the player's data.
    /// </summary>
    public static void SendLoginOffer(RequestContext context)
    {
        var wonLevel = context.Database.Progress.GetHighestWonLevel(context.Player.id);
        if (!context.Session.IsLoggingIn || wonLevel < StarterOfferLevel)
            return;
        var offer = GetStarterOffer(context.Player, context.Now) ?? GetAdRemovalOffer(context.Player, context.Now);
        if (offer is null && wonLevel >= MinWonLevelForRegularOffers)
            offer = GetHolidayOffer(context.Now) ?? GetDailyOffer(context.Now);
        SendPush(context, offer);
    }

    private static List<ShopItem> GetItems(RequestContext context)
    {
        var player = context.Player;
        var now = context.Now;
        ShopItem?[] currentOffers =
        [
            GetHolidayOffer(now),
            GetStarterOffer(player, now),
            GetAdRemovalOffer(player, now),
            GetTournamentOffer(context),
            GetDailyOffer(now),
            GetPiggyBank(player, now),
        ];
        return [.. currentOffers.OfType<ShopItem>(), .. GetPermanentPacks(player)];
    }

    private static ShopItem? GetHolidayOffer(DateTime now)
    {
        var holiday = Holidays.FindCurrent(now);
        if (holiday is null || holiday.PackName.Length == 0)
            return null;
        var end = holiday.Period.End;
        return CreateItem($"{holiday.PackName}_xl_{end.Year}", PackContents.HolidayPack, end - now);
    }

    private static ShopItem? GetStarterOffer(Player player, DateTime now)
    {
        var end = player.starterOffer.AddHours(StarterOfferHours);
        return now < end ? CreateItem($"{E_ShopItemType.dynamic_starter_pack}", PackContents.StarterPack, end - now) : null;
    }

    private static ShopItem? GetAdRemovalOffer(Player player, DateTime now)
    {
        var end = player.quietOffer.AddHours(AdRemovalOfferHours);
        var isAvailable = now < end && !player.wallet.adsRemoved;
        return isAvailable ? CreateItem($"{E_ShopItemType.dynamic_remove_ads}", PackContents.RemoveAdsOffer, end - now) : null;
    }

    private static ShopItem? GetTournamentOffer(RequestContext context)
    {
        var currentLevel = context.Database.Progress.GetHighestWonLevel(context.Player.id) + 1;
        var tournament = EventCalendar.GetTournament(context.Now);
        if (currentLevel < UnlockLevels.Tournaments || !tournament.Contains(context.Now))
            return null;
        // Players can buy this pack once per tournament.
        if (context.Player.season.thunderPack == tournament.StartDayNumber)
            return null;
        return CreateItem($"{PackNamePrefix}{E_ShopItemType.tournament_thunder}", PackContents.GetThunderPack(sizeIndex: 0), tournament.End - context.Now);
    }

    private static ShopItem GetDailyOffer(DateTime now)
    {
        var (pack, contents) = PackContents.GetDailyOffer(DateOnly.FromDateTime(now));
        return CreateItem($"{pack}", contents, GetTimeUntilMidnight(now));
    }

    /// <summary>Returns the player's piggy bank, which is for sale when it is at least half full.</summary>
    private static ShopItem? GetPiggyBank(Player player, DateTime now)
    {
        var coins = player.wallet.piggyBank;
        if (coins < WinRewards.MaxPiggyBankCoins / 2)
            return null;
        return CreateItem($"{E_ShopItemType.dynamic_piggy_bank}", [new(E_RewardType.coin, coins)], GetTimeUntilMidnight(now));
    }

    private static IEnumerable<ShopItem> GetPermanentPacks(Player player)
    {
        foreach (var (pack, contents) in PackContents.PermanentPacks)
        {
            var isAlreadyOwned = pack == E_ShopItemType.pack_remove_ads && player.wallet.adsRemoved;
            if (!isAlreadyOwned)
                yield return CreateItem($"{pack}", contents, timeLeft: null);
        }
    }

    private static TimeSpan GetTimeUntilMidnight(DateTime now) => now.Date.AddDays(1) - now;

    /// <param name="timeLeft">Time until the offer ends; null for packs that are always for sale.</param>
    private static ShopItem CreateItem(string name, PackContent[] contents, TimeSpan? timeLeft)
    {
        var items = contents.Select(static content => new PackItem(RewardNames.GetNameInRequests(content.RewardType), content.Amount));
        return new ShopItem(name, [.. items], (int?)timeLeft?.TotalSeconds);
    }

    /// <summary>Sends a push message about an offer. Does nothing if the offer is null.</summary>
    private static void SendPush(RequestContext context, ShopItem? offer)
    {
        if (offer is not null)
            context.World.SendPush(context.Player.id, PushMessage.Create("shop_item_available", offer));
    }

    /// <param name="expires">
    /// Seconds until the offer ends; null for packs that are always for sale. Must not be null for any other offer, as the game would treat it as
    /// expired.
    /// </param>
    private sealed record ShopItem(string name, List<PackItem> contents, int? expires);
    private sealed record PackItem(string item, int amount);
}
