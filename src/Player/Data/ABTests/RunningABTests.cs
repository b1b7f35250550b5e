namespace Morvane.Player;

/// <summary>
/// All A/B tests and the shares of their groups. Finished tests stay in this list, with all players in one group. If an entry was missing, players
/// would have no group and would, for example, hear no music.
/// </summary>
public static class RunningABTests
{
    public static ABTest[] All =>
    [
        CreateFinishedTest(E_ABTest.audio_encouragement, E_ABTestGroup.I, E_ABTestGroup.C),
        CreateEvenlySplitTest(E_ABTest.question_mark_tiles, E_ABTestGroup.B),
        CreateEvenlySplitTest(E_ABTest.notice_when_failing, E_ABTestGroup.B),
        CreateFinishedTest(E_ABTest.smaller_shop, E_ABTestGroup.C, E_ABTestGroup.A),
        CreateFinishedTest(E_ABTest.results_screen_progress_messaging, E_ABTestGroup.E, E_ABTestGroup.C),
        CreateFinishedTest(E_ABTest.darken_the_background_image, E_ABTestGroup.D, E_ABTestGroup.A),
        CreateEvenlySplitTest(E_ABTest.fill_in_the_gaps_between_tile_corners, E_ABTestGroup.B),
        CreateEvenlySplitTest(E_ABTest.alternative_music, E_ABTestGroup.D),
        CreateFinishedTest(E_ABTest.skip_animations_on_result_screen_by_tapping, E_ABTestGroup.B, E_ABTestGroup.B),
        CreateFinishedTest(E_ABTest.level_button_color_style, E_ABTestGroup.E, E_ABTestGroup.A),
        CreateFinishedTest(E_ABTest.use_cmp_value_of_previous_session, E_ABTestGroup.B, E_ABTestGroup.A),
        CreateFinishedTest(E_ABTest.bidfloor_banners, E_ABTestGroup.E, E_ABTestGroup.A),
    ];

    /// <summary>The test that compares different cooldowns between ads.</summary>
    public static ABTest AdCooldownTest => new(E_ABTest.ad_cooldown_geo,
        new(E_ABTestGroup.A, 0.6f), new(E_ABTestGroup.B, 0.1f), new(E_ABTestGroup.C, 0.1f), new(E_ABTestGroup.D, 0.1f), new(E_ABTestGroup.E, 0.1f));

    /// <summary>Creates a finished test. All players are in the winning group, but developers can still select the other groups.</summary>
    private static ABTest CreateFinishedTest(E_ABTest test, E_ABTestGroup highestGroup, E_ABTestGroup winningGroup) =>
        new(test, CreateGroups(highestGroup, group => group == winningGroup ? 1 : 0));

    internal static ABTest CreateEvenlySplitTest(E_ABTest test, E_ABTestGroup highestGroup) =>
        new(test, CreateGroups(highestGroup, _ => 1f / ((int)highestGroup + 1)));

    private static ABTestGroup[] CreateGroups(E_ABTestGroup highestGroup, Func<E_ABTestGroup, float> getShare) =>
        [.. Enum.GetValues<E_ABTestGroup>().Where(group => group <= highestGroup).Select(group => new ABTestGroup(group, getShare(group)))];
}
