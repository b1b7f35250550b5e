using Morvane.Landscapes;

namespace Morvane.Game;

/// <summary>
/// Shows a large picture on the visual beside it as soon as it is loaded, and keeps it loaded exactly while it is shown. Until then
/// the last one stays. Only the newest wish counts, however late an older one arrives.
/// </summary>
public sealed class ShownBackground : Behaviour, IUpdate
{
    private Coming? _shown, _coming;

    /// <summary>It stands behind everything: broad windows get a broad picture.</summary>
    public bool FillsWindow { private get; init; }

    /// <summary>The visual has another picture now, perhaps of another shape.</summary>
    public Action? Changed { private get; init; }

    /// <summary>The one that is shown, or will be.</summary>
    public string? Address
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Load();
        }
    }

    /// <summary>What was asked for can be seen.</summary>
    public bool Ready => _coming is null;

    private bool WantsPanorama => FillsWindow && Panorama.Suits(App.Camera);

    protected override void OnEnabled() => App.Camera.Changed += FollowWindow;
    protected override void OnDisabled() => App.Camera.Changed -= FollowWindow;

    private void FollowWindow()
    {
        if ((_coming ?? _shown) is { } picture && picture.IsPanorama != WantsPanorama)
            Load();
    }

    private void Load()
    {
        _coming?.Release();
        _coming = Address is null ? null : new Coming(App.Content, Address, WantsPanorama);
        if (_coming is null)
            Take(null);
        else
            Update(0);
    }

    public void Update(float seconds)
    {
        if (_coming is not { Done: true } picture)
            return;
        if (picture.Sprite is not null)
            Take(picture);
        else if (Address != Background.DailyChallenge.Address)
        {
            Log.Breadcrumb($"[ContentPacksManager][LoadBackgroundAsync] Sprite Async. Op. failed. {picture.Error?.Message}");
            Address = Background.DailyChallenge.Address;
        }
        else
            Take(null);
    }

    private void Take(Coming? picture)
    {
        Object.Get<SpriteVisual>()!.Sprite = picture?.Sprite;
        _shown?.Release();
        (_shown, _coming) = (picture, null);
        Changed?.Invoke();
    }

    protected override void OnDestroyed()
    {
        _coming?.Release();
        _shown?.Release();
    }

    /// <summary>A picture that was asked for, in one of its two shapes. That of the day is here already, and suits every window.</summary>
    private sealed class Coming
    {
        private readonly Sprite? _ofDay;
        private readonly AssetHandle<Sprite>? _upright;
        private readonly AssetHandle<Panorama>? _panorama;

        public Coming(Engine.Content content, string address, bool panorama)
        {
            (IsPanorama, _ofDay) = (panorama, DailyBackgroundDownloader.Find(address));
            if (_ofDay is null && panorama)
                _panorama = content.Load<Panorama>(address);
            else if (_ofDay is null)
                _upright = content.Load<Sprite>(address);
        }

        public bool IsPanorama { get; }
        public bool Done => _ofDay is not null || (_upright?.Done ?? _panorama!.Done);
        public Sprite? Sprite => _ofDay ?? _upright?.Asset ?? _panorama?.Asset?.Sprite;
        public Exception? Error => _upright?.Error ?? _panorama?.Error;

        public void Release()
        {
            _upright?.Release();
            _panorama?.Release();
        }
    }
}
