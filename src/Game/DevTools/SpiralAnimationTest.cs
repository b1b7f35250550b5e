using System.Numerics;

namespace Morvane.Game.DevTools;

/// <summary>Test scene for tiles that fly to one point in arcs. The button "ANIMATE" restarts the animation.</summary>
public sealed class SpiralAnimationTest : Behaviour
{
    private const int MinTiles = 12, MaxTiles = 25, GridSize = 8;
    private const float GridStep = 0.39f, FlightSeconds = 1, SwingOutFraction = 0.5f, SwingDistance = 1, MaxScale = 1.3f, TileIntervalSeconds = 0.1f;

    private static readonly Vector2 _centre = new(0, -1), _destination = new(0, 3.6f);

    private readonly List<SceneObject> _tiles = [];
    private AssetHandle<Atlas> _tileset = null!;
    private SceneObject _tileContainer = null!;
    private TaskSlot _animationTask = null!;

    public static void Build(Scene scene)
    {
        Garden.GetOrCreate(scene.App);
        scene.AddCanvas("Interface", "UI").AddPage().Add<SpiralAnimationTest>();
    }

    protected override void OnCreated()
    {
        _animationTask = new TaskSlot(App);
        _tileset = App.Content.Load<Atlas>(DemoTileSprites.AtlasAddress);
        _tileContainer = App.Scenes.Active!.AddObject("Tiles");
        Rect.AddButton(Theme.Blue, "ANIMATE", () => _animationTask.Run(C_Animate, owner: Object)).At(371, 2400, 500, 180).Pin(Side.Bottom);
        Run(SpawnWhenLoaded());
    }

    protected override void OnDestroyed() => _tileset.Release();

    private IEnumerator<Wait> SpawnWhenLoaded()
    {
        yield return Wait.Until(() => _tileset.IsDone);
        Respawn();
    }

    private void Respawn()
    {
        _tiles.ForEach(static tile => tile.Destroy());
        _tiles.Clear();
        var faces = new DemoTileSprites(_tileset).Faces;
        // The limit is a new random number in each round, so the loop usually ends soon after the minimum is reached.
        while (_tiles.Count < App.Random.Range(MinTiles, MaxTiles))
        {
            var tile = _tileContainer.AddChild("Tile");
            tile.LocalPosition = _centre + new Vector2(GetRandomOffset(), GetRandomOffset());
            tile.AddChild("Look")
                .Add(new SpriteView { Sprite = faces[App.Random.Range(0, faces.Length)], SortingLayer = "Stones", SortingOrder = _tiles.Count });
            _tiles.Add(tile);
        }
    }

    private float GetRandomOffset() => (App.Random.Range(1, GridSize + 1) - 4.5f) * GridStep;

    private IEnumerator<Wait> C_Animate()
    {
        Respawn();
        foreach (var tile in _tiles)
        {
            Fly(tile);
            yield return Wait.Seconds(TileIntervalSeconds);
        }
    }

    private void Fly(SceneObject tile)
    {
        var spriteObject = tile.Children[0];
        tile.MoveTo(_destination, FlightSeconds).SetEase(Ease.InQuad);
        App.Tweens.CreateSequence()
            .Append(spriteObject.MoveXTo(SwingDistance, FlightSeconds * SwingOutFraction).SetEase(Ease.OutSine))
            .Join(spriteObject.ScaleTo(MaxScale, FlightSeconds * SwingOutFraction).SetEase(Ease.OutSine))
            .Append(spriteObject.MoveXTo(0, FlightSeconds * (1 - SwingOutFraction)).SetEase(Ease.InSine))
            .Join(spriteObject.ScaleTo(1, FlightSeconds * (1 - SwingOutFraction)).SetEase(Ease.InSine));
    }
}
