using Morvane.Landscapes;

namespace Morvane.Game;

/// <summary>
/// Loads a background and shows it on the <see cref="SpriteVisual"/> of the same object. The previous background stays visible until the new one is
/// loaded. Setting another address cancels a load that is still running.
/// </summary>
public sealed class BackgroundLoader : Behaviour, IUpdate
{
    private BackgroundRequest? _shown, _pending;

    /// <summary>Whether the background fills the window. A wide window then shows a <see cref="Panorama"/>.</summary>
    public bool BackgroundFillsWindow { private get; init; }

    /// <summary>Called after the sprite has changed. The new sprite may have another aspect ratio.</summary>
    public Action? SpriteChanged { private get; init; }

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
    public bool Ready => _pending is null;

    private bool ShouldUsePanorama => BackgroundFillsWindow && Panorama.IsSuitableFor(App.Camera);

    protected override void OnEnabled()
    {
        App.Camera.Changed += OnWindowChanged;
        // The window may have changed while this object was disabled.
        OnWindowChanged();
    }

    protected override void OnDisabled() => App.Camera.Changed -= OnWindowChanged;

    private void OnWindowChanged()
    {
        var current = _pending ?? _shown;
        if (current is not null && current.IsPanorama != ShouldUsePanorama)
            Load();
    }

    private void Load()
    {
        _pending?.Release();
        if (Address is null)
        {
            ShowBackground(null);
            return;
        }
        _pending = new BackgroundRequest(App.Content, Address, ShouldUsePanorama);
        // Show the background in this frame if it is already loaded.
        Update(0);
    }

    public void Update(float seconds)
    {
        var request = _pending;
        if (request is null || !request.IsDone)
            return;
        if (request.Sprite is not null)
            ShowBackground(request);
        else if (Address != Background.DailyChallenge.Address)
        {
            Log.Breadcrumb($"[ContentPacksManager][LoadBackgroundAsync] Loading the background failed. {request.Error?.Message}");
            // Chapters may be missing, but this background is part of the installation.
            Address = Background.DailyChallenge.Address;
        }
        else
        {
            request.Release();
            ShowBackground(null);
        }
    }

    private void ShowBackground(BackgroundRequest? request)
    {
        Object.GetBehaviour<SpriteVisual>()!.Sprite = request?.Sprite;
        _shown?.Release();
        _shown = request;
        _pending = null;
        SpriteChanged?.Invoke();
    }

    protected override void OnDestroyed()
    {
        _pending?.Release();
        _shown?.Release();
    }

    /// <summary>
    /// A background that is loading or loaded, either as its portrait version or as its panorama. The daily background is already loaded, and has no
    /// panorama.
    /// </summary>
    private sealed class BackgroundRequest
    {
        private readonly Sprite? _dailyBackgroundSprite;
        private readonly AssetHandle<Sprite>? _portraitVersion;
        private readonly AssetHandle<Panorama>? _panorama;

        public BackgroundRequest(Engine.Content content, string address, bool isPanorama)
        {
            IsPanorama = isPanorama;
            _dailyBackgroundSprite = DailyBackgroundDownloader.FindBackground(address);
            if (_dailyBackgroundSprite is null && isPanorama)
                _panorama = content.Load<Panorama>(address);
            else if (_dailyBackgroundSprite is null)
                _portraitVersion = content.Load<Sprite>(address);
        }

        public bool IsPanorama { get; }
        public bool IsDone => _dailyBackgroundSprite is not null || (_portraitVersion?.IsDone ?? _panorama!.IsDone);
        public Sprite? Sprite => _dailyBackgroundSprite ?? _portraitVersion?.Asset ?? _panorama?.Asset?.Sprite;
        public Exception? Error => _portraitVersion?.Error ?? _panorama?.Error;

        public void Release()
        {
            _portraitVersion?.Release();
            _panorama?.Release();
        }
    }
}
