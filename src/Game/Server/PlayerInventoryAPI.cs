using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Tells the server what happens to the wallet, and takes the server's wallet back.</summary>
public sealed class PlayerInventoryAPI : APIModule
{
    public void UpdateDailyReward(E_RewardType type, int amount, int multiplier) { }
    public void UseBooster(E_BoosterName booster, E_BoosterOrigin origin) { }
    public void UpdateCoins(int newCoins) { }
    public void ClaimThunder() { }
    public void RequestHolidayGift() { }
}
