using Morvane.Base;

namespace Morvane.Game.Tests.Data;

public sealed class ABTestTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartWithEmptyPage();

    public void Dispose() => _pilot.Dispose();

    [Theory]
    [InlineData(0.5f, 0.5f, 0f, "A")]
    [InlineData(0.5f, 0.5f, 0.5f, "A")]
    [InlineData(0.5f, 0.5f, 0.51f, "B")]
    [InlineData(0.5f, 0.5f, 1f, "B")]
    [InlineData(0.3f, 0.3f, 0.8f, "")]
    public void A_test_group_is_selected_with_the_probability_of_its_share(float a, float b, float chance, string group)
    {
        var test = new ABTest(E_ABTest.smaller_shop, new ABTestGroup(E_ABTestGroup.A, a), new ABTestGroup(E_ABTestGroup.B, b));
        test.SelectGroup(chance);
        Assert.Equal(group, _pilot.App.Preferences.GetText("smaller_shop"));
        test.SetGroup("Z");
        Assert.Equal((false, "A"), (test.IsABTestSaved, test.SelectedGroup));
    }

    [Fact]
    public void Groups_with_equal_shares_are_selected_equally_often()
    {
        var test = RunningABTests.CreateEvenlySplitTest(E_ABTest.smaller_shop, E_ABTestGroup.C);
        var groupCounts = new int[3];
        for (var i = 0; i < 3000; i++)
        {
            test.RandomlySelectAGroup();
            groupCounts[test.SelectedGroup[0] - 'A']++;
        }
        Assert.All(groupCounts, count => Assert.InRange(count, 900, 1100));
    }

    [Fact]
    public void Only_one_of_two_mutually_exclusive_tests_is_activated()
    {
        var pair = new MutuallyExclusivePairs(E_ABTest.smaller_shop, E_ABTest.alternative_music);
        var manager = new ABTestsManager(ABTests.developersPanelSO,
            [RunningABTests.CreateEvenlySplitTest(E_ABTest.smaller_shop, E_ABTestGroup.B),
             RunningABTests.CreateEvenlySplitTest(E_ABTest.alternative_music, E_ABTestGroup.B)], pair);
        manager.ProcessMutuallyExclusivePairs();
        manager.GenerateABTests(selectAfterReload: false);
        Assert.Equal([$"{pair.winnerABTest}"], new[] { "smaller_shop", "alternative_music" }.Where(_pilot.App.Preferences.HasKey));
        Assert.Equal("", manager.GetABTestGroup(E_ABTest.bidfloor_banners));
    }

    [Fact]
    public void Test_groups_chosen_by_a_developer_replace_random_ones()
    {
        ABTests.ShouldAssignGroups = true;
        ABTests.developersPanelSO.UseSelectedABTestByDeveloper = true;
        ABTests.developersPanelSO.SetHardCoddedABTestsCollection(new()
        {
            [E_ABTest.ad_cooldown_geo] = E_ABTestGroup.E,
            [E_ABTest.alternative_music] = E_ABTestGroup.C,
        });
        GameManager.Instance.gameEnvironmentType = E_GameEnvironmentType.Development;
        ABTests.GenerateNewABTests();
        Assert.Equal(("E", "C", true, "A"),
            (ABTests.AdCooldownGeo, ABTests.AlternativeMusicABTestGroup, ABTests.ShouldUseAlternativeMusic, ABTests.SmallerShopABTestGroup));
    }

    [Fact]
    public void A_recovered_account_restores_its_test_groups()
    {
        _pilot.App.Preferences.Set("alternative_music", "B");
        Assert.True(ABTests.ShouldUseAlternativeMusic);
        JsonData.TryParse("""[{"test":62,"group":"C"},{"test":160,"group":"B"},{"test":162,"group":"Z"},{"test":7,"group":"B"}]""", out var groups);
        ABTests.UpdateABTestsOnAccountRecover(groups);
        Assert.Equal(("C", true, "A", false),
            (ABTests.AdCooldownGeo, ABTests.ShouldUseQuestionMarkTiles, ABTests.SmallerShopABTestGroup, ABTests.ShouldUseAlternativeMusic));
        PlayerABTestSO.DebugABTests();
        Assert.Contains("ab_tests = |62:C|158:N/A|160:B|161:N/A|162:N/A|163:N/A|164:N/A|165:N/A|166:N/A|168:N/A|169:N/A|170:N/A|172:N/A\n",
            TestGame.ReadLog(_pilot.App.Storage.Home + "/logs/morvane.log"));
    }

    [Fact]
    public void Recovering_an_old_account_moves_it_to_the_winning_group_of_finished_tests()
    {
        ABTests.MigrateOutdatedGroups();
        JsonData.TryParse("""[{"test":168,"group":"A"}]""", out var groups);
        ABTests.UpdateABTestsOnAccountRecover(groups);
        Assert.True(ABTests.ShouldSkipAnimationsOnResultScreenByTapping);
    }

    [Theory]
    [InlineData("B", "", 30, 240)]
    [InlineData("B", "", 100, 90)]
    [InlineData("C", "", 0, 400)]
    [InlineData("D", "", 95.9, 80)]
    [InlineData("E", "", 30, 0)]
    [InlineData("A", "", 0, 90)]
    [InlineData("F", "", 0, 90)]
    [InlineData("B", "", -5, 90)]
    [InlineData("B", "600,500,400,300,200", 50, 400)]
    [InlineData("B", "600,500,400,300", 50, 180)]
    [InlineData("B", "600,5oo,400,300,200", 50, 180)]
    public void The_ad_cooldown_depends_on_server_test_group_and_time_since_the_first_session(string group, string server, double hours, int seconds)
    {
        DataManager.Instance.SavePlayerInfo();
        ABTests.AdCooldownGeo = group;
        _pilot.App.Preferences.Set(AdCooldown.SERVER_GEO_AD_COOLDOWNS, server);
        _pilot.App.Clock.Shift(TimeSpan.FromHours(hours) + TimeSpan.FromSeconds(1));
        Assert.Equal(seconds, ABTests.GetAdCooldown());
    }
}
