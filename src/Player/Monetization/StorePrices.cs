using System.Globalization;

namespace Morvane.Player;

/// <summary>Prices of all products. The amount is the same in euros, pounds and dollars.</summary>
internal static class StorePrices
{
    private const string CheapTierSuffix = "_rest";

    /// <summary>Prices of packs that exist in three sizes, smallest first.</summary>
    private static readonly Dictionary<string, decimal[]> _packPricesBySize = new()
    {
        ["dynamic_undos"] = [2.99m, 5.99m, 12.99m],
        ["dynamic_thunder"] = [2.99m, 7.99m, 14.99m],
        ["dynamic_magic_wands"] = [3.99m, 9.99m, 19.99m],
        ["dynamic_shuffle"] = [3.99m, 9.99m, 19.99m],
        ["dynamic_coins"] = [3.99m, 9.99m, 19.99m],
        ["dynamic_combi_deal"] = [3.99m, 9.99m, 19.99m],
        ["tournament_thunder"] = [9.99m, 14.99m, 24.99m],
    };

    private static readonly Dictionary<string, decimal> _packPrices = new()
    {
        ["pack_super"] = 4.99m, ["pack_mega"] = 9.99m, ["pack_brilliant"] = 19.99m, ["pack_ultimate"] = 49.99m,
        ["pack_thunder_s"] = 2.99m, ["pack_thunder_l"] = 14.99m, ["pack_thunder_xl"] = 59.99m,
        ["pack_remove_ads"] = 6.99m, ["dynamic_remove_ads"] = 6.99m,
        ["pack_coins_240"] = 0.99m, ["pack_coins_720"] = 2.99m, ["pack_coins_1340"] = 4.99m,
        ["pack_coins_2940"] = 9.99m, ["pack_coins_6240"] = 19.99m, ["pack_coins_13340"] = 39.99m,
        ["dynamic_starter_pack"] = 1.99m, ["dynamic_piggy_bank"] = 2.99m,
        ["zen_a"] = 4.99m, ["zen_b"] = 5.99m, ["zen_c"] = 6.99m,
    };

    public static decimal GetPrice(E_IAPProduct product)
    {
        var name = IAPManager.GetServerItemNameFromProductId($"{product}");
        var price = _packPrices.TryGetValue(name, out var knownPrice) ? knownPrice : GetPriceBySize(name);
        var isCheapTier = $"{product}".EndsWith(CheapTierSuffix, StringComparison.Ordinal);
        return isCheapTier ? GetReducedPrice(price) : price;
    }

    /// <summary>Returns the price of a pack that exists in three sizes. The name of a larger pack ends with "_l" or "_xl".</summary>
    private static decimal GetPriceBySize(string packName)
    {
        if (packName.EndsWith("_xl", StringComparison.Ordinal))
            return _packPricesBySize[packName[..^3]][2];
        if (packName.EndsWith("_l", StringComparison.Ordinal))
            return _packPricesBySize[packName[..^2]][1];
        return _packPricesBySize[packName][0];
    }

    /// <summary>Reduces a price to about 60 %, ending in .99.</summary>
    private static decimal GetReducedPrice(decimal price) => Math.Max(Math.Round(price * 0.6m), 1) - 0.01m;
}

/// <summary>Currency and price format of a country.</summary>
/// <param name="CountryCode">ISO code with two letters; empty if unknown.</param>
internal readonly record struct CountryPriceFormat(string CountryCode)
{
    private static readonly string[] _euroCountries = ["AT", "BE", "DE", "ES", "FI", "FR", "IE", "IT", "LU", "MC", "NL"];

    public string CurrencyCode
    {
        get
        {
            if (_euroCountries.Contains(CountryCode))
                return "EUR";
            return CountryCode == "GB" ? "GBP" : "USD";
        }
    }

    public string Format(decimal price)
    {
        var number = price.ToString("0.00", CultureInfo.InvariantCulture);
        return CurrencyCode switch
        {
            "EUR" => $"{number.Replace('.', ',')}\u00A0€",
            "GBP" => $"£{number}",
            _ => $"${number}",
        };
    }
}
