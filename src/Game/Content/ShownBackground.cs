using Morvane.Landscapes;

namespace Morvane.Game;

/// <summary>
/// Shows a background on the <see cref="SpriteVisual"/> of the same object as soon as it is loaded. Until then, the previous background stays
/// visible. A background is released when it is replaced. A new request cancels a background that is still loading.
/// </summary>
public sealed class ShownBackground : Behaviour, IUpdate
{
    private Coming? _shown, _coming;

    /// <summary>True if the background fills the window. Wide windows then get a <see cref="Panorama"/>.</summary>
    public bool FillsWindow { private get; init; }

    /// <summary>Called when the sprite has changed. The new one may have another aspect ratio.</summary>
    public Action? Changed { private get; init; }

    /// <summary>Address of the background that is shown or loading.</summary>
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

    /// <summary>False while the requested background is loading.</summary>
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
            Log.Breadcrumb($"[ContentPacksManager][LoadBackgroundAsync] Loading the background failed. {picture.Error?.Message}");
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

    /// <summary>
    /// A requested background, in portrait format or as a panorama. The background of the day is already loaded, and is used for all windows.
    /// </summary>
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
