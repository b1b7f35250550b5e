using Morvane.Landscapes;

namespace Morvane.Game;

/// <summary>A background at half its width and height, for screens that show several backgrounds side by side.</summary>
public sealed class Thumbnail(Texture texture) : IDisposable
{
    public Sprite Sprite { get; } = Sprite.Of(nameof(Thumbnail), texture);

    public static Thumbnail Load(string path)
    {
        using var file = File.OpenRead(path);
        return new Thumbnail(Texture.Load(file, 0.5f));
    }

    public void Dispose() => Sprite.Texture.Dispose();
}

/// <summary>
/// Loads a thumbnail, and fades it in on the image of the same object. Loading begins after a short delay, so that rows that a list only scrolls
/// past aren't loaded. If the background isn't downloaded yet, shows that of the daily challenge instead.
/// </summary>
public sealed class ShownThumbnail : Behaviour, IUpdate
{
    private const float Patience = 0.08f, FadeTime = 0.2f;

    private AssetHandle<Thumbnail>? _picture;
    private string? _address, _missing;
    private double _from;

    protected override void OnEnabled() => Hear(ContentPacksSO.ChapterDownloaded, () =>
    {
        if (_missing is { } address && App.Content.Find(address) is not null)
            Show(address);
    });

    public void Show(string? address)
    {
        if (address == _address)
            return;
        Let();
        (_address, _missing, _from) = (address, null, App.Clock.Seconds + Patience);
    }

    public void Update(float seconds)
    {
        if (_address is null || App.Clock.Seconds < _from)
            return;
        _picture ??= App.Content.Load<Thumbnail>(_address);
        var image = Object.Get<Image>()!;
        if (!_picture.Done || image.Sprite is not null)
            return;
        if (_picture.Asset is { } picture)
        {
            image.Sprite = picture.Sprite;
            image.FadeTo(1, FadeTime).From(0);
        }
        else
        {
            var missing = _missing ?? _address;
            Show(_address == Background.DailyChallenge.Address ? null : Background.DailyChallenge.Address);
            _missing = missing;
        }
    }

    protected override void OnDisabled() => Show(null);

    private void Let()
    {
        Object.Get<Image>()!.Sprite = null;
        _picture?.Release();
        _picture = null;
    }
}
