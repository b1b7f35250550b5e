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
    public const float LoadingZoom = 2688 / (2688 - LowestStripHeight);

    /// <summary>Height of the garden's lowest strip, which the bottom bar usually covers, in design units.</summary>
    private const float LowestStripHeight = 200;

    /// <summary>Width of the garden including the extensions on both sides, in design units.</summary>
    private const float ExtendedGardenWidth = 3926;

    /// <summary>Size of the garden without its extensions, in design units.</summary>
    private static readonly Vector2 GardenSize = new(1242, 2688);

    private static Garden? _instance;

    private Mask _fadeMask = null!;

    /// <summary>Parent of all layers. Its lower edge is at the lower edge of the window, or below it.</summary>
    private UIRect _layerContainer = null!;
    private Image _sky = null!, _mountains = null!, _frontGrass = null!, _leftPlant = null!, _rightPlant = null!;
    private readonly List<Cloud> _clouds = [];

    /// <summary>Width of the window for which the clouds were last placed, in design units.</summary>
    private float _windowWidthOfClouds;
    private UIRect _birdArea = null!, _shootingStarArea = null!;
    private Particles _petals = null!;

    /// <summary>Elements that are only visible in windows wider than <see cref="GardenSize"/>.</summary>
    private readonly List<UIRect> _sideExtensions = [];

    /// <param name="InitialX">Horizontal distance from the centre of the garden, if the whole garden is visible.</param>
    /// <param name="IsAtSide">Whether the cloud belongs to the <see cref="_sideExtensions"/>.</param>
    private sealed record Cloud(SummerCloudMovement Movement, float InitialX, bool IsAtSide);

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

    /// <summary>Visible width of the garden, in design units before scaling.</summary>
    private float VisibleWidth => Rect.Size.X / _layerContainer.LocalScale.X;

    /// <summary>Height of the part of the garden that is hidden below the window, in design units before scaling.</summary>
    private float HeightBelowWindow => -_layerContainer.AnchoredPosition.Y / _layerContainer.LocalScale.Y;

    /// <summary>Height of the part of the garden that is hidden above the window, in design units before scaling.</summary>
    private float HeightAboveWindow => MathF.Max(0, GardenSize.Y - HeightBelowWindow - Rect.Size.Y / _layerContainer.LocalScale.Y);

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

    /// <summary>Zooms in or out. Replaces an earlier zoom that is still running.</summary>
    public void ZoomTo(float zoom, float seconds)
    {
        App.Tweens.Kill(this);
        if (zoom != Zoom)
            App.Tweens.To(this, static garden => garden.Zoom, static (garden, value) => garden.Zoom = value, zoom, seconds).SetEase(Ease.InOutQuad);
    }

    /// <summary>Fades the garden in or out. While hidden, the garden is inactive and uses no processing time.</summary>
    public void Show(bool isVisible, float fadeSeconds)
    {
        App.Tweens.Kill(_fadeMask);
        if (isVisible)
            Object.Active = true;
        var finalAlpha = isVisible ? 1 : 0;
        var fade = App.Tweens.To(_fadeMask, static mask => mask.Alpha, static (mask, alpha) => mask.Alpha = alpha, finalAlpha, fadeSeconds)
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
        AddSky();
        AddLandscape();
    }

    private void AddSky()
    {
        _sky = AddLayer(_layerContainer, Picture.sky, Picture.sky_left, Picture.sky_right);
        _shootingStarArea = _layerContainer.AddRect("ShootingStars");
        _shootingStarArea.AddEffect(Emissions.ShootingStars).Play();
        AddCloud(Picture.cloud_1, 1088, 240, speed: 5);
        AddCloud(Picture.cloud_3, -238, 205, speed: 8);
        AddCloud(Picture.cloud_2, 965, 600, speed: 6);
        AddCloud(Picture.cloud_2, 195, 950, speed: 4);
        AddCloud(Picture.cloud_3, -1010, 640, speed: 5, isAtSide: true);
        AddCloud(Picture.cloud_1, -760, 330, speed: 7, isAtSide: true);
        AddCloud(Picture.cloud_3, 1890, 470, speed: 6, isAtSide: true);
        _birdArea = _layerContainer.AddRect("Birds").Centred(GardenSize.X / 2, 630, GardenSize.X, 420);
        _birdArea.Add<Birds>();
    }

    /// <summary>Adds the layers below the sky, from back to front.</summary>
    private void AddLandscape()
    {
        var parallax = Object.Add<ParallaxManager>();
        _mountains = AddLayer(AddParallaxGroup(parallax, 4), Picture.mountains, Picture.mountains_left, Picture.mountains_right);

        var wood = AddParallaxGroup(parallax, 7);
        AddLayer(wood, Picture.trees, Picture.trees_left, Picture.trees_right);
        var leftTree = wood.AddPicture(Picture.tree).At(-58, 1349, 237, 241);
        var rightTree = wood.AddPicture(Picture.tree).At(1085, 1346, 246, 250);
        var blossomTree = wood.AddPicture(Picture.blossom_tree).At(770, 1235, 384, 365);

        var meadow = AddParallaxGroup(parallax, 11, reachesLowerEdge: true);
        AddLayer(meadow, Picture.grass_1, Picture.grass_1_left, Picture.grass_1_right);
        _frontGrass = AddLayer(meadow, Picture.grass_4, Picture.grass_4_left, Picture.grass_4_right);

        var plants = AddParallaxGroup(parallax, 16, reachesLowerEdge: true);
        _leftPlant = plants.AddPicture(Picture.plant_left);
        _rightPlant = plants.AddPicture(Picture.plant_right);

        _petals = Rect.AddRect("Petals").At(0, -80, GardenSize.X, 40).Pin(Side.Top).AddEffect(Emissions.Petals);
        // List the plants from left to right, because a gust spreads from each plant to its neighbours in this list.
        _layerContainer.Add(new Wind(_petals, [_leftPlant, leftTree, blossomTree, rightTree, _rightPlant]));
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

    private void AddCloud(Picture picture, float x, float y, float speed, bool isAtSide = false)
    {
        var cloud = _layerContainer.AddPicture(picture).At(x, y).Rect;
        _clouds.Add(new Cloud(cloud.Add(new SummerCloudMovement { speed = speed }), cloud.LocalPosition.X, isAtSide));
        if (isAtSide)
            _sideExtensions.Add(cloud);
    }

    protected override void UpdateLayout()
    {
        FitToWindow();
        PlaceSkyAndMountains();
        PlacePlants();
        PlaceClouds();
        PlaceShootingStars();
        _birdArea.Sized(VisibleWidth);
        SpreadPetals();
    }

    private void FitToWindow()
    {
        var windowSize = Rect.Size;
        // The sky is taller than the rest of the garden. If a narrow window is even taller, enlarge the garden, otherwise a level's background would show
        // above the sky. The bottom bar doesn't grow, so move the garden down until the bar covers the lowest strip again.
        var scaleForHeight = (windowSize.Y - LowestStripHeight) / (Picture.sky.Height - LowestStripHeight);
        var scale = MathF.Max(1, MathF.Max(windowSize.X / ExtendedGardenWidth, scaleForHeight));
        var stripOffset = (1 - scale) * LowestStripHeight;
        _layerContainer.LocalScale = new Vector2(scale * Zoom);
        // If the window is too short for the whole garden, centre the garden vertically. When the zoom enlarges the garden, move it down, so that its upper
        // edge stays in place.
        var centringOffset = (windowSize.Y - scale * GardenSize.Y) / 2;
        var zoomOffset = (Zoom - 1) * scale * GardenSize.Y;
        _layerContainer.AnchoredPosition = new Vector2(0, MathF.Min(stripOffset, centringOffset) - zoomOffset);

        var isWiderThanGarden = VisibleWidth > GardenSize.X + 1;
        foreach (var extension in _sideExtensions)
            extension.Active = isWiderThanGarden;
    }

    /// <summary>
    /// Keeps the sun and the mountain peak at their original distance below the logo, which is attached to the upper edge of the window. In wide windows,
    /// the logo is higher, and they stay in their place.
    /// </summary>
    private void PlaceSkyAndMountains()
    {
        var offset = WideLayout.IsActive(App) ? 0 : HeightAboveWindow;
        _sky.At(0, GardenSize.Y - Picture.sky.Height + offset);
        _mountains.At(0, GardenSize.Y - Picture.mountains.Height + offset);
    }

    /// <summary>Places the plants in the lower corners, larger in wide windows, and the grass at the lower edge.</summary>
    private void PlacePlants()
    {
        var isWide = WideLayout.IsActive(App);
        var plantScale = new Vector2(isWide ? 1.4f : 1);
        _leftPlant.Rect.LocalScale = plantScale;
        _rightPlant.Rect.LocalScale = plantScale;
        var sideWidth = (VisibleWidth - GardenSize.X) / 2;
        var inwardOffset = isWide ? 90 : 0;
        var upwardOffset = isWide ? 0.45f * HeightBelowWindow : 0;
        _leftPlant.At(-40 - sideWidth + inwardOffset, 1948 - upwardOffset);
        _rightPlant.At(862 + sideWidth - inwardOffset, 1948 - upwardOffset);
        var grassOffset = isWide ? HeightBelowWindow - 200 : 0;
        _frontGrass.At(0, GardenSize.Y - Picture.grass_4.Height - grassOffset);
    }

    /// <summary>
    /// Lets the clouds drift over the whole width of the window. If the width has changed, they start again from their initial positions. Otherwise, the
    /// clouds outside a narrower window would all gather at its edge.
    /// </summary>
    private void PlaceClouds()
    {
        var windowWidth = Rect.Size.X;
        var hasNewWidth = windowWidth != _windowWidthOfClouds;
        _windowWidthOfClouds = windowWidth;
        var visiblePart = MathF.Min(1, windowWidth / ExtendedGardenWidth);
        foreach (var (movement, initialX, isAtSide) in _clouds)
        {
            var outsideX = (VisibleWidth + movement.Rect.Width) / 2;
            movement.minxPos = -outsideX;
            movement.maxPos = outsideX;
            var position = movement.Object.LocalPosition;
            if (hasNewWidth)
                position.X = isAtSide ? initialX * visiblePart : initialX;
            movement.Object.LocalPosition = position with { X = Math.Clamp(position.X, 1 - outsideX, outsideX) };
        }
    }

    /// <summary>
    /// Lets shooting stars appear along the whole upper edge of the window. Further down, the logo would cover most of them, and the sky is too bright.
    /// </summary>
    private void PlaceShootingStars()
    {
        // The stars fly to the left, so let them appear a little further right.
        var x = (GardenSize.X - VisibleWidth) / 2 + 200;
        _shootingStarArea.At(x, HeightAboveWindow, VisibleWidth, 300);
    }

    /// <summary>
    /// Lets petals fall over the whole width of the window, and at least over that of the extended garden. Otherwise, the sides would have no petals at
    /// first when the player enlarges the window.
    /// </summary>
    private void SpreadPetals()
    {
        const float margin = 100;
        var windowWidth = Rect.Size.X;
        var areaWidth = MathF.Max(windowWidth, ExtendedGardenWidth) + 2 * margin;
        _petals.Rect.Sized(areaWidth);
        // Emit more petals in wide windows. Count the hidden parts of the area only by a quarter: the wind carries petals from there into the window, so a
        // narrow window would otherwise show too many.
        var effectiveWidth = float.Lerp(windowWidth, areaWidth, 0.25f);
        _petals.Settings = Emissions.Petals with { ParticlesPerSecond = Emissions.Petals.ParticlesPerSecond * effectiveWidth / GardenSize.X };
        if (!_petals.IsPlaying)
            StartPetals();
    }

    /// <summary>Starts the petals, and simulates their first 15 seconds in advance, so that there are petals all over the garden from the start.</summary>
    private void StartPetals()
    {
        _petals.Play();
        for (var second = 0; second < 15; second++)
            _petals.Update(1);
    }
}
