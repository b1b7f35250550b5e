using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game.Tests.InGame;

public class WideWindowTests
{
    [Theory]
    [InlineData("900x506")]
    [InlineData("480x853")]
    public void A_resized_window_looks_the_same_as_one_that_always_had_this_size(string size)
    {
        Assert.Equal(PlayAndCapture(size, size, size), PlayAndCapture("480x853", "900x506", size));

        static byte[] PlayAndCapture(string firstSize, string secondSize, string lastSize)
        {
            using var pilot = TestGame.Start();
            pilot.Execute($"size {firstSize}", "level 20", "wait 1", $"size {secondSize}", "wait for playing 5", "wait 1");
            foreach (var tile in MorvaneBoardManager.Instance!.levelLoader.AllTiles.Where(tile => tile.IsUncovered).Take(3).ToList())
                pilot.Execute($"tap {tile.Object.Name}", "wait 0.1");
            pilot.Execute($"size {lastSize}", "wait 3");
            using var picture = pilot.App.RenderToImage();
            return picture.PeekPixels().GetPixelSpan().ToArray();
        }
    }

    [Fact]
    public void Boosters_shrink_in_place_before_the_auto_complete_button_appears()
    {
        using var pilot = TestGame.Start();
        pilot.Execute("size 1600x900", "level 20", "wait for playing 5", "wait 1");
        var middleButton = MainGameUIController.Instance!.boosterButtons.Object.GetBehavioursInTree<GameFunctionButtonManager>()[1].Rect;
        var (position, scale) = (middleButton.Position, middleButton.Scale.X);
        MorvaneBoardManager.ShowAutoCompleteButton.Raise();
        pilot.Wait(0.4f);
        Assert.InRange(middleButton.Scale.X, 0, 0.8f * scale);
        Assert.InRange(Vector2.Distance(position, middleButton.Position), 0, 0.01f);
    }

    [Theory]
    [InlineData("1920x1080")]
    [InlineData("800x600")]
    [InlineData("1280x1024")]
    [InlineData("768x1024")]
    [InlineData("2560x1080")]
    public void No_part_of_the_interface_covers_the_tiles(string size)
    {
        using var pilot = TestGame.Start();
        pilot.Execute($"size {size}", "level 1000", "wait for playing 5", "wait 1");
        var screen = MainGameUIController.Instance!;
        UIRect[] around =
        [
            screen.queueBarVisualController.Rect, .. screen.topDisplayer.Object.GetBehavioursInTree<Label>().Select(label => label.Rect),
            .. screen.Object.GetBehavioursInTree<GameFunctionButtonManager>().Select(button => button.Rect),
        ];
        foreach (var tile in MorvaneBoardManager.Instance!.levelLoader.AllTiles)
        {
            var stone = Box.FromCentre(tile.Object.Position, MorvaneTile.Size * tile.Object.Scale);
            Assert.All(around, part => Assert.True(part.WorldBounds.Intersect(stone).IsEmpty, $"{tile.Object.Name} lies under {part.Name}"));
        }
    }

    /// <summary>The board of this daily challenge is as wide as any other, and has a tile in its lower left corner, beside the ad.</summary>
    [Fact]
    public void An_ad_beside_the_board_does_not_cover_the_tiles()
    {
        using var pilot = TestGame.StartWithAdsAndNews();
        pilot.Execute("size 1280x800", "wait for playing 10", "reach 40", "daily 2026-01-08", "wait for playing 10", "wait 1");
        var ad = pilot.App.Scenes.PersistentScene.Root.GetBehavioursInTree<AdBanner>().Single().Object.GetBehavioursInTree<Image>()[0].Rect.WorldBounds;
        foreach (var tile in MorvaneBoardManager.Instance!.levelLoader.AllTiles)
            Assert.True(ad.Intersect(Box.FromCentre(tile.Object.Position, MorvaneTile.Size * tile.Object.Scale)).IsEmpty, tile.Object.Name);
    }

    [Theory]
    [InlineData("547x972")]
    [InlineData("576x1000")]
    public void The_remaining_time_does_not_touch_the_second_line_of_a_long_name(string size)
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute($"size {size}", "give coin 100", "timed 61", "wait 3", "tap Accept", "wait for playing 5", "wait 2");
        var screen = MainGameUIController.Instance!;
        Settings.language = nameof(E_GameLanguage.Spanish);
        pilot.App.Tasks.Run(LocalizationManager.LoadLanguageData());
        screen.topDisplayer.SetLevel(61);
        var name = screen.topDisplayer.Object.GetBehavioursInTree<Label>().Single(static label => label.Text.Contains('\n'));
        var lines = name.Rect.WorldBounds;
        var time = screen.levelTimer.Rect.WorldBounds;
        Assert.True(lines.Min.Y - time.Max.Y > 0.1f * time.Size.Y);
    }

    /// <summary>Some names are long: "ПОЛЕ ВОЗДУШНЫХ ШАРОВ, ПАНОРАМА" is three times as wide as the space beside the coins on a phone.</summary>
    [Theory]
    [InlineData("540x1170")]
    [InlineData("576x1000")]
    [InlineData("1280x1024")]
    public void The_name_of_every_place_fits_beside_the_coins_in_every_language(string size)
    {
        const float MinGap = 25, MinFontSize = 34;
        using var pilot = TestGame.Start();
        pilot.Execute($"size {size}", "level 20", "wait for playing 5", "wait 1");
        var title = MainGameUIController.Instance!.topDisplayer;
        var coins = SidebarTopController.Instance!.shopIconRectReference.WorldBounds;
        var name = title.Object.GetBehavioursInTree<Label>().Single(label => label.Text.EndsWith("GATE", StringComparison.Ordinal));
        foreach (var language in Enum.GetNames<E_GameLanguage>())
        {
            Settings.language = language;
            pilot.App.Tasks.Run(LocalizationManager.LoadLanguageData());
            for (var chapter = 1; chapter <= 126; chapter++)
                for (var part = 1; part <= (chapter == 1 ? 3 : 5); part++)
                {
                    Progress.CurrentlyPlayingLevel = LevelNumbering.GetInitialSubchapterLevel(chapter, part);
                    title.SetLevel(Progress.CurrentlyPlayingLevel);
                    Assert.True(name.FittedFontSize >= MinFontSize && name.Measure().X <= name.Rect.Width + 1, $"{language}: {name.Text}");
                }
            Assert.True(coins.Min.X - name.Rect.WorldBounds.Max.X > MinGap * coins.Size.X / 104, language);
        }
    }
}
