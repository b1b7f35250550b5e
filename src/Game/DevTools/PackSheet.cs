using System.Numerics;
using Morvane.Engine;
using Morvane.Rules;
using SkiaSharp;

namespace Morvane.Game.DevTools;

/// <summary>The cards of all packs as pictures, in a short and in a long language.</summary>
public static class PackSheet
{
    private const float Day = 24 * 60 * 60;

    public static SKImage Draw(Pilot pilot)
    {
        var former = (LocalizationManager.currentLanguageType, pilot.App.Camera.Screen);
        IAPManager.Instance.InitializeIAP();
        UIRect page = null!;
        pilot.App.Scenes.Register("Packs", scene =>
        {
            scene.AddMasterCanvas();
            var canvas = scene.AddCanvas("Pack", "UI");
            canvas.AddBox(Color.Hex("#CFE4D4")).Fill();
            page = canvas.AddPage();
        });
        pilot.App.Scenes.Load("Packs");
        pilot.Resize(new Vector2(480, 1040));
        pilot.Wait(1);
        var sheet = new ContactSheet(columns: 10);
        foreach (var language in new[] { E_GameLanguage.English, E_GameLanguage.German })
        {
            DialogSheet.Speak(language);
            foreach (var type in Enum.GetValues<E_ShopItemType>().Where(static type => type != E_ShopItemType.unknown))
            {
                var card = page.AddRect("Card");
                Build(card, type);
                pilot.Wait(0.1f);
                sheet.Add(pilot.Picture(), height: 280);
                card.Destroy();
            }
        }
        pilot.Resize(former.Screen);
        DialogSheet.Speak(former.currentLanguageType);
        return sheet.Draw();
    }

    private static void Build(UIRect card, E_ShopItemType type)
    {
        var isFixed = type <= E_ShopItemType.pack_coins_13340;
        var pack = isFixed ? new FixedPackData() : new DynamicPackData();
        (pack.shopItemType, pack.itemTranslationKey) = (type, ShopDataSO.GetItemTranslationKey(type));
        pack.itemsList = type switch
        {
            E_ShopItemType.pack_remove_ads => Items((E_RewardType.none, 1)),
            E_ShopItemType.dynamic_remove_ads => Items((E_RewardType.coin, 500), (E_RewardType.none, 1)),
            E_ShopItemType.dynamic_piggy_bank => Items((E_RewardType.coin, 1500)),
            >= E_ShopItemType.pack_coins_240 and <= E_ShopItemType.pack_coins_13340 => Items((E_RewardType.coin, 13340)),
            >= E_ShopItemType.pack_thunder_s and <= E_ShopItemType.pack_thunder_xl or >= E_ShopItemType.tournament_thunder => Items((E_RewardType.thunder, 960)),
            >= E_ShopItemType.dynamic_undo and <= E_ShopItemType.dynamic_undo_xl => Items((E_RewardType.undo, 70)),
            >= E_ShopItemType.dynamic_thunder and <= E_ShopItemType.dynamic_thunder_xl => Items((E_RewardType.thunder, 350)),
            >= E_ShopItemType.dynamic_wands and <= E_ShopItemType.dynamic_wands_xl => Items((E_RewardType.magic_wand, 56)),
            >= E_ShopItemType.dynamic_shuffle and <= E_ShopItemType.dynamic_shuffle_xl => Items((E_RewardType.shuffle, 70)),
            >= E_ShopItemType.dynamic_coins and <= E_ShopItemType.dynamic_coins_xl => Items((E_RewardType.coin, 10500)),
            _ => Items((E_RewardType.coin, 9000), (E_RewardType.thunder, 32), (E_RewardType.undo, 30), (E_RewardType.magic_wand, 30), (E_RewardType.shuffle, 30)),
        };
        var isSmall = type is >= E_ShopItemType.pack_coins_240 and <= E_ShopItemType.pack_coins_13340;
        var height = isSmall ? 680 : isFixed || type == E_ShopItemType.dynamic_piggy_bank ? 550 : pack.itemsList.Count == 1 ? 650 : 720;
        card.Centred(621, 1344, isSmall ? 568 : 1162, height - 20);
        if (pack is DynamicPackData offer)
        {
            offer.remainingTime.SetTimerValue = (int)(2.4f * Day);
            card.Add(new ShopDynamicPackController(offer, null));
        }
        else
            card.Add(new ShopFixedPackController(pack));
    }

    private static List<ShopPackItemData> Items(params ReadOnlySpan<(E_RewardType Type, int Amount)> items)
    {
        List<ShopPackItemData> list = [];
        foreach (var (type, amount) in items)
            list.Add(new() { itemType = type, amount = amount });
        return list;
    }
}
