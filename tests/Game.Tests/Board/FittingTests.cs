using System.Numerics;

namespace Morvane.Game.Tests.Board;

public class FittingTests : BoardTest
{
    [Theory]
    [InlineData(4, 0, 8.4f, 1.25f)] // small board: limited by the largest tile size
    [InlineData(10, 4, 8.4f, 0.6232f)] // limited by the width
    [InlineData(2, 12, 8.4f, 0.672f)] // limited by the height
    public void The_board_fills_its_space_up_to_the_largest_tile_size(float width, float height, float room, float scale) =>
        Assert.Equal(scale, MorvaneBoardSizeAndCenter.IncreaseBoardSize(Box.FromCentre(Vector2.Zero, new(width, height)), 6.36f, room, maxTileSize: 0.875f), 3);

    [Fact]
    public void The_tiles_are_centred_in_the_space_for_the_board()
    {
        var offset = MorvaneBoardSizeAndCenter.GetOffsetToCenterBoard(new Box(new(1, -3), new(4, -1)), 2, 5, -1);
        Assert.Equal(new Vector2(-5, 6), offset);
    }

    [Fact]
    public void Removing_ads_or_moving_the_queue_bar_during_a_level_updates_the_whole_layout()
    {
        Progress.LastAvailableLevel = 20;
        Progress.CurrentlyPlayingLevel = 20;
        Assert.NotEqual(DescribeNewLevel(), DescribeAfter(BuyRemoveAds));
        Assert.NotEqual(DescribeNewLevel(), DescribeAfter(Settings.ToggleQueueBarAtBottom));

        string DescribeNewLevel()
        {
            LayTiles("ABCDEFABCDEFABCDEFABCDEFABCDEFABCDEF");
            return DescribeLayout();
        }

        string DescribeAfter(Action change)
        {
            change();
            var layout = DescribeLayout();
            Assert.Equal(DescribeNewLevel(), layout);
            return layout;
        }

        string DescribeLayout()
        {
            Pilot.Wait(1);
            var screen = MainGameUIController.Instance!;
            return $"{Pilot.App.Camera.HalfHeight} {Board.Object.Position} {Board.Object.Scale} " +
                $"{screen.boosterButtons.Rect.Position} {screen.queueBarVisualController.Rect.Position}";
        }
    }

    private void BuyRemoveAds()
    {
        IAPManager.Instance.InitializeIAP();
        Pilot.Wait(1);
        IAPManager.Instance.BuyProduct(Rules.E_ShopItemType.pack_remove_ads, []);
        IAPManager.Instance.Store.CompletePayment();
        APIManager.MessageReceivedHandler($$"""{"response":"iap_purchase","request_id":"0","external_id":"{{Shop.PaidOrders.All.Last().externalId}}"}""");
    }

    [Theory]
    [InlineData(3, 90, 0)]
    [InlineData(4, 30, 90)]
    [InlineData(7, 30, 60)]
    [InlineData(13, 5, 8)] // halves are rounded to even numbers
    [InlineData(13, 3, 4)]
    [InlineData(80, 100, 125)]
    [InlineData(319, 100, 100)]
    [InlineData(500, 100, 90)]
    [InlineData(961, 100, 85)]
    [InlineData(2001, 100, 80)]
    public void Experienced_players_get_less_time_for_three_stars(int lastAvailableLevel, int tileCount, int seconds)
    {
        Progress.LastAvailableLevel = lastAvailableLevel;
        Assert.Equal(seconds, LevelLoader.Calculate3StarsTimeLimit(tileCount));
    }
}
