using System.Numerics;

namespace Morvane.Game.DevTools;

/// <summary>Demo board with 150 tiles in five layers, scaled to fit an element of the interface.</summary>
public sealed class DemoBoard(DemoTileSprites tiles, DemoSounds sounds, UIRect area) : Behaviour
{
    /// <summary>Columns and rows of each layer, and size of its cut-off corners, in tiles.</summary>
    private static readonly (int Columns, int Rows, int CornerSize)[] Layers = [(8, 9, 2), (7, 8, 2), (6, 7, 2), (5, 2, 0), (2, 3, 0)];

    private readonly List<DemoTile> _tiles = [];
    private Particles _petals = null!;

    protected override void OnCreated()
    {
        for (var layer = 0; layer < Layers.Length; layer++)
            AddLayer(layer);
        _petals = Object.AddChild("Petals").Add(new Particles
        {
            SortingLayer = "StoneAnimations",
            SortingOrder = 1,
            Settings = new ParticleSettings
            {
                Sprites = [PictureAtlases.GetSprite(Picture.petal_1)!, PictureAtlases.GetSprite(Picture.petal_4)!],
                AreaSize = new Vector2(0.6f),
                HasRoundArea = true,
                UsesRadialDirection = true,
                Speed = (1, 3.5f),
                Drag = 2.5f,
                Gravity = new Vector2(0, -1.5f),
                Lifetime = (0.6f, 1.2f),
                Size = (0.12f, 0.25f),
                Rotation = (0, 360),
                RotationSpeed = (-200, 200),
                AlphaOverLifetime = new Curve((0, 1), (0.6f, 1), (1, 0)),
                UsesWorldSpace = true,
            },
        });
    }

    private void AddLayer(int layer)
    {
        var (columns, rows, cornerSize) = Layers[layer];
        for (var row = 0; row < rows; row++)
            for (var column = 0; column < columns; column++)
            {
                var distanceFromCorner = Math.Min(column, columns - 1 - column) + Math.Min(row, rows - 1 - row);
                if (distanceFromCorner < cornerSize)
                    continue;
                var positionInTiles = new Vector2(column - (columns - 1) / 2f, (rows - 1) / 2f - row);
                AddTile(layer, positionInTiles * DemoTileSprites.TileDistance);
            }
    }

    private void AddTile(int layer, Vector2 position)
    {
        var shadow = Object.AddChild("Shadow");
        shadow.LocalPosition = position;
        shadow.Add(new SpriteView { Sprite = tiles.Shadow, SortingLayer = "Stones", SortingOrder = 2 * layer });
        var face = GetRandomFace();
        var tile = Object.AddChild(face.Name);
        tile.LocalPosition = position;
        _tiles.Add(tile.Add(new DemoTile(this, shadow, layer, face)));
    }

    private Sprite GetRandomFace() => tiles.Faces[App.Random.Range(0, tiles.Faces.Length)];

    /// <summary>Whether no other tile covers the given tile.</summary>
    public bool IsUncovered(DemoTile tile) => !_tiles.Exists(other => other.Layer > tile.Layer && Overlap(other, tile));

    private static bool Overlap(DemoTile tile, DemoTile other)
    {
        var distance = Vector2.Abs(other.RestPosition - tile.RestPosition);
        return Math.Max(distance.X, distance.Y) < DemoTileSprites.TileDistance - 0.01f;
    }

    /// <summary>Emits petals from a position on the board, and plays a sound.</summary>
    public void EmitPetals(Vector2 position, int count = 12)
    {
        sounds.Play(E_AudioClipType.sfx_burst_tile);
        _petals.Object.LocalPosition = position;
        _petals.Emit(count);
    }

    /// <summary>Plays a note. The higher the tile's layer, the higher the note.</summary>
    public void PlayNote(DemoTile tile) => sounds.Play(E_AudioClipType.sfx_selectStone_Alt1, tile.Layer);

    /// <summary>Makes uncovered tiles hop to a short melody. Calling this again restarts the melody.</summary>
    public void PlayTune() => App.Tasks.RunSingle("Tune", C_PlayTune, owner: Object);

    private IEnumerator<Wait> C_PlayTune()
    {
        // Each digit is a note, and also the layer of the tile that plays it. A space is a rest.
        foreach (var note in "0242 4342 1210 0121 2434 2100")
        {
            var uncoveredTiles = _tiles.FindAll(tile => tile.Layer == note - '0' && IsUncovered(tile));
            if (uncoveredTiles.Count > 0)
                uncoveredTiles[App.Random.Range(0, uncoveredTiles.Count)].Hop();
            yield return Wait.Seconds(0.18f);
        }
    }

    /// <summary>Flips all tiles to new icons, in a wave from the upper left.</summary>
    public void Shuffle()
    {
        sounds.Play(E_AudioClipType.sfx_shuffle);
        foreach (var tile in _tiles)
            tile.Flip(GetRandomFace(), 0.05f * (tile.RestPosition.X - tile.RestPosition.Y + 10));
    }

    protected override void OnEnabled()
    {
        App.Camera.Changed += FitToArea;
        FitToArea();
    }

    protected override void OnDisabled() => App.Camera.Changed -= FitToArea;

    private void FitToArea()
    {
        var bounds = area.WorldBounds;
        var boardSize = new Vector2(8, 9.15f) * DemoTileSprites.TileDistance;
        var scale = Math.Min(bounds.Size.X / boardSize.X, bounds.Size.Y / boardSize.Y);
        Object.LocalScale = new Vector2(scale);
        Object.Position = bounds.Centre;
    }
}
