using System.Numerics;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The garden at first light, always as wide as the window and standing on its foot. Clouds pass, petals drift.</summary>
public sealed class Garden : Behaviour
{
    /// <summary>How much larger it is while the game loads: its front plants then stand on the window's lower edge.</summary>
    public const float Near = 2688 / 2488f;

    /// <summary>The sheet that its layers are drawn on.</summary>
    private static readonly Vector2 Sheet = new(1242, 2688);

    private static Garden? _instance;

    private UIRect _ground = null!;
    private Image _mountains = null!;
    private CanvasGroup _group = null!;

    /// <summary>1 is as it was drawn.</summary>
    public float Zoom
    {
        get;
        set
        {
            field = value;
            Fit();
        }
    } = 1;

    /// <summary>The one that lies behind all scenes and outlives them, so that its clouds and petals go on from one to the next.</summary>
    public static Garden Behind(App app)
    {
        if (!_instance.IsAlive() || _instance.App != app)
            _instance = app.Scenes.Lasting.AddCanvas("Garden", "Default").Add<Garden>();
        return _instance;
    }

    /// <summary>For scenes that begin with it.</summary>
    public static void Open(App app, float zoom)
    {
        var garden = Behind(app);
        garden.Zoom = zoom;
        garden.Show(true, 0);
    }

    /// <summary>The player comes nearer, or steps back.</summary>
    public void ZoomTo(float zoom, float seconds)
    {
        if (zoom != Zoom)
            App.Tweens.To(this, static garden => garden.Zoom, static (garden, value) => garden.Zoom = value, zoom, seconds).Ease(Ease.InOutQuad);
    }

    /// <summary>Fades in or out, and costs nothing while it can't be seen.</summary>
    public void Show(bool shown, float seconds)
    {
        App.Tweens.Kill(_group);
        if (shown)
            Object.Active = true;
        var fade = _group.FadeTo(shown ? 1 : 0, seconds).OnComplete(() => Object.Active = shown);
        if (seconds <= 0)
            fade.Complete();
    }

    protected override void OnCreated()
    {
        // For the first moments, before there are pictures.
        App.Camera.Background = Color.Hex("#BFE3F0");
        _group = Object.Add<CanvasGroup>();
        Rect.AddPicture(Picture.sky).Fill();
        Rect.AddRect("ShootingStars").At(200, 100, 1242, 500).Pin(Side.Top).AddEffect(Emissions.ShootingStars).Play();
        _ground = Rect.AddRect("Ground");
        _ground.AnchorMin = _ground.AnchorMax = _ground.Pivot = new Vector2(0.5f, 0);
        _ground.Size = Sheet;
        AddCloud(Picture.cloud_1, 1088, 240, 5);
        AddCloud(Picture.cloud_3, -238, 205, 8);
        AddCloud(Picture.cloud_2, 965, 600, 6);
        AddCloud(Picture.cloud_2, 195, 950, 4);
        _ground.AddRect("Birds").At(0, 420, Sheet.X, 420).Add<Birds>();
        _mountains = _ground.AddPicture(Picture.mountains);
        AddLayers(Picture.trees);
        var trees = (Image[])
        [
            _ground.AddPicture(Picture.tree).At(-58, 1349, 237, 241), _ground.AddPicture(Picture.tree).At(1085, 1346, 246, 250),
            _ground.AddPicture(Picture.blossom_tree).At(770, 1235, 384, 365),
        ];
        AddLayers(Picture.grass_1, Picture.grass_2, Picture.grass_3, Picture.grass_4);
        var (left, right) = (_ground.AddPicture(Picture.plant_left).At(-40, 1948), _ground.AddPicture(Picture.plant_right).At(862, 1948));
        // From one side to the other, as a gust goes through them.
        _ground.Add(new Wind(Rect.AddPetals(), [left, trees[0], trees[2], trees[1], right]));
    }

    private void AddLayers(params Picture[] layers)
    {
        foreach (var layer in layers)
            _ground.AddPicture(layer).At(0, Sheet.Y - layer.Height);
    }

    private void AddCloud(Picture picture, float x, float y, float speed)
    {
        var outside = (Sheet.X + picture.Width) / 2;
        _ground.AddPicture(picture).At(x, y).Object.Add(new SummerCloudMovement { speed = speed, minxPos = -outside, maxPos = outside });
    }

    protected override void OnEnabled()
    {
        App.Camera.Changed += Fit;
        Fit();
    }

    protected override void OnDisabled() => App.Camera.Changed -= Fit;

    private void Fit()
    {
        var scale = Rect.Size.X / Sheet.X;
        _ground.LocalScale = new Vector2(scale * Zoom);
        // A low window looks into the middle of the garden, not at its grass. Nearer, it grows downwards: the sky stays.
        _ground.AnchoredPosition = new Vector2(0, MathF.Min(0, (Rect.Size.Y - scale * Sheet.Y) / 2) - (Zoom - 1) * scale * Sheet.Y);
        // The name of the game hangs from the upper edge: there the peak keeps as far below it as it was drawn.
        var sky = Rect.Size.Y - _ground.AnchoredPosition.Y - _ground.LocalScale.Y * Picture.mountains.Height;
        var hidden = MathF.Max(0, Sheet.Y - Picture.mountains.Height - sky);
        _mountains.At(0, Sheet.Y - Picture.mountains.Height + hidden / _ground.LocalScale.Y);
    }
}
