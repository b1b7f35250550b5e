using System.Runtime.CompilerServices;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Pictures that don't come with the game: crowns of the seasons, portraits, holiday icons. Each is found by its name.</summary>
public sealed class URLSpritesDatabase : Behaviour
{
    public const string URL_SPRITES_DIRECTORY = "Data/URLSprites";

    private static readonly string[] _crownLevels = [.. Enumerable.Range(1, GoldenTileTournamentSO.TOTAL_CROWNS_PER_SEASON).Select(static level => $"{level}")];

    private readonly PictureCache _downloadedSprites = new(URL_SPRITES_DIRECTORY);

    public static URLSpritesDatabase Instance { get; private set; } = null!;

    /// <summary>The last crown of a season has come: what shows them can stand now.</summary>
    public static Signal SeasonDownloaded { get; } = new();

    protected override void OnCreated() => Instance = this;

    /// <param name="name">That of the picture.</param>
    /// <param name="path">Where the content network has it.</param>
    /// <param name="success">Called with the picture, at once if it is in memory. Without it that only has to be on disk.</param>
    /// <param name="fail">Called if it can't be had.</param>
    /// <param name="pixelsPerUnit">Only the first request for a picture decides it.</param>
    public void GetSpriteAsync(string name, string path, Action<Sprite>? success, Action? fail, int pixelsPerUnit) =>
        _downloadedSprites.Get(name, path, success, error =>
        {
            Log.Debug($"[URLSpritesDatabase][C_DownloadSpriteAndSave] Error: {error}");
            fail?.Invoke();
        }, pixelsPerUnit);

    /// <summary>The same for a picture of a season. The log says who has missed it.</summary>
    /// <param name="part">The level of a crown, or "gradient" for the colours.</param>
    public void GetSeasonSpriteAsync(string season, string part, Action<Sprite>? success, [CallerMemberName] string method = "",
        [CallerFilePath] string file = "")
    {
        var name = $"{season}_{part}";
        GetSpriteAsync(name, $"Seasons/{season}/{name}.png", success, () => Log.Breadcrumb($"Error getting sprite for crown {name}", method, file), 100);
    }

    /// <summary>The same for the picture of a holiday.</summary>
    public void GetHolidaySpriteAsync(string holiday, Action<Sprite>? success, Action? fail) =>
        GetSpriteAsync(holiday, $"Holiday_Icons/{holiday}.png", success, fail, 100);

    /// <summary>Only what is here already.</summary>
    public Sprite? GetSprite(string name) => _downloadedSprites.Find(name);

    public void TryToDownloadGTTSeasonSprites(string season)
    {
        if (!APIManager.IsConnected || season.Length == 0)
            return;
        var missing = Array.FindAll(_crownLevels, level => !_downloadedSprites.Has($"{season}_{level}"));
        foreach (var level in missing)
            GetSeasonSpriteAsync(season, level, level == missing[^1] ? static _ => SeasonDownloaded.Raise() : null, "C_TryToDownloadGTTSeasonSprites");
    }

    /// <summary>Whether all crowns of a season are here. If not, they are fetched.</summary>
    public bool IsSeasonDownloaded(string season)
    {
        if (Array.TrueForAll(_crownLevels, level => _downloadedSprites.Has($"{season}_{level}")))
            return true;
        TryToDownloadGTTSeasonSprites(season);
        return false;
    }
}
