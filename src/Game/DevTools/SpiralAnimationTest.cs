using System.Numerics;

namespace Morvane.Game.DevTools;

/// <summary>Test scene for tiles that fly to one point in arcs. The button "ANIMATE" restarts the animation.</summary>
public sealed class SpiralAnimationTest : Behaviour
{
    private const int MinTiles = 12, MaxTiles = 25, Rows = 8;
    private const float Step = 0.39f, Duration = 1, SwingOut = 0.5f, Swing = 1, Largest = 1.3f, BetweenTiles = 0.1f;

    private static readonly Vector2 _centre = new(0, -1), _end = new(0, 3.6f);

    private readonly List<SceneObject> _tiles = [];
    private AssetHandle<Atlas> _tileset = null!;
    private SceneObject _ground = null!;
    private TaskSlot _animation = null!;

    public static void Build(Scene scene)
    {
        Garden.Behind(scene.App);
        scene.AddCanvas("Interface", "UI").AddPage().Add<SpiralAnimationTest>();
    }

    protected override void OnCreated()
    {
        _animation = new TaskSlot(App);
        _tileset = App.Content.Load<Atlas>(StageTiles.Address);
        _ground = App.Scenes.Active!.Add("Tiles");
        Rect.AddPebble(Look.Blue, "ANIMATE", () => _animation.Run(C_Animate, bound: Object)).At(371, 2400, 500, 180).Pin(Side.Bottom);
        Run(SpawnFirst());
    }

    protected override void OnDestroyed() => _tileset.Release();

    private IEnumerator<Wait> SpawnFirst()
    {
        yield return Wait.Until(() => _tileset.Done);
        Respawn();
    }

    private void Respawn()
    {
        _tiles.ForEach(static tile => tile.Destroy());
        _tiles.Clear();
        var faces = new StageTiles(_tileset).Faces;
        // The limit is drawn again for each tile, which makes numbers far above the minimum unlikely.
        while (_tiles.Count < App.Random.Range(MinTiles, MaxTiles))
        {
            var tile = _ground.AddChild("Tile");
            tile.LocalPosition = _centre + new Vector2(Somewhere(), Somewhere());
            tile.AddChild("Look").Add(new SpriteView { Sprite = faces[App.Random.Range(0, faces.Length)], Layer = "Stones", Order = _tiles.Count });
            _tiles.Add(tile);
        }
    }

    private float Somewhere() => (App.Random.Range(1, Rows + 1) - 4.5f) * Step;

    private IEnumerator<Wait> C_Animate()
    {
        Respawn();
        foreach (var tile in _tiles)
        {
            Fly(tile);
            yield return Wait.Seconds(BetweenTiles);
        }
    }

    private void Fly(SceneObject tile)
    {
        var look = tile.Children[0];
        tile.MoveTo(_end, Duration).Ease(Ease.InQuad);
        App.Tweens.Sequence()
            .Append(look.MoveXTo(Swing, Duration * SwingOut).Ease(Ease.OutSine)).Join(look.ScaleTo(Largest, Duration * SwingOut).Ease(Ease.OutSine))
            .Append(look.MoveXTo(0, Duration * (1 - SwingOut)).Ease(Ease.InSine)).Join(look.ScaleTo(1, Duration * (1 - SwingOut)).Ease(Ease.InSine));
    }
}
