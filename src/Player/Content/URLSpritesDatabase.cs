using System.Runtime.CompilerServices;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Pictures that are downloaded on demand: season crowns, avatars won in events, art tiles and holiday icons.</summary>
public sealed class URLSpritesDatabase : Behaviour
{
    public const string URL_SPRITES_DIRECTORY = "Data/URLSprites";

    /// <summary>Names of the crown pictures without their season prefix: the levels of the crowns, i.e. "1", "2" and so on.</summary>
    private static readonly string[] _crownSpriteNames =
        [.. Enumerable.Range(1, GoldenTileTournamentSO.TOTAL_CROWNS_PER_SEASON).Select(static level => $"{level}")];

    private readonly PictureCache _downloadedSprites = new(URL_SPRITES_DIRECTORY);

    public static URLSpritesDatabase Instance { get; private set; } = null!;

    /// <summary>
    /// Raised when the last missing crown picture of a season has been downloaded. Earlier downloads may have failed, so listeners call
    /// <see cref="IsSeasonDownloaded"/>, which retries them. Not raised if the last download fails: the next call of that method retries it, too.
    /// </summary>
    public static Signal SeasonSpritesDownloaded { get; } = new();

    protected override void OnCreated() => Instance = this;

    /// <param name="name">Name of the picture.</param>
    /// <param name="path">Path on the content delivery network.</param>
    /// <param name="onSuccess">Called with the picture, immediately if it is in memory. If this parameter is null, the picture is only saved to
    /// disk.</param>
    /// <param name="onError">Called if the picture can't be loaded.</param>
    /// <param name="pixelsPerUnit">Scale of the sprite. Only used by the first request for a picture, as later ones share its sprite.</param>
    public void GetSpriteAsync(string name, string path, Action<Sprite>? onSuccess, Action? onError, int pixelsPerUnit) =>
        _downloadedSprites.Load(name, path, onSuccess, error =>
        {
            Log.Debug($"[URLSpritesDatabase][C_DownloadSpriteAndSave] Error: {error}");
            onError?.Invoke();
        }, pixelsPerUnit);

    /// <summary>Loads a picture of a season. If this fails, the log names the calling method.</summary>
    /// <param name="spriteName">Level of a crown, or "gradient" for the season's colours.</param>
    public void LoadSeasonSprite(string season, string spriteName, Action<Sprite>? onSuccess, [CallerMemberName] string callerName = "",
        [CallerFilePath] string file = "")
    {
        var name = $"{season}_{spriteName}";
        GetSpriteAsync(name, $"Seasons/{season}/{name}.png", onSuccess, () => Log.Breadcrumb($"Error getting sprite for crown {name}", callerName, file), 100);
    }

    public void LoadHolidaySprite(string holiday, Action<Sprite>? onSuccess, Action? onError) =>
        GetSpriteAsync(holiday, $"Holiday_Icons/{holiday}.png", onSuccess, onError, 100);

    /// <summary>Returns a picture from memory or disk; null if it was never downloaded.</summary>
    public Sprite? GetSprite(string name) => _downloadedSprites.Find(name);

    /// <summary>Downloads the missing crown pictures of a season, and then raises <see cref="SeasonSpritesDownloaded"/>.</summary>
    public void TryToDownloadGTTSeasonSprites(string season)
    {
        if (!APIManager.IsConnected || season.Length == 0)
            return;
        var missingNames = Array.FindAll(_crownSpriteNames, name => !_downloadedSprites.Contains($"{season}_{name}"));
        foreach (var name in missingNames)
        {
            // Pictures are downloaded one after another.
            var isLast = name == missingNames[^1];
            LoadSeasonSprite(season, name, onSuccess: isLast ? static _ => SeasonSpritesDownloaded.Raise() : null, "C_TryToDownloadGTTSeasonSprites");
        }
    }

    /// <summary>Whether the pictures of all crowns of a season are downloaded. If not, starts to download the missing ones.</summary>
    public bool IsSeasonDownloaded(string season)
    {
        if (Array.TrueForAll(_crownSpriteNames, name => _downloadedSprites.Contains($"{season}_{name}")))
            return true;
        TryToDownloadGTTSeasonSprites(season);
        return false;
    }
}
