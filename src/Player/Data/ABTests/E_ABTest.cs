namespace Morvane.Player;

/// <summary>
/// A/B tests. Each name is also the key of the preference that stores the player's group. Each number is the test's id on the server.
/// </summary>
public enum E_ABTest
{
    none = 0,
    ad_cooldown_geo = 62,
    audio_encouragement = 158,
    question_mark_tiles = 160,
    notice_when_failing = 161,
    smaller_shop = 162,
    results_screen_progress_messaging = 163,
    darken_the_background_image = 164,
    fill_in_the_gaps_between_tile_corners = 165,
    alternative_music = 166,
    skip_animations_on_result_screen_by_tapping = 168,
    level_button_color_style = 169,
    use_cmp_value_of_previous_session = 170,
    bidfloor_banners = 172,
}

/// <summary>Groups of an A/B test. Group A plays without the tested change.</summary>
public enum E_ABTestGroup { A, B, C, D, E, F, G, H, I, J, K }

public enum E_ABTestPlatform { Both, OnlyAndroid, OnlyiOS }
