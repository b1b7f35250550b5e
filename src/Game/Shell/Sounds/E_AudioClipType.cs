/*
 * Names the sounds, and both the names and the order of the values steer other code.
 * SoundData.LoadAll goes through the values in order, uses the lower-case name as the key for the
 * volume too, and loops names that start with "music".
 */
namespace Morvane.Game;

/// <summary>Sounds of the game. Their files in assets/sounds have the same names in lower case. Types without a file are silent.</summary>
public enum E_AudioClipType
{
    /// <summary>
    /// PlaySound ignores none silently, but logs an error for a type whose file is missing.
    /// </summary>
    none, sfx_level_completed, sfx_buttonClick, sfx_errorShake, sfx_flyingStones, sfx_selectStone, sfx_mergeStone, sfx_correct,
    /// <summary>
    /// These tracks must stay in this order: with all files present, the dashboard is at index 0 of
    /// RegularTracks and the level tracks at 1 to 3.
    /// </summary>
    sfx_magic_wand, music_background_dashboard, music_background_level_random_1, music_background_level_random_2,
    music_background_level_random_3, sfx_level_start_jingle, sfx_special_dialog_open, sfx_collect_reward,
    sfx_text_label_level_complete, sfx_result_level_completed, sfx_result_wisdom_appears, sfx_result_progressbar_appears,
    sfx_wisdom_increase, sfx_progress_bar_fill, sfx_result_piggy_bank_fill, sfx_level_button_appears, sfx_level_up_on_button,
    /// <summary>
    /// AudioManager selects the thunder sounds as a range from 1 to 4, so no other type may come
    /// between them.
    /// </summary>
    sfx_coin_hit_ui, sfx_chapter_switch, sfx_boosters_flashlight_use, sfx_boosters_bomb_use, sfx_boosters_thunder_1,
    sfx_boosters_thunder_2, sfx_boosters_thunder_3, sfx_boosters_thunder_4, music_background_result_screen,
    sfx_wisdom_increase_begin, sfx_wisdom_increase_end, sfx_daily_challenge_medal_won, sfx_medal_won_twinkle,
    sfx_flyingStones_v2, music_background_level_random_4, sfx_undo, sfx_shuffle, sfx_no_moves_left, sfx_bell_tones,
    sfx_voice_good, sfx_burst_tile, sfx_confetti, sfx_selectStone_Alt1, sfx_selectStone_Alt2, sfx_mergeStone_Alt1,
    sfx_starting_tiles_sound_alt1, sfx_starting_tiles_sound_alt2, sfx_starting_tiles_sound_alt3, sfx_starting_tiles_sound_alt4,
    sfx_voice_american_amazing, sfx_voice_american_awesome, sfx_voice_american_excellent, sfx_voice_american_great,
    sfx_voice_american_perfect, sfx_voice_female_amazing, sfx_voice_female_awesome, sfx_voice_female_excellent,
    sfx_voice_female_great, sfx_voice_female_perfect, sfx_voice_male_amazing, sfx_voice_male_awesome, sfx_voice_male_excellent,
    /// <summary>
    /// Test groups collect their tracks by prefix, so another music_beatloops type with a file
    /// joins group B.
    /// </summary>
    sfx_voice_male_great, sfx_voice_male_perfect, music_beatloops_1, music_beatloops_2, music_beatloops_3, music_kawaiiloops_1,
    music_kawaiiloops_2, music_kawaiiloops_3, music_rockloops_1, music_rockloops_2, music_rockloops_3
}
