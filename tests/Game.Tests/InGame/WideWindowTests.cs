namespace Morvane.Game.Tests.InGame;

public class WideWindowTests
{
    /// <summary>Whoever drags a window into another shape sees what he would see if it had opened so.</summary>
    [Theory]
    [InlineData("900x506")]
    [InlineData("480x853")]
    public void A_window_of_another_shape_looks_as_if_it_had_always_been_so(string size)
    {
        Assert.Equal(Play(size, size, size), Play("480x853", "900x506", size));

        static byte[] Play(string first, string then, string last)
        {
            using var pilot = Tests.Play.Game();
            pilot.Do($"size {first}", "level 20", "wait 1", $"size {then}", "wait for playing 5", "wait 1");
            foreach (var tile in MorvaneBoardManager.Instance!.levelLoader.AllTiles.Where(tile => tile.IsUncovered).Take(3).ToList())
                pilot.Do($"tap {tile.Object.Name}", "wait 0.1");
            pilot.Do($"size {last}", "wait 3");
            using var picture = pilot.App.Picture();
            return picture.PeekPixels().GetPixelSpan().ToArray();
        }
    }

    [Theory]
    [InlineData("1920x1080")]
    [InlineData("800x600")]
    [InlineData("1280x1024")]
    [InlineData("768x1024")]
    [InlineData("2560x1080")]
    public void Nothing_lies_on_the_stones(string size)
    {
        using var pilot = Tests.Play.Game();
        pilot.Do($"size {size}", "level 1000", "wait for playing 5", "wait 1");
        var screen = MainGameUIController.Instance!;
        UIRect[] around =
        [
            screen.queueBarVisualController.Rect, .. screen.topDisplayer.Object.GetAll<Label>().Select(label => label.Rect),
            .. screen.Object.GetAll<GameFunctionButtonManager>().Select(button => button.Rect),
        ];
        foreach (var tile in MorvaneBoardManager.Instance!.levelLoader.AllTiles)
        {
            var stone = Box.Around(tile.Object.Position, MorvaneTile.Size * tile.Object.Scale);
            Assert.All(around, part => Assert.True(part.WorldBounds.Meet(stone).Empty, $"{tile.Object.Name} lies under {part.Name}"));
        }
    }
}
