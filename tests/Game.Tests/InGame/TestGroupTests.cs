using Morvane.Rules;

namespace Morvane.Game.Tests.InGame;

/// <summary>Tests features that only some A/B test groups have, and the groups themselves.</summary>
public class TestGroupTests
{
    [Fact]
    public void Gap_fillers_are_drawn_behind_their_tiles_and_vanish_when_the_player_leaves()
    {
        using var pilot = TestGame.Start();
        pilot.Execute("wait for playing 10", "pref set fill_in_the_gaps_between_tile_corners B", "restart", "level 18", "wait for playing 20", "wait 2");
        var fillers = MorvaneBoardManager.Instance!.levelLoader.AllTiles
            .SelectMany(tile => tile.Object.GetBehavioursInTree<FillingGapsController>(),
                (tile, filler) => (Stone: tile.tileSprite.Object.GetBehaviour<SortingGroup>()!, Filler: filler))
            .Where(pair => pair.Filler.Color.A > 0).ToList();
        Assert.NotEmpty(fillers);
        Assert.All(fillers, pair => Assert.True(
            pair.Filler.SortingLayer == pair.Stone.SortingLayer && pair.Filler.SortingOrder < pair.Stone.SortingOrder, pair.Stone.Object.Path));
        pilot.Execute("tap BackButton", "wait 0.1");
        Assert.DoesNotContain(fillers, pair => pair.Filler.IsAlive() && pair.Filler.Color.A > 0);
    }

    [Theory]
    [InlineData("on")]
    [InlineData("off")]
    public void Ads_are_at_least_half_an_hour_apart_by_default_with_or_without_a_connection(string server)
    {
        using var pilot = TestGame.Start();
        pilot.Execute($"server {server}", "wait for playing 60", "pref set ad_cooldown_geo E");
        Assert.Equal(1800, ABTests.GetAdCooldown());
    }

    [Fact]
    public void The_test_groups_are_drawn_again_after_all_data_was_deleted()
    {
        using var pilot = TestGame.Start();
        pilot.Execute("wait for playing 10");
        ABTests.ShouldAssignGroups = true;
        ABTests.abTestsManager.SetABTestFromRecoveredAccount((int)E_ABTest.bidfloor_banners, "E");
        DataManager.Instance.DeleteAllLocalData();
        GameManager.Instance.RestartGame();
        pilot.Wait(5);
        Assert.Equal((true, "A"), (pilot.App.Preferences.HasKey("alternative_music"), ABTests.BidFloorBannersABTestGroup));
    }

    [Fact]
    public void The_no_more_moves_ribbon_has_space_for_its_text_in_every_language()
    {
        RibbonAnimationsController ribbons = null!;
        using var pilot = TestGame.StartPart(page => ribbons = page.AddRect("Ribbons").Fill().Add<RibbonAnimationsController>());
        foreach (var language in Enum.GetNames<E_GameLanguage>())
        {
            Settings.language = language;
            pilot.App.Tasks.Run(LocalizationManager.LoadLanguageData());
            ribbons.ShowNoMoreMovesRibbon();
            var text = ribbons.Object.GetBehavioursInTree<Label>().Single(label => label.Text.Length > 0);
            Assert.True(text.Measure(float.PositiveInfinity).X <= pilot.App.Camera.CanvasSize.X - 79, $"{language}: {text.Text}");
        }
    }
}
