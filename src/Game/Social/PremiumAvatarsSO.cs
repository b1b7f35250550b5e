/*
 * Holds the numbers of the bought portraits in memory and mirrors them to a JSON file, which is
 * rewritten whole after each change. Run LoadPremiumAvatarsData to its end before adding or
 * checking purchases, because it replaces the list in memory.
 */
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game;

public sealed class PremiumAvatarsData
{
    public List<int> purchasedAvatars = [];
}

/// <summary>The avatars that the player has bought.</summary>
public sealed class PremiumAvatarsSO
{
    public const string PREMIUM_AVATARS_FILENAME = "premium_avatars_data.qdrz";

    /// <summary>Of the avatar that the player is about to buy.</summary>
    public int AvatarToPurchasePrice;

    private PremiumAvatarsData _premiumAvatarsData = new();

    public bool IsAvatarPurchased(int index) => _premiumAvatarsData.purchasedAvatars.Contains(index);

    public void AddAvatarToCollection(int index)
    {
        // Keeps the list free of duplicates, and spares a file write if the avatar is already
        // there.
        if (IsAvatarPurchased(index))
            return;
        _premiumAvatarsData.purchasedAvatars.Add(index);
        SavePremiumAvatarsData();
    }

    /// <summary>The server's list is the whole truth.</summary>
    public void UpdateAvatarCollection(Data avatars)
    {
        // Replaces instead of merging: with 3 and 5 stored and 5 and 8 received, 3 is gone, also
        // from the file.
        _premiumAvatarsData.purchasedAvatars = [.. avatars.Select(avatar => avatar.Int)];
        SavePremiumAvatarsData();
    }

    public IEnumerator<Wait> LoadPremiumAvatarsData()
    {
        var text = SaveLoadManager.LoadFile(PREMIUM_AVATARS_FILENAME, "Data");
        yield return Wait.Frame;
        if (Json.TryRead<PremiumAvatarsData>(text, out var saved))
        {
            _premiumAvatarsData = saved;
            yield break;
        }
        // Text that can't be parsed leads to an empty collection, which is saved at once.
        Log.Debug("[PremiumAvatarsSO][LoadPremiumAvatarsData] premium avatars file is Null or Empty");
        _premiumAvatarsData = new PremiumAvatarsData();
        SavePremiumAvatarsData();
    }

    public void SavePremiumAvatarsData() => SaveLoadManager.SaveFile(Json.Write(_premiumAvatarsData), PREMIUM_AVATARS_FILENAME, "Data");
    public void DeleteAllData() => SaveLoadManager.DeleteFile(PREMIUM_AVATARS_FILENAME, "Data");
}
