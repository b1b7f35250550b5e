using Morvane.Rules;

namespace Morvane.Player;

/// <summary>
/// Finds the store's product for a pack, and the other way round. A product id is the name of a product and the suffix of its price tier, such as
/// "pack_super_t1". Several packs can share one product.
/// </summary>
internal static class StoreProductIds
{
    private const string FirstTierSuffix = "_t1", OtherTierSuffix = "_rest";

    /// <summary>ISO codes of the countries in the first price tier.</summary>
    private static readonly string[] _firstTierCountries =
    [
        "AU", "AT", "BE", "CA", "CZ", "DK", "FI", "FR", "DE", "IE", "IT", "LU", "NL", "NZ", "NO", "ES", "SE", "CH", "GB", "US", "HK", "IS", "JP",
        "MC", "SG", "KR", "PL",
    ];

    /// <param name="countryCode">ISO code of the country.</param>
    public static bool IsFirstTierCountry(string countryCode) => _firstTierCountries.Contains(countryCode);

    /// <summary>Returns the product id of a pack.</summary>
    /// <param name="isFirstTier">Whether the pack is sold in the first price tier, which has higher prices.</param>
    public static string GetProductId(E_ShopItemType pack, bool isFirstTier) => GetProductName(pack) + (isFirstTier ? FirstTierSuffix : OtherTierSuffix);

    public static string GetProductName(E_ShopItemType pack)
    {
        // All holiday packs share the same three products, one for each size.
        if (PackContents.IsHolidayPack(pack))
        {
            return PackContents.GetSizeIndex(pack) switch
            {
                0 => "dynamic_combi_deal",
                1 => "dynamic_combi_deal_l",
                _ => "dynamic_combi_deal_xl",
            };
        }
        return pack switch
        {
            E_ShopItemType.dynamic_undo or E_ShopItemType.dynamic_undo_l => "dynamic_undos_l",
            E_ShopItemType.dynamic_undo_xl => "dynamic_undos_xl",
            E_ShopItemType.dynamic_wands => "dynamic_magic_wands",
            E_ShopItemType.dynamic_wands_l => "dynamic_magic_wands_l",
            E_ShopItemType.dynamic_wands_xl => "dynamic_magic_wands_xl",
            _ => $"{pack}",
        };
    }

    /// <summary>Returns a product id without its price tier.</summary>
    public static string GetProductName(string productId)
    {
        foreach (var suffix in new[] { FirstTierSuffix, OtherTierSuffix })
            if (productId.EndsWith(suffix, StringComparison.Ordinal))
                return productId[..^suffix.Length];
        return productId;
    }

    /// <summary>Returns the first pack that is sold as this product.</summary>
    public static E_ShopItemType GetPack(string productId)
    {
        var name = GetProductName(productId);
        return Enum.GetValues<E_ShopItemType>().FirstOrDefault(pack => GetProductName(pack) == name, E_ShopItemType.unknown);
    }
}
