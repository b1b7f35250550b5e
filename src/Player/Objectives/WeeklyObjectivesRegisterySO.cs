using Morvane.Rules;
using static Morvane.Rules.E_ObjectiveType;

namespace Morvane.Player;

/// <summary>Counts the player's actions towards the objectives. All features of the game report these actions here.</summary>
public sealed class WeeklyObjectivesRegisterySO
{
    private static void Count(E_ObjectiveType type, int amount = 1, bool save = true) =>
        Objectives.IncreaseObjectiveCounter(type, amount, save);

    public void AccountSecured() => Count(secure_your_account);
    public void UsernameUpdated() => Count(change_your_username);
    public void AvatarWasUpdated() => Count(change_your_portrait);
    public void UserCreatedOrJoinedAClub() => Count(join_a_club);
    public void ChatMessageSent() => Count(lets_chat);
    public void HelpProvidedOnChat() => Count(help_club_members);
    public void RequestHelpOnChat() => Count(request_help);
    public void AnotherPlayerProfileSeen() => Count(view_a_profile);
    public void IncreaseDailyGiftCounter() => Count(claim_daily_gift);

    /// <summary>Called for each match of three golden tiles. The objective counts it as two.</summary>
    public void IncreaseGoldenTilesCounter() => Count(match_golden_tiles, 2);
    public void PlayedGoldenTournament() => Count(play_golden_tile_tournament);
    public void PlayerRankFirstOnGoldenTournament() => Count(rank_1st_golden_tile_tournament);
    public void PlayerParticipatedOnZenEvent() => Count(get_zen);
    public void IncreaseZenEventRewardsCounter() => Count(claim_reward_in_zen_event);
    public void IncreaseZenEventsCompletedCounter() => Count(complete_zen_event_time);
    public void PlayerCompletedAFullMonth() => Count(change_full_month_daily_challenges);
    public void UpdateTileset() => Count(change_your_tileset);

    /// <summary>Called when the player wins a level for the first time.</summary>
    public void IncreaseCompleteLevelsAndMatchTilesObjectiveCounter(int chapter, int level, int totalAmountOfTiles)
    {
        Count(complete_levels, save: false);
        Count(match_tiles, totalAmountOfTiles, save: false);
        Objectives.IncreaseChapterObjectiveCounter(chapter, level);
        SaveObjectivesData();
    }

    /// <summary>Called when the player wins a daily challenge for the first time.</summary>
    public void IncreaseDailyChallengeLevelsCounterAndIncreaseMatchTilesCounter(int matchedTiles)
    {
        Count(complete_daily_challenges, save: false);
        Count(match_tiles, matchedTiles, save: false);
        SaveObjectivesData();
    }

    public void IncreaseBoosterUsed(E_BoosterName booster)
    {
        switch (booster)
        {
            case E_BoosterName.undo: Count(use_undo, save: false); break;
            case E_BoosterName.magic_wand: Count(use_magic_wand, save: false); break;
            case E_BoosterName.shuffle: Count(use_shuffle, save: false); break;
        }
        Count(use_boosters);
    }

    /// <summary>Requests a save at the end of the frame.</summary>
    public void SaveObjectivesData() => WeeklyObjectivesManager.Instance.SetSaveObjectives();
}
