using Morvane.Rules;

namespace Morvane.Game.Tests.InGame;

/// <summary>What only players of some test groups see.</summary>
public class GroupLookTests
{
    [Fact]
    public void The_fillers_between_tiles_stay_behind_them_and_at_home_when_they_leave()
    {
        using var pilot = Play.Game();
        pilot.Do("wait for playing 10", "pref set fill_in_the_gaps_between_tile_corners B", "restart", "level 18", "wait for playing 20", "wait 2");
        var fillers = MorvaneBoardManager.Instance!.levelLoader.AllTiles
            .SelectMany(tile => tile.Object.GetAll<FillingGapsController>(),
                (tile, filler) => (Stone: tile.tileSprite.Object.Get<SortingGroup>()!, Filler: filler))
            .Where(pair => pair.Filler.Color.A > 0).ToList();
        Assert.NotEmpty(fillers);
        Assert.All(fillers, pair => Assert.True(pair.Filler.Layer == pair.Stone.Layer && pair.Filler.Order < pair.Stone.Order, pair.Stone.Object.Path));
        pilot.Do("tap BackButton", "wait 0.1");
        Assert.DoesNotContain(fillers, pair => pair.Filler.IsAlive() && pair.Filler.Color.A > 0);
    }

    [Theory]
    [InlineData("on")]
    [InlineData("off")]
    public void Nobody_sees_more_than_one_ad_in_half_an_hour(string server)
    {
        using var pilot = Play.Game();
        pilot.Do($"server {server}", "wait for playing 60", "pref set ad_cooldown_geo E");
        Assert.Equal(1800, ABTests.GetAdCooldown());
    }

    [Fact]
    public void Who_begins_anew_after_a_wipe_is_drawn_anew()
    {
        using var pilot = Play.Game();
        pilot.Do("wait for playing 10");
        ABTests.DrawsGroups = true;
        ABTests.abTestsManager.SetABTestFromRecoveredAccount((int)E_ABTest.bidfloor_banners, "E");
        DataManager.Instance.DeleteAllLocalData();
        GameManager.Instance.RestartGame();
        pilot.Wait(5);
        Assert.Equal((true, "A"), (pilot.App.Preferences.Has("alternative_music"), ABTests.BidFloorBannersABTestGroup));
    }

    [Fact]
    public void No_more_moves_is_read_whole_in_every_language()
    {
        RibbonAnimationsController ribbons = null!;
        using var pilot = Play.Part(page => ribbons = page.AddRect("Ribbons").Fill().Add<RibbonAnimationsController>());
        foreach (var language in Enum.GetNames<E_GameLanguage>())
        {
            Settings.language = language;
            pilot.App.Tasks.Run(LocalizationManager.LoadLanguageData());
            ribbons.ShowNoMoreMovesRibbon();
            var text = ribbons.Object.GetAll<Label>().Single(label => label.Text.Length > 0);
            Assert.True(text.Measure(float.PositiveInfinity).X <= pilot.App.Camera.CanvasSize.X - 79, $"{language}: {text.Text}");
        }
    }
}
