using Morvane.Engine;
using Morvane.Landscapes;

namespace Morvane.Game;

/// <summary>
/// Shows a large picture on the visual beside it as soon as it is loaded, and keeps it loaded exactly while it is shown. Until then
/// the last one stays. Only the newest wish counts, however late an older one arrives.
/// </summary>
public sealed class ShownBackground : Behaviour, IUpdate
{
    private AssetHandle<Sprite>? _shown, _coming;

    /// <summary>The one that is shown, or will be.</summary>
    public string? Address
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            _coming?.Release();
            _coming = value is null ? null : App.Content.Load<Sprite>(value);
            if (_coming is null)
                Take(null);
            else
                Update(0);
        }
    }

    /// <summary>What was asked for can be seen.</summary>
    public bool Ready => _coming is null;

    public void Update(float seconds)
    {
        if (_coming is not { Done: true } picture)
            return;
        if (picture.Asset is not null)
            Take(picture);
        else if (Address != Background.DailyChallenge.Address)
        {
            var line = $"[ContentPacksManager][LoadBackgroundAsync] Sprite Async. Op. failed. {picture.Error?.Message}";
            Log.Debug(line);
            FirebaseManager.CrashlyticsLog(line);
            Address = Background.DailyChallenge.Address;
        }
        else
            Take(null);
    }

    private void Take(AssetHandle<Sprite>? picture)
    {
        Object.Get<SpriteVisual>()!.Sprite = picture?.Asset;
        _shown?.Release();
        (_shown, _coming) = (picture, null);
    }

    protected override void OnDestroyed()
    {
        _coming?.Release();
        _shown?.Release();
    }
}
