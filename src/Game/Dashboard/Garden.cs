using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Background of the dashboard and of the loading screen: a garden with drifting clouds and petals. Its middle part has the shape of a phone's screen.
/// Wider windows also show extensions on both sides.
/// </summary>
public sealed class Garden : WindowLayout
{
    /// <summary>
    /// Zoom while no bottom bar is visible, e.g. on the loading screen. Enlarges the garden until its lowest strip, which the bar usually covers, is outside
    /// the window.
    /// </summary>
    public const float LoadingZoom = 2688 / 2488f;

    /// <summary>Size of the garden without its extensions, in design units.</summary>
    private static readonly Vector2 GardenSize = new(1242, 2688);

    /// <summary>Width of the garden including the extensions on both sides, in design units.</summary>
    private const float ExtendedGardenWidth = 3926;

    private static Garden? _instance;

    private readonly List<UIRect> _sideExtensions = [];
    private readonly List<SummerCloudMovement> _clouds = [];
    private UIRect _layerContainer = null!, _birdArea = null!;
    private Image _sky = null!, _mountains = null!, _frontGrass = null!, _leftPlant = null!, _rightPlant = null!;
    private Particles _petals = null!, _stars = null!;
    private Mask _fadeMask = null!;

    /// <summary>Magnification of the garden. 1 is the original size.</summary>
    public float Zoom
    {
        get;
        set
        {
            field = value;
            UpdateLayout();
        }
    } = 1;

    /// <summary>
    /// Smallest step of slow animations, in design units: a quarter of a pixel. Smaller steps would be invisible, but would still cause a redraw.
    /// </summary>
    public static float GetMinAnimationDistance(App app) => 0.25f * app.Camera.CanvasSize.X / app.Camera.ScreenSize.X;

    /// <summary>
    /// Returns the garden that all scenes share. It isn't unloaded with a scene, so its clouds and petals continue without interruption.
    /// </summary>
    public static Garden GetOrCreate(App app)
    {
        if (!_instance.IsAlive() || _instance.App != app)
            _instance = app.Scenes.PersistentScene.AddCanvas("Garden", "Default").Add<Garden>();
        return _instance;
    }

    /// <summary>Shows the garden without fading, for scenes that start with it.</summary>
    public static void ShowImmediately(App app, float zoom)
    {
        var garden = GetOrCreate(app);
        garden.Zoom = zoom;
        garden.Show(true, 0);
    }

    public void ZoomTo(float zoom, float seconds)
    {
        if (zoom != Zoom)
            App.Tweens.To(this, static garden => garden.Zoom, static (garden, value) => garden.Zoom = value, zoom, seconds).SetEase(Ease.InOutQuad);
    }

    /// <summary>Fades the garden in or out. While hidden, the garden is inactive and uses no processing time.</summary>
    public void Show(bool isVisible, float fadeSeconds)
    {
        App.Tweens.Kill(_fadeMask);
        if (isVisible)
            Object.Active = true;
        var fade = App.Tweens.To(_fadeMask, static mask => mask.Alpha, static (mask, alpha) => mask.Alpha = alpha, isVisible ? 1 : 0, fadeSeconds)
            .OnComplete(() => Object.Active = isVisible);
        if (fadeSeconds <= 0)
            fade.Complete();
    }

    protected override void OnCreated()
    {
        // Colour of the window until the pictures are loaded.
        App.Camera.BackgroundColor = Color.FromHex("#BFE3F0");
        // Fade all layers together as one picture. If each faded by itself, the layers behind it would shine through.
        _fadeMask = Object.Add<Mask>();
        _layerContainer = Rect.AddRect("Ground");
        _layerContainer.AnchorMin = _layerContainer.AnchorMax = _layerContainer.Pivot = new Vector2(0.5f, 0);
        _layerContainer.Size = GardenSize;
        _sky = AddLayer(_layerContainer, Picture.sky, Picture.sky_left, Picture.sky_right);
        _stars = _layerContainer.AddRect("ShootingStars").At(200, 100, GardenSize.X, 500).AddEffect(Emissions.ShootingStars);
        _stars.Play();
        AddCloud(Picture.cloud_1, 1088, 240, 5);
        AddCloud(Picture.cloud_3, -238, 205, 8);
        AddCloud(Picture.cloud_2, 965, 600, 6);
        AddCloud(Picture.cloud_2, 195, 950, 4);
        _sideExtensions.AddRange([AddCloud(Picture.cloud_3, -1010, 640, 5), AddCloud(Picture.cloud_1, -760, 330, 7), AddCloud(Picture.cloud_3, 1890, 470, 6)]);
        _birdArea = _layerContainer.AddRect("Birds").Centred(GardenSize.X / 2, 630, GardenSize.X, 420);
        _birdArea.Add<Birds>();
        var parallax = Object.Add<ParallaxManager>();
        _mountains = AddLayer(AddParallaxGroup(parallax, 4), Picture.mountains, Picture.mountains_left, Picture.mountains_right);
        var wood = AddParallaxGroup(parallax, 7);
        AddLayer(wood, Picture.trees, Picture.trees_left, Picture.trees_right);
        var trees = (Image[])
        [
            wood.AddPicture(Picture.tree).At(-58, 1349, 237, 241), wood.AddPicture(Picture.tree).At(1085, 1346, 246, 250),
            wood.AddPicture(Picture.blossom_tree).At(770, 1235, 384, 365),
        ];
        var meadow = AddParallaxGroup(parallax, 11, reachesLowerEdge: true);
        AddLayer(meadow, Picture.grass_1, Picture.grass_1_left, Picture.grass_1_right);
        _frontGrass = AddLayer(meadow, Picture.grass_4, Picture.grass_4_left, Picture.grass_4_right);
        var plants = AddParallaxGroup(parallax, 16, reachesLowerEdge: true);
        (_leftPlant, _rightPlant) = (plants.AddPicture(Picture.plant_left), plants.AddPicture(Picture.plant_right));
        _petals = Rect.AddPetals();
        // List the plants from left to right, because a gust spreads from each plant to its neighbours in this list.
        _layerContainer.Add(new Wind(_petals, [_leftPlant, trees[0], trees[2], trees[1], _rightPlant]));
    }

