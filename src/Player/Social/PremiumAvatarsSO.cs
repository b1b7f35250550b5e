using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

public sealed class PremiumAvatarsData
{
    public List<int> purchasedAvatars = [];
}

/// <summary>The avatars that the player has bought or won.</summary>
public sealed class PremiumAvatarsSO
{
    public const string PREMIUM_AVATARS_FILENAME = "premium_avatars_data.qdrz";

    /// <summary>Price of the avatar that the player is about to buy.</summary>
    public int AvatarToPurchasePrice;

    private readonly StoredRecord<PremiumAvatarsData> _storedAvatars = new(PREMIUM_AVATARS_FILENAME);

    public IReadOnlyList<int> OwnedAvatarNumbers => _storedAvatars.Record.purchasedAvatars;

    public bool IsAvatarPurchased(int avatarNumber) => _storedAvatars.Record.purchasedAvatars.Contains(avatarNumber);

    public void AddAvatarToCollection(int avatarNumber)
    {
        if (IsAvatarPurchased(avatarNumber))
            return;
        _storedAvatars.Record.purchasedAvatars.Add(avatarNumber);
        SavePremiumAvatarsData();
    }

    /// <summary>Replaces the list of the player's avatars with the server's.</summary>
    public void UpdateAvatarCollection(JsonData avatars)
    {
        _storedAvatars.Record.purchasedAvatars = [.. avatars.Select(avatar => avatar.Int)];
        SavePremiumAvatarsData();
    }

    public IEnumerator<Wait> LoadPremiumAvatarsData() =>
        _storedAvatars.Load("[PremiumAvatarsSO][LoadPremiumAvatarsData] premium avatars file is Null or Empty");

    public void SavePremiumAvatarsData() => _storedAvatars.Save();
}
