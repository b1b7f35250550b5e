using System.Globalization;
using SkiaSharp;

namespace Morvane.Game;

/// <summary>Downloads the daily background of master levels, if the server has one. The file is cached for that day.</summary>
public sealed class DailyBackgroundDownloader : Behaviour
{
    private const string DAILY_BACKGROUND_DIRECTORY = "DailyBackground", DAILY_BACKGROUND_FILE_EXTENSION = "jpg", CopyrightKey = "dailyBgCopyright";

    private static string? _loadedFileName;
    private TaskSlot _downloadTask = null!;

    /// <summary>Address of today's background, for <see cref="BackgroundLoader.Address"/>. Null if no background is loaded for today.</summary>
    public static string? BackgroundAddress => loadedSprite is not null && _loadedFileName == TodaysFileName ? GetAddress(_loadedFileName) : null;

    private static string GetAddress(string? fileName) => $"{DAILY_BACKGROUND_DIRECTORY}/{fileName}";

    /// <summary>Returns the loaded background if it has this address, even if it is from an earlier day.</summary>
    public static Sprite? FindBackground(string address) => address == GetAddress(_loadedFileName) ? loadedSprite : null;

    public static Sprite? loadedSprite { get; private set; }

    public static string imageCopyright { get; private set; } = "";

    /// <summary>Whether the upper part of the background is dark, so that text on it has to be light.</summary>
    public static bool IsBackgroundDark { get; private set; }

    private static string TodaysFileName => LocalTime.Now.ToString("MMddyyyy", CultureInfo.InvariantCulture) + "." + DAILY_BACKGROUND_FILE_EXTENSION;

    protected override void OnCreated()
    {
        _downloadTask = new TaskSlot(App);
        (loadedSprite, _loadedFileName, imageCopyright) = (null, null, "");
    }

    /// <summary>Loads today's background, unless it is already loaded. Master levels show landscapes in the meantime.</summary>
    public void GetMasterDailyBackground()
    {
        if (_loadedFileName != TodaysFileName)
            _downloadTask.Run(() => C_GetDailyBackground(TodaysFileName), OverlapMode.Drop, Object);
    }

    /// <summary>Deletes the cached background, so that it is downloaded again.</summary>
    public void ClearBackground()
    {
        (loadedSprite, _loadedFileName) = (null, null);
        SaveLoadManager.DeleteDirectory(DAILY_BACKGROUND_DIRECTORY);
    }

    private IEnumerator<Wait> C_GetDailyBackground(string fileName)
    {
        if (!SaveLoadManager.FileExists(fileName, DAILY_BACKGROUND_DIRECTORY))
        {
            if (MorvaneGame.Settings.WebServerAddress is not { Length: > 0 } server)
                yield break;
            var address = string.Create(CultureInfo.InvariantCulture, $"{server}/daily/{LocalTime.Now:yyyy-MM-dd}");
            var picture = App.Http.GetPicture($"{address}.jpg");
            yield return Wait.Until(() => picture.IsDone);
            if (picture.Picture is null)
            {
                // The server has no background for today: don't ask again until tomorrow.
                if (picture.Result == HttpResult.ProtocolError)
                    (_loadedFileName, loadedSprite) = (fileName, null);
                yield break;
            }
            var credit = App.Http.Get($"{address}.txt");
            yield return Wait.Until(() => credit.IsDone);
            SaveLoadManager.DeleteDirectory(DAILY_BACKGROUND_DIRECTORY);
            SaveLoadManager.SaveImage(picture.Picture, fileName, DAILY_BACKGROUND_DIRECTORY);
            App.Preferences.Set(CopyrightKey, credit.Result == HttpResult.Success ? credit.BodyText.Trim() : "");
            picture.Picture.Dispose();
        }
        var bytes = App.Files.ReadBytes(GetAddress(fileName))!;
        var decoding = true;
        App.Jobs.Run(() => Decode(bytes), found =>
        {
            (loadedSprite, IsBackgroundDark, _loadedFileName, imageCopyright) =
                (Sprite.Create(fileName, found.Picture), found.IsDark, fileName, App.Preferences.GetText(CopyrightKey));
            decoding = false;
        }, error =>
        {
            // The file is damaged: delete it, so that it is downloaded again.
            Log.Breadcrumb($"[DailyBackgroundDownloader][C_GetDailyBackground] Error while getting the saved image {error.Message}");
            ClearBackground();
            decoding = false;
        });
        yield return Wait.Until(() => !decoding);
    }

    private static (Texture Picture, bool IsDark) Decode(byte[] bytes)
    {
        var picture = Texture.Load(new MemoryStream(bytes));
        // Get the average colour of the upper part, where the title is, by shrinking it to one pixel.
        using var bitmap = new SKBitmap(1, 1);
        using var canvas = new SKCanvas(bitmap);
        using var small = picture.Image.Subset(new SKRectI(0, 0, picture.Width, Math.Max(1, picture.Height / 6)));
        canvas.DrawImage(small, new SKRect(0, 0, 1, 1), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        bitmap.GetPixel(0, 0).ToHsl(out _, out _, out var lightness);
        return (picture, lightness < 50);
    }
}