    /// <summary>
    /// Adds a group of layers at the same distance from the viewer. The group follows the mouse by up to <paramref name="maxOffset"/> design units. It is
    /// widened by that amount on each side, so that its edges stay out of sight.
    /// </summary>
    /// <param name="reachesLowerEdge">Whether the group ends at the lower edge of the garden. If so, it is moved down to hide that edge.</param>
    private UIRect AddParallaxGroup(ParallaxManager parallax, float maxOffset, bool reachesLowerEdge = false)
    {
        var layerGroup = _layerContainer.AddRect($"Distance{maxOffset}").Fill();
        layerGroup.LocalScale = new Vector2(1 + 2 * maxOffset / GardenSize.X, 1);
        if (reachesLowerEdge)
            layerGroup.AnchoredPosition -= new Vector2(0, maxOffset);
        parallax.AddLayer(layerGroup, maxOffset);
        return layerGroup;
    }

    /// <summary>
    /// Adds a layer at the lower edge of the garden: a picture, and one extension on each side. The extensions are only loaded if the window is wide
    /// enough to show them.
    /// </summary>
    private Image AddLayer(UIRect group, Picture middle, Picture left, Picture right)
    {
        var layer = group.AddPicture(middle).At(0, GardenSize.Y - middle.Height);
        // Let the extensions overlap the middle. Otherwise the background would shine through the seams.
        _sideExtensions.Add(layer.AddPicture(left).At(GardenSize.X / 2 - ExtendedGardenWidth / 2, 0).Rect);
        _sideExtensions.Add(layer.AddPicture(right).At(GardenSize.X / 2 + ExtendedGardenWidth / 2 - right.Width, 0).Rect);
        return layer;
    }

    private UIRect AddCloud(Picture picture, float x, float y, float speed)
    {
        var cloud = _layerContainer.AddPicture(picture).At(x, y).Rect;
        _clouds.Add(cloud.Add(new SummerCloudMovement { speed = speed }));
        return cloud;
    }

    protected override void UpdateLayout()
    {
        var size = Rect.Size;
        var isWide = WideLayout.IsActive(App);
        var scale = MathF.Max(1, size.X / ExtendedGardenWidth);
        _layerContainer.LocalScale = new Vector2(scale * Zoom);
        // If the window is too short for the whole garden, centre the garden vertically. When the zoom enlarges the garden, move it down, so that its upper
        // edge stays in place.
        _layerContainer.AnchoredPosition = new Vector2(0, MathF.Min(0, (size.Y - scale * GardenSize.Y) / 2) - (Zoom - 1) * scale * GardenSize.Y);

        // Visible width of the garden, and height of the part that is hidden below the window. Both are in design units before scaling.
        var (visibleWidth, heightBelowWindow) = (size.X / _layerContainer.LocalScale.X, -_layerContainer.AnchoredPosition.Y / _layerContainer.LocalScale.Y);
        _sideExtensions.ForEach(side => side.Active = visibleWidth > GardenSize.X + 1);
        // The logo is attached to the upper edge of the window. Keep the sun and the mountain peak at their original distance below the logo, except
        // in wide windows, where the logo is higher.
        var heightAboveWindow = isWide ? 0 : MathF.Max(0, GardenSize.Y - heightBelowWindow - size.Y / _layerContainer.LocalScale.Y);
        _sky.At(0, GardenSize.Y - Picture.sky.Height + heightAboveWindow);
        _mountains.At(0, GardenSize.Y - Picture.mountains.Height + heightAboveWindow);

        // Place the plants in the lower corners, larger in wide windows, and the grass at the lower edge.
        var sideWidth = (visibleWidth - GardenSize.X) / 2;
        _leftPlant.Rect.LocalScale = _rightPlant.Rect.LocalScale = new Vector2(isWide ? 1.4f : 1);
        var (inwardOffset, upwardOffset) = isWide ? (90, 0.45f * heightBelowWindow) : (0, 0);
        _leftPlant.At(-40 - sideWidth + inwardOffset, 1948 - upwardOffset);
        _rightPlant.At(862 + sideWidth - inwardOffset, 1948 - upwardOffset);
        _frontGrass.At(0, GardenSize.Y - Picture.grass_4.Height - (isWide ? heightBelowWindow - 200 : 0));

        // Spread birds, clouds and petals over the whole width of the window. Emit more petals in wide windows, so that their density stays the same.
        _birdArea.Sized(visibleWidth);
        foreach (var cloud in _clouds)
        {
            var outsideX = (visibleWidth + cloud.Rect.Width) / 2;
            cloud.minxPos = -outsideX;
            cloud.maxPos = outsideX;
            cloud.Object.LocalPosition = cloud.Object.LocalPosition with { X = Math.Clamp(cloud.Object.LocalPosition.X, 1 - outsideX, outsideX) };
        }
        _petals.Rect.Sized(size.X + 200);
        _petals.Settings = Emissions.Petals with { ParticlesPerSecond = Emissions.Petals.ParticlesPerSecond * size.X / GardenSize.X };
    }
}
