using System.Numerics;

namespace Morvane.Game.DevTools;

/// <summary>150 tiles in five layers, scaled to fit a rectangle of the interface.</summary>
public sealed class StageBoard(StageTiles tiles, StageSounds sounds, UIRect room) : Behaviour
{
    /// <summary>Columns, rows and size of the cut-off corners of each layer, in tiles.</summary>
    private static readonly (int Columns, int Rows, int Cut)[] Layers = [(8, 9, 2), (7, 8, 2), (6, 7, 2), (5, 2, 0), (2, 3, 0)];

    private readonly List<StageTile> _tiles = [];
    private Particles _petals = null!;

    protected override void OnCreated()
    {
        for (var layer = 0; layer < Layers.Length; layer++)
        {
            var (columns, rows, cut) = Layers[layer];
            for (var row = 0; row < rows; row++)
                for (var column = 0; column < columns; column++)
                    if (Math.Min(column, columns - 1 - column) + Math.Min(row, rows - 1 - row) >= cut)
                        AddTile(layer, new Vector2(column - (columns - 1) / 2f, (rows - 1) / 2f - row) * StageTiles.Step);
        }
        _petals = Object.AddChild("Petals").Add(new Particles
        {
            Layer = "StoneAnimations",
            Order = 1,
            Emission = new Emission
            {
                Sprites = [Art.Sprite(Picture.petal_1)!, Art.Sprite(Picture.petal_4)!],
                Area = new Vector2(0.6f),
                Round = true,
                Outwards = true,
                Speed = (1, 3.5f),
                Drag = 2.5f,
                Gravity = new Vector2(0, -1.5f),
                Life = (0.6f, 1.2f),
                Size = (0.12f, 0.25f),
                Rotation = (0, 360),
                Spin = (-200, 200),
                Fade = new Curve((0, 1), (0.6f, 1), (1, 0)),
                StaysBehind = true,
            },
        });
    }

    private void AddTile(int layer, Vector2 place)
    {
        var shadow = Object.AddChild("Shadow");
        shadow.LocalPosition = place;
        shadow.Add(new SpriteView { Sprite = tiles.Shadow, Layer = "Stones", Order = 2 * layer });
        var face = AnyFace();
        var tile = Object.AddChild(face.Name);
        tile.LocalPosition = place;
        _tiles.Add(tile.Add(new StageTile(this, shadow, layer, face)));
    }

    private Sprite AnyFace() => tiles.Faces[App.Random.Range(0, tiles.Faces.Length)];

    /// <summary>True if nothing covers the tile.</summary>
    public bool IsFree(StageTile tile)
    {
        foreach (var other in _tiles)
            if (other.Layer > tile.Layer && Vector2.Abs(other.Home - tile.Home) is var far && Math.Max(far.X, far.Y) < StageTiles.Step - 0.01f)
                return false;
        return true;
    }

    /// <summary>Emits petals from a position on the board.</summary>
    public void Burst(Vector2 place, int count = 12)
    {
        sounds.Play(E_AudioClipType.sfx_burst_tile);
        _petals.Object.LocalPosition = place;
        _petals.Emit(count);
    }

    /// <summary>Plays a note, which is higher on higher layers.</summary>
    public void Ring(StageTile tile) => sounds.Play(E_AudioClipType.sfx_selectStone_Alt1, tile.Layer);

    /// <summary>Lets uncovered tiles hop to a short melody. A second call restarts it.</summary>
    public void PlayTune() => App.Tasks.RunSingle("Tune", Tune, bound: Object);

    private IEnumerator<Wait> Tune()
    {
        foreach (var note in "0242 4342 1210 0121 2434 2100")
        {
            if (note != ' ' && _tiles.FindAll(tile => tile.Layer == note - '0' && IsFree(tile)) is { Count: > 0 } free)
                free[App.Random.Range(0, free.Count)].Hop();
            yield return Wait.Seconds(0.18f);
        }
    }

    /// <summary>Turns all tiles to show new icons, in a wave from the upper left.</summary>
    public void Shuffle()
    {
        sounds.Play(E_AudioClipType.sfx_shuffle);
        foreach (var tile in _tiles)
            tile.Flip(AnyFace(), 0.05f * (tile.Home.X - tile.Home.Y + 10));
    }

    protected override void OnEnabled()
    {
        App.Camera.Changed += Fit;
        Fit();
    }

    protected override void OnDisabled() => App.Camera.Changed -= Fit;

    private void Fit()
    {
        var box = room.WorldBounds;
        var full = new Vector2(8, 9.15f) * StageTiles.Step;
        var scale = Math.Min(box.Size.X / full.X, box.Size.Y / full.Y);
        Object.LocalScale = new Vector2(scale);
        Object.Position = box.Centre;
    }
}
