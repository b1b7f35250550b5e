using System.Globalization;
using Morvane.Rules;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>Credits what players buy in the <see cref="Shop"/> with real or play money.</summary>
internal static class Purchases
{
    /// <summary>Item name of the zen pass. Other items are identified by their <see cref="E_ShopItemType"/>.</summary>
    private const string ZenPassItemName = "zen_event_pass";

    /// <summary>
    /// Maximum number of purchases per player and day. Purchases are stored for ever, and those without payment have no other limit.
    /// </summary>
    private const int MaxPurchasesPerDay = 100;

    /// <summary>Maximum number of characters in a purchase's transaction id and item name together. The game never sends more.</summary>
    private const int MaxPurchaseTextLength = 200;

    /// <summary>All packs, by the names of their types.</summary>
    private static readonly Dictionary<string, E_ShopItemType> _packsByName = Enum.GetValues<E_ShopItemType>().ToDictionary(static pack => $"{pack}");

    /// <summary>Credits a purchase. The server can't verify payments, so it only accepts purchases if its settings grant them for free.</summary>
    public static void Credit(RequestContext context)
    {
        var transactionId = context["external_id"];
        var itemName = context["item"];
        if (transactionId.Length + itemName.Length > MaxPurchaseTextLength)
            return;
        context.Add("external_id", transactionId);
        if (!context.World.Settings.GrantsFreePurchases || !TryCountPurchase(context))
        {
            // The game takes any response except an error as a confirmation.
            context.Refuse(Errors.RequestNotFound);
            return;
        }

        var pack = FindPack(itemName);
        var removesAds = pack is E_ShopItemType.pack_remove_ads or E_ShopItemType.dynamic_remove_ads;
        // The removal of ads is permanent, and also valid for the buyer's other accounts. So accept it even if the transaction is already known.
        if (removesAds)
            context.Player.wallet.adsRemoved = true;
        var isNewTransaction = context.Database.Accounts.TryAddPurchase(context.Player.id, transactionId, itemName, context.Now);
        if (isNewTransaction)
        {
            CreditItem(context, itemName, pack);
            AddPriceInEuros(context);
        }
        else if (!removesAds)
            context.Refuse(Errors.DuplicateTransaction);
    }

    /// <returns>False if the player has already reached the limit for today.</returns>
    private static bool TryCountPurchase(RequestContext context) =>
        context.Player.ads.TryCountAction(context.RequestName, DateOnly.FromDateTime(context.Now), MaxPurchasesPerDay);

    /// <summary>Returns the pack with this item name. Null if the item isn't a pack.</summary>
    private static E_ShopItemType? FindPack(string itemName)
    {
        var name = itemName;
        // Remove the year from the names of holiday packs, such as "holiday_easter_xl_2027".
        if (name.StartsWith("holiday_", StringComparison.Ordinal))
            name = name[..^5];
        // Some names have a prefix that isn't part of the pack's type, such as "pack_tournament_thunder".
        if (!_packsByName.ContainsKey(name) && name.StartsWith(Shop.PackNamePrefix, StringComparison.Ordinal))
            name = name[Shop.PackNamePrefix.Length..];
        return _packsByName.TryGetValue(name, out var pack) ? pack : null;
    }

    /// <summary>
    /// Adds the price in euros to the response. The game then reports the purchase to analytics. Not called for restored purchases, because they were
    /// already reported when they were paid.
    /// </summary>
    private static void AddPriceInEuros(RequestContext context)
    {
        // No conversion is needed: the store has the same price in euros, pounds and dollars.
        var isValid = decimal.TryParse(context["user_price"], NumberStyles.AllowDecimalPoint, CultureInfo.InvariantCulture, out var price);
        // The game sends 0 if it doesn't know the price.
        if (isValid && price > 0)
            context.Add("out_eur", price);
    }

    private static void CreditItem(RequestContext context, string itemName, E_ShopItemType? pack)
    {
        if (itemName == ZenPassItemName)
        {
            ZenEvents.ActivatePass(context);
            context.Player.wallet.ChangeBalance(E_RewardType.coin, CoinRewards.ZenPass);
        }
        else if (pack is not null)
            CreditPack(context, pack.Value);
    }

    private static void CreditPack(RequestContext context, E_ShopItemType pack)
    {
        var player = context.Player;
        var wallet = player.wallet;
        foreach (var content in PackContents.GetContents(pack) ?? [])
            wallet.ChangeBalance(content.RewardType, content.Amount);
        switch (pack)
        {
            case E_ShopItemType.dynamic_piggy_bank:
                var boughtCoins = GetBoughtPiggyBankCoins(context);
                wallet.ChangeBalance(E_RewardType.coin, boughtCoins);
                wallet.piggyBank -= boughtCoins;
                break;
            case E_ShopItemType.dynamic_starter_pack:
                player.starterOffer = Shop.StarterOfferBought;
                break;
            case E_ShopItemType.tournament_thunder or E_ShopItemType.tournament_thunder_l or E_ShopItemType.tournament_thunder_xl:
                // Players can buy this pack once per tournament. If the purchase only arrives after the tournament, they can still buy it in the next one.
                var tournament = EventCalendar.GetTournament(context.Now);
                if (tournament.Contains(context.Now))
                    player.season.thunderPack = tournament.StartDayNumber;
                break;
        }
    }

    /// <summary>
    /// Returns how many of the coins in the piggy bank the player has bought. Coins that they won after the payment stay there, as in the game.
    /// </summary>
    private static int GetBoughtPiggyBankCoins(RequestContext context)
    {
        var availableCoins = context.Player.wallet.piggyBank;
        var reportedCoins = context.GetInt("coins");
        // Older versions of the game don't report the number of coins.
        return reportedCoins > 0 ? Math.Min(reportedCoins, availableCoins) : availableCoins;
    }
}
