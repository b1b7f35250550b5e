using Morvane.Rules;
using static Morvane.Rules.E_ObjectiveType;

namespace Morvane.Player;

/// <summary>Counts the player's actions towards the objectives. All features of the game report these actions here.</summary>
public sealed class WeeklyObjectivesRegisterySO
{
    private static void IncreaseCounter(E_ObjectiveType type, int amount = 1, bool save = true) =>
        Objectives.IncreaseObjectiveCounter(type, amount, save);

    public void AccountSecured() => IncreaseCounter(secure_your_account);
    public void UsernameUpdated() => IncreaseCounter(change_your_username);
    public void AvatarWasUpdated() => IncreaseCounter(change_your_portrait);
    public void UserCreatedOrJoinedAClub() => IncreaseCounter(join_a_club);
    public void ChatMessageSent() => IncreaseCounter(lets_chat);
    public void HelpProvidedOnChat() => IncreaseCounter(help_club_members);
    public void RequestHelpOnChat() => IncreaseCounter(request_help);
    public void AnotherPlayerProfileSeen() => IncreaseCounter(view_a_profile);
    public void IncreaseDailyGiftCounter() => IncreaseCounter(claim_daily_gift);

    /// <summary>Called for each triple of golden tiles. Adds two to the progress, because the server also counts two per triple.</summary>
    public void IncreaseGoldenTilesCounter() => IncreaseCounter(match_golden_tiles, 2);
    public void PlayedGoldenTournament() => IncreaseCounter(play_golden_tile_tournament);
    public void PlayerRankFirstOnGoldenTournament() => IncreaseCounter(rank_1st_golden_tile_tournament);
    public void PlayerParticipatedOnZenEvent() => IncreaseCounter(get_zen);
    public void IncreaseZenEventRewardsCounter() => IncreaseCounter(claim_reward_in_zen_event);
    public void IncreaseZenEventsCompletedCounter() => IncreaseCounter(complete_zen_event_time);
    public void PlayerCompletedAFullMonth() => IncreaseCounter(change_full_month_daily_challenges);
    public void UpdateTileset() => IncreaseCounter(change_your_tileset);

    /// <summary>Called when the player wins a level that they haven't won before.</summary>
    public void IncreaseCompleteLevelsAndMatchTilesObjectiveCounter(int chapter, int level, int totalAmountOfTiles)
    {
        IncreaseCounter(complete_levels, save: false);
        IncreaseCounter(match_tiles, totalAmountOfTiles, save: false);
        Objectives.IncreaseChapterObjectiveCounter(chapter, level);
        SaveObjectivesData();
    }

    /// <summary>Called when the player wins a daily challenge that they haven't won before.</summary>
    public void IncreaseDailyChallengeLevelsCounterAndIncreaseMatchTilesCounter(int matchedTiles)
    {
        IncreaseCounter(complete_daily_challenges, save: false);
        IncreaseCounter(match_tiles, matchedTiles, save: false);
        SaveObjectivesData();
    }

    public void IncreaseBoosterUsed(E_BoosterName booster)
    {
        switch (booster)
        {
            case E_BoosterName.undo: IncreaseCounter(use_undo, save: false); break;
            case E_BoosterName.magic_wand: IncreaseCounter(use_magic_wand, save: false); break;
            case E_BoosterName.shuffle: IncreaseCounter(use_shuffle, save: false); break;
        }
        IncreaseCounter(use_boosters);
    }

    /// <summary>Requests a save at the end of the frame.</summary>
    public void SaveObjectivesData() => WeeklyObjectivesManager.Instance.SetSaveObjectives();
}
