using Morvane.Landscapes;

namespace Morvane.Game;

/// <summary>Picture of a background at half its width and height, for screens that show several backgrounds side by side.</summary>
public sealed class Thumbnail(Texture texture) : IDisposable
{
    public Sprite Sprite { get; } = Sprite.Create(nameof(Thumbnail), texture);

    public static Thumbnail Load(string path)
    {
        using var file = File.OpenRead(path);
        return new Thumbnail(Texture.Load(file, 0.5f));
    }

    public void Dispose() => Sprite.Texture.Dispose();
}

/// <summary>
/// Loads the thumbnail of a background, and fades it in on the <see cref="Image"/> of the same object. Loading begins after a short delay, to skip the
/// rows of a list that is scrolled quickly. Until the background is downloaded, shows the background of the daily challenge instead.
/// </summary>
public sealed class ThumbnailLoader : Behaviour, IUpdate
{
    private const float LoadDelaySeconds = 0.08f, FadeInSeconds = 0.2f;

    private Image _image = null!;

    /// <summary>Asset address of the background that the caller wants to show. Null if there is none.</summary>
    private string? _requestedAddress;

    /// <summary>
    /// Asset address of the background that is shown or being loaded. Until the requested background is downloaded, this is its replacement. Null if no
    /// background is shown or being loaded.
    /// </summary>
    private string? _address;

    private AssetHandle<Thumbnail>? _thumbnail;

    /// <summary>Game time in seconds at which loading begins.</summary>
    private double _loadStartTime;

    protected override void OnCreated() => _image = Object.GetBehaviour<Image>()!;

    protected override void OnEnabled() => Listen(ContentPacksSO.ChapterDownloaded, ShowDownloadedBackground);

    protected override void OnDisabled() => Show(null);

    /// <param name="address">Asset address of the background. Null removes the thumbnail.</param>
    public void Show(string? address)
    {
        if (address == _requestedAddress)
            return;
        _requestedAddress = address;
        SwitchTo(address);
    }

    private void SwitchTo(string? address)
    {
        _image.Sprite = null;
        _thumbnail?.Release();
        _thumbnail = null;
        _address = address;
        _loadStartTime = App.Clock.ElapsedSeconds + LoadDelaySeconds;
    }

    public void Update(float seconds)
    {
        if (_address is null || App.Clock.ElapsedSeconds < _loadStartTime)
            return;
        _thumbnail ??= App.Content.Load<Thumbnail>(_address);
        var isShown = _image.Sprite is not null;
        if (isShown || !_thumbnail.IsDone)
            return;
        if (_thumbnail.Asset is { } picture)
        {
            _image.Sprite = picture.Sprite;
            _image.FadeTo(1, FadeInSeconds).From(0);
        }
        else
            ShowReplacement();
    }

    /// <summary>Shows the background of the daily challenge until the requested background is downloaded.</summary>
    private void ShowReplacement()
    {
        var replacement = Background.DailyChallenge.Address;
        var isReplacementMissing = _address == replacement;
        SwitchTo(isReplacementMissing ? null : replacement);
    }

    private void ShowDownloadedBackground()
    {
        var isWaitingForDownload = _address != _requestedAddress;
        if (isWaitingForDownload && App.Content.FindFile(_requestedAddress!) is not null)
            SwitchTo(_requestedAddress);
    }
}
