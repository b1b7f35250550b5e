using Morvane.Rules;

namespace Morvane.Game;

public sealed class ABTestsAPI : APIModule
{
    public void SendABTest(int test, string group) { }
}

public sealed class AdIdsAPI : APIModule
{
    public void UpdateGAID(string id) { }
    public void UpdateIDFV(string id) { }
    public void UpdateIDFA(string id) { }
}

public sealed class FirebaseEventsAPI : APIModule;

public sealed class RandomRewardAPI : APIModule
{
    public void SendRandomRewardAPI(E_RewardType type, int amount) { }
}

public sealed class LevelReviveAPI : APIModule
{
    public void LevelRevive(int level, string currency) { }
}
