using System.Numerics;
using Morvane.Rules;
using SkiaSharp;

namespace Morvane.Game.DevTools;

/// <summary>Draws the cards of all shop packs on a single picture: in English, and in German, which has longer words.</summary>
public static class PackSheet
{
    private const float SecondsPerDay = 24 * 60 * 60;

    public static SKImage Draw(Pilot pilot)
    {
        var previousLanguage = LocalizationManager.currentLanguageType;
        var previousScreenSize = pilot.App.Camera.ScreenSize;
        IAPManager.Instance.InitializeIAP();
        var page = OpenEmptyPage(pilot.App.Scenes);
        pilot.Resize(new Vector2(480, 1040));
        pilot.Wait(1);
        SidebarsManager.Instance?.Object.Active = false;
        var sheet = new ContactSheet(columns: 10);
        foreach (var language in new[] { E_GameLanguage.English, E_GameLanguage.German })
        {
            DialogSheet.SetLanguage(language);
            foreach (var type in Enum.GetValues<E_ShopItemType>().Where(static type => type != E_ShopItemType.unknown))
            {
                var card = page.AddRect("Card");
                BuildCard(card, type);
                pilot.Wait(0.1f);
                sheet.Add(pilot.TakeScreenshot(), visibleHeight: 280);
                card.Destroy();
            }
        }
        pilot.Resize(previousScreenSize);
        DialogSheet.SetLanguage(previousLanguage);
        return sheet.Draw();
    }

    private static UIRect OpenEmptyPage(Scenes scenes)
    {
        UIRect page = null!;
        scenes.Register("Packs", scene =>
        {
            scene.AddMasterCanvas();
            var canvas = scene.AddCanvas("Pack", "UI");
            canvas.AddBox(Color.FromHex("#CFE4D4")).Fill();
            page = canvas.AddPage();
        });
        scenes.Load("Packs");
        return page;
    }

    private static void BuildCard(UIRect card, E_ShopItemType type)
    {
        var isFixedPack = type <= E_ShopItemType.pack_coins_13340;
        var pack = isFixedPack ? new FixedPackData() : new DynamicPackData();
        pack.shopItemType = type;
        pack.itemTranslationKey = ShopDataSO.GetItemTranslationKey(type);
        pack.itemsList = [.. GetContents(type).Select(static content => new ShopPackItemData { itemType = content.RewardType, amount = content.Amount })];
        var size = ShopLayout.GetCardSize(ShopLayout.GetCardKind(pack));
        card.Centred(621, 1344, size.X, size.Y);
        if (pack is DynamicPackData offer)
        {
            offer.remainingTime.SetTimerValue = (int)(2.4f * SecondsPerDay);
            card.Add(new ShopDynamicPackController(offer, null));
        }
        else
            card.Add(new ShopFixedPackController(pack));
    }

    private static PackContent[] GetContents(E_ShopItemType type) => type switch
    {
        E_ShopItemType.dynamic_piggy_bank => [new(E_RewardType.coin, 1500)],
        E_ShopItemType.zen_a or E_ShopItemType.zen_b or E_ShopItemType.zen_c => [new(E_RewardType.coin, 500)],
        _ => PackContents.GetContents(type)!,
    };
}
