using System.Numerics;

namespace Morvane.Game;

/// <summary>Loading animation: small tiles that pop up one after another.</summary>
public sealed class LoaderController : Behaviour
{
    /// <summary>Icons of the tiles. With five tiles, the loop is seamless: the first tile has just disappeared when the next round begins.</summary>
    private static readonly Picture[] Icons = [Picture.leaf, Picture.lotus, Picture.bell, Picture.star_full, Picture.heart];

    private readonly List<UIRect> _loaderTiles = [];
    private UIRect _loaderGroup = null!;
    private CanvasGroup _loaderCanvasGroup = null!;
    private TaskSlot _startLoaderHandle = null!;

    /// <summary>Whether a plate separates the tiles from the texts behind them.</summary>
    public bool HasPlate { get; init; }

    /// <summary>Whether the animation was started and not stopped since, even if it is still invisible because of its delay.</summary>
    public bool IsRunning => _startLoaderHandle.IsRunning;

    protected override void OnCreated()
    {
        _startLoaderHandle = new TaskSlot(App);
        _loaderGroup = Rect.AddRect("Group").Fill();
        _loaderCanvasGroup = _loaderGroup.Add<CanvasGroup>();
        if (HasPlate)
            _loaderGroup.AddPicture(Picture.well).Fill(new Edges(-10, -50, -10, -60));
        var row = _loaderGroup.AddRow(spacing: 22).Fill().Rect;
        foreach (var icon in Icons)
        {
            var tile = row.AddPicture(Picture.tile_silhouette).Sized(100, 110);
            tile.AddPicture(icon, 66).Centred(50, 46);
            _loaderTiles.Add(tile.Rect);
        }
        _loaderGroup.Active = false;
    }

    protected override void OnDisabled() => StopLoader();

    /// <param name="delay">Seconds until the animation appears. Use a delay to avoid showing it if loading is quick.</param>
    public void StartLoader(float delay = 0) => _startLoaderHandle.Run(() => C_StartLoader(delay), OverlapMode.Drop, Object);

    public void StopLoader()
    {
        App.Tweens.Kill(this);
        _startLoaderHandle.Kill();
        _loaderGroup.Active = false;
    }

    private IEnumerator<Wait> C_StartLoader(float delay)
    {
        if (delay > 0)
            yield return Wait.Seconds(delay);
        _loaderCanvasGroup.Alpha = 0;
        _loaderGroup.Active = true;
        _loaderTiles.ForEach(static tile => tile.LocalScale = Vector2.Zero);
        _loaderCanvasGroup.FadeTo(1, 0.8f).SetTarget(this);
        yield return Wait.NextFrame;
        while (true)
        {
            foreach (var tile in _loaderTiles)
            {
                tile.ScaleTo(1, 0.4f).SetEase(Ease.OutBack).SetTarget(this);
                tile.ScaleTo(0, 0.4f).SetEase(Ease.Linear).SetDelay(0.4f).SetTarget(this);
                yield return Wait.Seconds(0.1f);
            }
            yield return Wait.Seconds(0.3f);
        }
    }
}

public static partial class Theme
{
    /// <summary>Adds a loading animation, by default in the centre of its parent.</summary>
    /// <param name="hasPlate">Whether a plate separates the animation from the texts behind it.</param>
    public static LoaderController AddLoader(this IRect parent, bool hasPlate = false) =>
        parent.Rect.AddRect("Loader").Sized(700, 120).Centred().Add(new LoaderController { HasPlate = hasPlate });
}
