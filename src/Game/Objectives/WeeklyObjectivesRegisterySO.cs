using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Where every feature reports what objectives count.</summary>
public sealed class WeeklyObjectivesRegisterySO
{
    public void AccountSecured() { }
    public void UsernameUpdated() { }
    public void AvatarWasUpdated() { }
    public void UserCreatedOrJoinedAClub() { }
    public void ChatMessageSent() { }
    public void HelpProvidedOnChat() { }
    public void RequestHelpOnChat() { }
    public void AnotherPlayerProfileSeen() { }
    public void IncreaseCompleteLevelsAndMatchTilesObjectiveCounter(int chapter, int level, int totalAmountOfTiles) { }
    public void IncreaseDailyChallengeLevelsCounterAndIncreaseMatchTilesCounter(int matchedTiles) { }
    public void IncreaseBoosterUsed(E_BoosterName booster) { }
    public void IncreaseDailyGiftCounter() { }
    public void IncreaseGoldenTilesCounter() { }
    public void PlayedGoldenTournament() { }
    public void PlayerParticipatedOnZenEvent() { }
    public void IncreaseZenEventRewardsCounter() { }
    public void IncreaseZenEventsCompletedCounter() { }
    public void PlayerCompletedAFullMonth() { }
    public void UpdateTileset() { }
    public void PlayerRankFirstOnGoldenTournament() { }
    public void SaveObjectivesData() { }
}
