using System.Globalization;
using SkiaSharp;

namespace Morvane.Game;

/// <summary>Brings the picture of the day that a server may have for the levels beyond the last chapter, and keeps it while that day lasts.</summary>
public sealed class DailyBackgroundDownloader : Behaviour
{
    private const string DAILY_BACKGROUND_DIRECTORY = "DailyBackground", DAILY_BACKGROUND_FILE_EXTENSION = "jpg", Credit = "dailyBgCopyright";

    private static string? _loadedFile;
    private TaskSlot _getDailyBackground = null!;

    /// <summary>None before it is here, and on days that have none.</summary>
    public static string? Address => loadedSprite is not null && _loadedFile == FileOfToday ? AddressOf(_loadedFile) : null;

    private static string AddressOf(string? file) => $"{DAILY_BACKGROUND_DIRECTORY}/{file}";

    /// <summary>It stays for those who show it when the next day begins.</summary>
    public static Sprite? Find(string address) => address == AddressOf(_loadedFile) ? loadedSprite : null;

    public static Sprite? loadedSprite { get; private set; }

    /// <summary>Whose picture it is.</summary>
    public static string imageCopyright { get; private set; } = "";

    /// <summary>Letters on its upper part have to be light.</summary>
    public static bool IsDark { get; private set; }

    private static string FileOfToday => LocalTime.Now.ToString("MMddyyyy", CultureInfo.InvariantCulture) + "." + DAILY_BACKGROUND_FILE_EXTENSION;

    protected override void OnCreated()
    {
        _getDailyBackground = new TaskSlot(App);
        (loadedSprite, _loadedFile, imageCopyright) = (null, null, "");
    }

    /// <summary>Once a day; until it is here there are landscapes.</summary>
    public void GetMasterDailyBackground()
    {
        if (_loadedFile != FileOfToday)
            _getDailyBackground.Run(() => C_GetDailyBackground(FileOfToday), Busy.Drop, Object);
    }

    /// <summary>Forgets it, so that it is asked for again.</summary>
    public void ClearBackground()
    {
        (loadedSprite, _loadedFile) = (null, null);
        SaveLoadManager.DeleteDirectory(DAILY_BACKGROUND_DIRECTORY);
    }

    private IEnumerator<Wait> C_GetDailyBackground(string file)
    {
        if (!SaveLoadManager.FileExists(file, DAILY_BACKGROUND_DIRECTORY))
        {
            if (MorvaneGame.Settings.WebServer is not { Length: > 0 } server)
                yield break;
            var address = string.Create(CultureInfo.InvariantCulture, $"{server}/daily/{LocalTime.Now:yyyy-MM-dd}");
            var picture = App.Http.GetPicture($"{address}.jpg");
            yield return Wait.Until(() => picture.Done);
            if (picture.Picture is null)
            {
                // Where the server had none, it is not asked again today.
                if (picture.Result == HttpResult.ProtocolError)
                    (_loadedFile, loadedSprite) = (file, null);
                yield break;
            }
            var credit = App.Http.Get($"{address}.txt");
            yield return Wait.Until(() => credit.Done);
            SaveLoadManager.DeleteDirectory(DAILY_BACKGROUND_DIRECTORY);
            SaveLoadManager.SaveImage(picture.Picture, file, DAILY_BACKGROUND_DIRECTORY);
            App.Preferences.Set(Credit, credit.Result == HttpResult.Success ? credit.Text.Trim() : "");
            picture.Picture.Dispose();
        }
        var bytes = App.Files.ReadBytes(AddressOf(file))!;
        var decoding = true;
        App.Jobs.Run(() => Decode(bytes), found =>
        {
            (loadedSprite, IsDark, _loadedFile, imageCopyright) = (Sprite.Of(file, found.Picture), found.IsDark, file, App.Preferences.GetText(Credit));
            decoding = false;
        }, error =>
        {
            // It is fetched anew next time.
            Log.Breadcrumb($"[DailyBackgroundDownloader][C_GetDailyBackground] Error while getting the saved image {error.Message}");
            ClearBackground();
            decoding = false;
        });
        yield return Wait.Until(() => !decoding);
    }

    private static (Texture Picture, bool IsDark) Decode(byte[] bytes)
    {
        var picture = Texture.Load(new MemoryStream(bytes));
        // What the title stands on, as one colour.
        using var bitmap = new SKBitmap(1, 1);
        using var canvas = new SKCanvas(bitmap);
        using var small = picture.Image.Subset(new SKRectI(0, 0, picture.Width, Math.Max(1, picture.Height / 6)));
        canvas.DrawImage(small, new SKRect(0, 0, 1, 1), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        bitmap.GetPixel(0, 0).ToHsl(out _, out _, out var light);
        return (picture, light < 50);
    }
}
