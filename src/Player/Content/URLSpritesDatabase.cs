using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Pictures that don't come with the game: crowns of the seasons, portraits, holiday icons. Each is found by its name.</summary>
public sealed class URLSpritesDatabase : Behaviour
{
    public const string URL_SPRITES_DIRECTORY = "Data/URLSprites";

    private readonly PictureCache _downloadedSprites = new(URL_SPRITES_DIRECTORY);

    public static URLSpritesDatabase Instance { get; private set; } = null!;

    protected override void OnCreated() => Instance = this;

    /// <param name="name">That of the picture.</param>
    /// <param name="path">Where the content network has it.</param>
    /// <param name="success">Called with the picture, at once if it is there.</param>
    /// <param name="fail">Called if it can't be had.</param>
    /// <param name="pixelsPerUnit">Only the first request for a picture decides it.</param>
    public void GetSpriteAsync(string name, string path, Action<Sprite>? success, Action? fail, int pixelsPerUnit) =>
        _downloadedSprites.Get(name, path, success, error =>
        {
            Log.Debug($"[URLSpritesDatabase][C_DownloadSpriteAndSave] Error: {error}");
            fail?.Invoke();
        }, pixelsPerUnit);

    /// <summary>Only what is here already.</summary>
    public Sprite? GetSprite(string name) => _downloadedSprites.Find(name);

    public void TryToDownloadGTTSeasonSprites(string season)
    {
        if (!APIManager.IsConnected || season.Length == 0)
            return;
        foreach (var name in CrownsOf(season))
            GetSpriteAsync(name, $"Seasons/{season}/{name}.png", null, () =>
            {
                Log.Breadcrumb($"[URLSpritesDatabase][C_TryToDownloadGTTSeasonSprites] Error getting sprite for crown {name}");
            }, 100);
    }

    /// <summary>Whether all crowns of a season are here. If not, they are fetched.</summary>
    public bool IsSeasonDownloaded(string season)
    {
        if (CrownsOf(season).All(name => GetSprite(name) is not null))
            return true;
        TryToDownloadGTTSeasonSprites(season);
        return false;
    }

    private static IEnumerable<string> CrownsOf(string season) =>
        Enumerable.Range(1, GoldenTileTournamentSO.TOTAL_CROWNS_PER_SEASON).Select(level => $"{season}_{level}");

    public static void DeleteAllData() => SaveLoadManager.DeleteDirectory(URL_SPRITES_DIRECTORY);
}
