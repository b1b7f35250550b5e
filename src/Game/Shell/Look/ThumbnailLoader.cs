using Morvane.Landscapes;

namespace Morvane.Game;

/// <summary>A background at half its width and height, for screens that show several backgrounds side by side.</summary>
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
/// Loads the thumbnail of a background, and fades it in on its object's image. Loading begins after a short delay, to skip the rows of a list that is
/// scrolled quickly. If the background isn't downloaded yet, shows that of the daily challenge in the meantime.
/// </summary>
public sealed class ThumbnailLoader : Behaviour, IUpdate
{
    private const float LoadDelay = 0.08f, FadeTime = 0.2f;

    private AssetHandle<Thumbnail>? _thumbnail;
    private string? _address, _awaitedAddress;
    private double _loadStartTime;

    protected override void OnEnabled() => Listen(ContentPacksSO.ChapterDownloaded, () =>
    {
        if (_awaitedAddress is { } address && App.Content.FindFile(address) is not null)
            Show(address);
    });

    public void Show(string? address)
    {
        if (address == _address)
            return;
        ReleaseThumbnail();
        (_address, _awaitedAddress, _loadStartTime) = (address, null, App.Clock.ElapsedSeconds + LoadDelay);
    }

    public void Update(float seconds)
    {
        if (_address is null || App.Clock.ElapsedSeconds < _loadStartTime)
            return;
        _thumbnail ??= App.Content.Load<Thumbnail>(_address);
        var image = Object.GetBehaviour<Image>()!;
        if (!_thumbnail.IsDone || image.Sprite is not null)
            return;
        if (_thumbnail.Asset is { } picture)
        {
            image.Sprite = picture.Sprite;
            image.FadeTo(1, FadeTime).From(0);
        }
        else
        {
            var missing = _awaitedAddress ?? _address;
            Show(_address == Background.DailyChallenge.Address ? null : Background.DailyChallenge.Address);
            _awaitedAddress = missing;
        }
    }

    protected override void OnDisabled() => Show(null);

    private void ReleaseThumbnail()
    {
        Object.GetBehaviour<Image>()!.Sprite = null;
        _thumbnail?.Release();
        _thumbnail = null;
    }
}
