using System.Numerics;

namespace Morvane.Rules;

/// <summary>The positions of a level's tiles, and which tiles cover which. Immutable, so that all boards of the level can share it.</summary>
/// <remarks>
/// Tiles lie on a grid of cells that are half a tile wide and high, so each tile covers four cells. Each quarter of a tile can be covered by a
/// different tile. Therefore each quarter has its own index: index of the tile × 4 + <see cref="Corner"/>.
/// </remarks>
public sealed class BoardLayout
{
    private readonly TilePosition[] _places;

    /// <summary>For each tile quarter, index of the quarter directly above or below it; -1 if there is none.</summary>
    private readonly short[] _quarterAbove, _quarterBelow;

    /// <summary>For each cell of the grid, index of the lowest tile quarter that lies on it; -1 if the cell is empty.</summary>
    private readonly short[] _lowestQuarter;
    private readonly int _left, _top, _width, _height;

    public BoardLayout(LevelStructure level) : this(level.layers.SelectMany(layer => layer.stones.Select(stone => TilePosition.Create(layer.index, stone))))
    {
    }

    public BoardLayout(IEnumerable<TilePosition> places)
    {
        _places = [.. places];
        _quarterAbove = new short[_places.Length * 4];
        _quarterBelow = new short[_places.Length * 4];
        var (left, top, right, bottom) = (0, 0, 0, 0);
        foreach (var (_, x, y) in _places)
            (left, top, right, bottom) = (Math.Min(left, x - 1), Math.Min(top, y - 1), Math.Max(right, x + 1), Math.Max(bottom, y + 1));
        (_left, _top, _width, _height) = (left, top, right - left, bottom - top);
        _lowestQuarter = new short[_width * _height];
        Array.Fill(_lowestQuarter, (short)-1);
        LinkQuarters();
    }

    public int Count => _places.Length;

    /// <summary>Width and height in tiles.</summary>
    public Vector2 Size => new Vector2(_width, _height) / 2;

    public TilePosition this[int tile] => _places[tile];

    private void LinkQuarters()
    {
        var highest = _lowestQuarter.ToArray();
        foreach (var tile in GetTilesFromBottom())
            for (var corner = 0; corner < 4; corner++)
            {
                var quarter = (short)(tile * 4 + corner);
                var cell = GetCell(_places[tile].X - 1 + corner % 2, _places[tile].Y - 1 + corner / 2);
                var under = highest[cell];
                _quarterAbove[quarter] = -1;
                _quarterBelow[quarter] = under;
                if (under < 0)
                    _lowestQuarter[cell] = quarter;
                else
                    _quarterAbove[under] = quarter;
                highest[cell] = quarter;
            }
    }

    private int[] GetTilesFromBottom()
    {
        int[] tiles = [.. Enumerable.Range(0, Count)];
        Array.Sort(Array.ConvertAll(_places, place => place.Layer), tiles);
        return tiles;
    }

    private int GetCell(int x, int y) => (y - _top) * _width + x - _left;

    /// <summary>Returns the index of the tile quarter directly above another one; -1 if there is none.</summary>
    internal int GetQuarterAbove(int quarter) => _quarterAbove[quarter];

    /// <summary>Returns the index of the tile quarter directly below another one; -1 if there is none.</summary>
    internal int GetQuarterBelow(int quarter) => _quarterBelow[quarter];

    /// <summary>Returns the tile on the same layer that touches a tile at the given half of an edge; -1 if there is none.</summary>
    public int GetTileBeside(int tile, HalfEdge edge)
    {
        var place = _places[tile];
        var (x, y) = edge switch
        {
            HalfEdge.NorthLeft => (-1, -2),
            HalfEdge.NorthRight => (0, -2),
            HalfEdge.EastUpper => (1, -1),
            HalfEdge.EastLower => (1, 0),
            HalfEdge.SouthRight => (0, 1),
            HalfEdge.SouthLeft => (-1, 1),
            HalfEdge.WestLower => (-2, 0),
            _ => (-2, -1),
        };
        (x, y) = (place.X + x, place.Y + y);
        if (x < _left || x >= _left + _width || y < _top || y >= _top + _height)
            return -1;
        var quarter = (int)_lowestQuarter[GetCell(x, y)];
        while (quarter >= 0 && _places[quarter >> 2].Layer < place.Layer)
            quarter = _quarterAbove[quarter];
        return quarter >= 0 && _places[quarter >> 2].Layer == place.Layer ? quarter >> 2 : -1;
    }
}
