using Morvane.Engine;

namespace Morvane.Game;

/// <summary>Owns all that is kept of the player: loads it in one fixed order and wipes it when the account changes.</summary>
public sealed partial class DataManager(App app)
{
    public const int MAX_GAME_CHAPTERS = 126, UNDO_PRICE = 100, MAGIC_WAND_PRICE = 200, SHUFFLE_PRICE = 150;

    public static DataManager Instance { get; internal set; } = null!;

    /// <summary>One store after the other, each in frames of its own, so that the loading screen lives on.</summary>
    private Func<IEnumerator<Wait>>[] LoadOrder =>
    [
        C_LoadPlayerCredentials,
    ];

    public IEnumerator<Wait> LoadPlayerDataAsync()
    {
        foreach (var load in LoadOrder)
            yield return Wait.For(load());
        Log.Debug("[DataManager][LoadPlayerDataAsync] Player data loaded");
    }
}
