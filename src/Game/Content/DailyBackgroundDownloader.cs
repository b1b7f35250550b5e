using System.Globalization;
using SkiaSharp;

namespace Morvane.Game;

/// <summary>Downloads the daily background of master levels, if the server has one. The file is cached for that day.</summary>
public sealed class DailyBackgroundDownloader : Behaviour
{
    private const string DAILY_BACKGROUND_DIRECTORY = "DailyBackground", DAILY_BACKGROUND_FILE_EXTENSION = "jpg";

    /// <summary>Key in the preferences for the copyright notice of the cached file.</summary>
    private const string CopyrightKey = "dailyBgCopyright";

    /// <summary>The background that was loaded last, or an entry without a sprite if the server has no background for that day.</summary>
    private static DailyBackground? _latest;

    private TaskSlot _loadingTask = null!;

    /// <param name="Sprite">Null if the server has no background for this day.</param>
    /// <param name="IsDark">Whether the upper part is dark.</param>
    private sealed record DailyBackground(string FileName, Sprite? Sprite = null, bool IsDark = false, string Copyright = "");

    public static Sprite? loadedSprite => _latest?.Sprite;

    public static string imageCopyright => _latest?.Copyright ?? "";

    /// <summary>Whether the upper part of the background is dark, so that text on it has to be light.</summary>
    public static bool IsBackgroundDark => _latest is { IsDark: true };

    /// <summary>Address of today's background, for <see cref="BackgroundLoader.Address"/>. Null if no background is loaded for today.</summary>
    public static string? BackgroundAddress => _latest is { Sprite: not null } && _latest.FileName == TodaysFileName ? GetPath(_latest.FileName) : null;

    private static string TodaysFileName => GetFileName(LocalTime.Now);

    protected override void OnCreated()
    {
        _loadingTask = new TaskSlot(App);
        _latest = null;
    }

    /// <summary>Returns the loaded background if it has this address, even if it is from an earlier day.</summary>
    public static Sprite? FindBackground(string address) => _latest is not null && address == GetPath(_latest.FileName) ? _latest.Sprite : null;

    /// <summary>Loads today's background, unless it is already loaded. Master levels show landscapes in the meantime.</summary>
    public void GetMasterDailyBackground()
    {
        var today = LocalTime.Now;
        if (_latest?.FileName != GetFileName(today))
            _loadingTask.Run(() => C_GetDailyBackground(today), OverlapMode.Drop, Object);
    }

    /// <summary>Deletes the cached background, so that it is downloaded again.</summary>
    public void ClearBackground()
    {
        _latest = null;
        SaveLoadManager.DeleteDirectory(DAILY_BACKGROUND_DIRECTORY);
    }

    private static string GetFileName(DateTime day) => string.Create(CultureInfo.InvariantCulture, $"{day:MMddyyyy}.{DAILY_BACKGROUND_FILE_EXTENSION}");

    /// <summary>Returns the path of a background in the data folder. This is also its address in the game.</summary>
    private static string GetPath(string fileName) => $"{DAILY_BACKGROUND_DIRECTORY}/{fileName}";

    private IEnumerator<Wait> C_GetDailyBackground(DateTime day)
    {
        var fileName = GetFileName(day);
        if (!SaveLoadManager.FileExists(fileName, DAILY_BACKGROUND_DIRECTORY))
            yield return Wait.For(C_DownloadFile(day, fileName));
        if (SaveLoadManager.FileExists(fileName, DAILY_BACKGROUND_DIRECTORY))
            yield return Wait.For(C_LoadFile(fileName));
    }

    /// <summary>Downloads the background of a day and its copyright notice. They replace those of an earlier day.</summary>
    private IEnumerator<Wait> C_DownloadFile(DateTime day, string fileName)
    {
        var server = MorvaneGame.Settings.WebServerAddress;
        if (server.Length == 0)
            yield break;
        var address = string.Create(CultureInfo.InvariantCulture, $"{server}/daily/{day:yyyy-MM-dd}");

        var pictureRequest = App.Http.GetPicture($"{address}.jpg");
        yield return Wait.Until(() => pictureRequest.IsDone);
        if (pictureRequest.Picture is not { } picture)
        {
            // The server has no background for this day: don't ask again until tomorrow.
            if (pictureRequest.Result == HttpResult.ProtocolError)
                _latest = new DailyBackground(fileName);
            yield break;
        }

        var copyrightRequest = App.Http.Get($"{address}.txt");
        yield return Wait.Until(() => copyrightRequest.IsDone);
        var copyright = copyrightRequest.Result == HttpResult.Success ? copyrightRequest.BodyText.Trim() : "";
        SaveLoadManager.DeleteDirectory(DAILY_BACKGROUND_DIRECTORY);
        SaveLoadManager.SaveImage(picture, fileName, DAILY_BACKGROUND_DIRECTORY);
        App.Preferences.Set(CopyrightKey, copyright);
        picture.Dispose();
    }

    private IEnumerator<Wait> C_LoadFile(string fileName)
    {
        var bytes = App.Files.ReadBytes(GetPath(fileName))!;
        var isDecoding = true;
        App.Jobs.Run(() => Decode(bytes), OnDecoded, OnFailed);
        yield return Wait.Until(() => !isDecoding);

        void OnDecoded((Texture Picture, bool IsDark) background)
        {
            var sprite = Sprite.Create(fileName, background.Picture);
            _latest = new DailyBackground(fileName, sprite, background.IsDark, App.Preferences.GetText(CopyrightKey));
            isDecoding = false;
        }

        void OnFailed(Exception error)
        {
            // The file is damaged: delete it, so that it is downloaded again.
            Log.Breadcrumb($"[DailyBackgroundDownloader][C_GetDailyBackground] Error while getting the saved image {error.Message}");
            ClearBackground();
            isDecoding = false;
        }
    }

    private static (Texture Picture, bool IsDark) Decode(byte[] bytes)
    {
        var picture = Texture.Load(new MemoryStream(bytes));
        return (picture, IsUpperPartDark(picture));
    }

    private static bool IsUpperPartDark(Texture picture)
    {
        var upperPartHeight = Math.Max(1, picture.Height / 6);
        using var upperPart = picture.Image.Subset(new SKRectI(0, 0, picture.Width, upperPartHeight));
        // Shrink it to one pixel, which then has its average colour.
        using var pixel = new SKBitmap(1, 1);
        using var canvas = new SKCanvas(pixel);
        canvas.DrawImage(upperPart, new SKRect(0, 0, 1, 1), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        pixel.GetPixel(0, 0).ToHsl(out _, out _, out var lightness);
        return lightness < 50;
    }
}
