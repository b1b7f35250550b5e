/*
 * Opens the shop and the tileset screen on a bare master canvas and checks what they display. Each
 * test drives its own pilot: it shows a screen through ScreensManager, feeds in data or currency,
 * lets time pass with Wait and then reads the behaviours in the current screen's tree. Cards need
 * that time to appear, so a check directly after ShowScreen finds none.
 */
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Game.Tests.Monetization;

public sealed class ShopScreenTests : IDisposable
{
    /// <summary>
    /// Of these packs, only CoinPack is displayed for good: the shop has no card for UnknownPack's
    /// name, EmptyPack contains nothing, and UndoPack expires after 3 seconds.
    /// </summary>
    private const string UndoPack = """{"name":"dynamic_undo_l","contents":[{"item":"booster_undo","amount":30}],"expires":3}""",
        CoinPack = """{"name":"pack_coins_240","contents":[{"item":"coins","amount":240}]}""",
        UnknownPack = """{"name":"pack_of_wolves","contents":[{"item":"coins","amount":1}]}""",
        EmptyPack = """{"name":"dynamic_coins","contents":[],"expires":60}""";

    private readonly Pilot _pilot = TestGame.StartPart(page => page.App.Scenes.Active!.AddMasterCanvas());

    public void Dispose() => _pilot.Dispose();

    private static void ReceivePacks(params string[] items)
    {
        Assert.True(JsonData.TryParse($$"""{"items":[{{string.Join(',', items)}}]}""", out var response));
        Shop.SetShopData(response);
    }

    private static IEnumerable<string> CardNames =>
        ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<ShopPackController>().Select(card => card.Object.Name);

    [Fact]
    public void The_open_shop_adds_new_packs_and_removes_expired_ones()
    {
        IAPManager.Instance.InitializeIAP();
        _pilot.Wait(1);
        ScreensManager.Instance!.ShowScreen(E_ScreenName.Shop);
        ReceivePacks(EmptyPack, CoinPack, UnknownPack);
        _pilot.Wait(0.5f);
        Assert.Equal(["pack_coins_240"], CardNames);
        ReceivePacks(UndoPack, CoinPack);
        _pilot.Wait(1);
        Assert.Equal(["dynamic_undo_l", "pack_coins_240"], CardNames);
        // UndoPack has already been there for 1 second, so 4 more exceed its 3. No new data
        // arrives in between, so the open screen must remove the card by itself.
        _pilot.Wait(4);
        Assert.Equal(["pack_coins_240"], CardNames);

        ScreensManager.Instance.CloseCurrentScreen();
        _pilot.Wait(0.5f);
        ScreensManager.Instance.ShowScreen(E_ScreenName.Shop);
        Assert.Empty(CardNames);
    }

    [Fact]
    public void Tilesets_can_be_bought_although_their_pictures_cannot_be_loaded()
    {
        MorvaneGame.Settings.ContentNetwork = "game:/nowhere";
        ScreensManager.Instance!.ShowScreen(E_ScreenName.EditTilesets);
        _pilot.Wait(2);
        Assert.Equal(6, ScreensManager.Instance.CurrentScreen!.Object.GetBehavioursInTree<TilesetCellview>().Count);
        // 249 is one short of the price: the purchase is refused, and 1 more leads to the
        // confirmation.
        Inventory.IncreaseZenSilver(249, false, false);
        _pilot.Execute("tap mahjong/Buy", "wait 0.5");
        Assert.Equal(E_SimpleDialogType.cant_purchase_tileset, PopUpsManager.Instance!.simpleDialog.CurrentDialogType);
        Inventory.IncreaseZenSilver(1, false, false);
        _pilot.Execute("tap Yes", "wait 0.5", "tap mahjong/Buy", "wait 0.5");
        Assert.Equal((E_SimpleDialogType.confirm_tileset_purchase, E_TilesetName.mahjong),
            (PopUpsManager.Instance.simpleDialog.CurrentDialogType, Tilesets.TilesetToPurchaseName));
    }
}
