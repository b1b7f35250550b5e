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

    private readonly StoredRecord<PremiumAvatarsData> _file = new(PREMIUM_AVATARS_FILENAME);

    public IReadOnlyList<int> OwnedAvatars => _file.Record.purchasedAvatars;

    public bool IsAvatarPurchased(int index) => _file.Record.purchasedAvatars.Contains(index);

    public void AddAvatarToCollection(int index)
    {
        if (IsAvatarPurchased(index))
            return;
        _file.Record.purchasedAvatars.Add(index);
        SavePremiumAvatarsData();
    }

    /// <summary>Replaces the list of the player's avatars with the server's.</summary>
    public void UpdateAvatarCollection(JsonData avatars)
    {
        _file.Record.purchasedAvatars = [.. avatars.Select(avatar => avatar.Int)];
        SavePremiumAvatarsData();
    }

    public IEnumerator<Wait> LoadPremiumAvatarsData() =>
        _file.Load("[PremiumAvatarsSO][LoadPremiumAvatarsData] premium avatars file is Null or Empty");

    public void SavePremiumAvatarsData() => _file.Save();
}
