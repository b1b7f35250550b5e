using System.Numerics;

namespace Morvane.Rules;

/// <summary>The positions of a level's tiles, and which tiles cover which. Immutable, so that all boards of the level can share it.</summary>
/// <remarks>
/// Tiles lie on a grid of cells that are half a tile wide and high, so each tile covers four cells. Each quarter of a tile can be covered by a
/// different tile. Therefore each quarter has its own index: index of the tile × 4 + <see cref="Corner"/>.
/// </remarks>
public sealed class BoardLayout
{
    private readonly TilePosition[] _positions;

    /// <summary>For each tile quarter, index of the quarter directly above or below it; -1 if there is none.</summary>
    private readonly short[] _tileQuartersAbove, _tileQuartersBelow;

    /// <summary>For each cell of the grid, index of the lowest tile quarter that lies on it; -1 if the cell is empty.</summary>
    private readonly short[] _lowestTileQuartersByCell;
    private readonly int _left, _top, _width, _height;

    public BoardLayout(LevelStructure level) : this(level.layers.SelectMany(layer => layer.stones.Select(stone => TilePosition.Create(layer.index, stone))))
    {
    }

    public BoardLayout(IEnumerable<TilePosition> positions)
    {
        _positions = [.. positions];
        _tileQuartersAbove = new short[_positions.Length * 4];
        _tileQuartersBelow = new short[_positions.Length * 4];
        var (left, top, right, bottom) = (0, 0, 0, 0);
        foreach (var (_, x, y) in _positions)
            (left, top, right, bottom) = (Math.Min(left, x - 1), Math.Min(top, y - 1), Math.Max(right, x + 1), Math.Max(bottom, y + 1));
        (_left, _top, _width, _height) = (left, top, right - left, bottom - top);
        _lowestTileQuartersByCell = new short[_width * _height];
        Array.Fill(_lowestTileQuartersByCell, (short)-1);
        LinkTileQuarters();
    }

    public int TileCount => _positions.Length;

    /// <summary>Width and height in tiles.</summary>
    public Vector2 Size => new Vector2(_width, _height) / 2;

    public TilePosition this[int tileIndex] => _positions[tileIndex];

    private void LinkTileQuarters()
    {
        var highest = _lowestTileQuartersByCell.ToArray();
        foreach (var tileIndex in GetTilesSortedByLayer())
            for (var corner = 0; corner < 4; corner++)
            {
                var quarterIndex = (short)(tileIndex * 4 + corner);
                var cellIndex = GetCellIndex(_positions[tileIndex].X - 1 + corner % 2, _positions[tileIndex].Y - 1 + corner / 2);
                var under = highest[cellIndex];
                _tileQuartersAbove[quarterIndex] = -1;
                _tileQuartersBelow[quarterIndex] = under;
                if (under < 0)
                    _lowestTileQuartersByCell[cellIndex] = quarterIndex;
                else
                    _tileQuartersAbove[under] = quarterIndex;
                highest[cellIndex] = quarterIndex;
            }
    }

    private int[] GetTilesSortedByLayer()
    {
        int[] tiles = [.. Enumerable.Range(0, TileCount)];
        Array.Sort(Array.ConvertAll(_positions, position => position.Layer), tiles);
        return tiles;
    }

    private int GetCellIndex(int x, int y) => (y - _top) * _width + x - _left;

    /// <summary>Returns the index of the tile quarter directly above another one; -1 if there is none.</summary>
    internal int GetTileQuarterAbove(int quarterIndex) => _tileQuartersAbove[quarterIndex];

    /// <summary>Returns the index of the tile quarter directly below another one; -1 if there is none.</summary>
    internal int GetTileQuarterBelow(int quarterIndex) => _tileQuartersBelow[quarterIndex];

    /// <summary>Returns the tile on the same layer that touches a tile at the given half of an edge; -1 if there is none.</summary>
    public int GetTileBeside(int tileIndex, HalfEdge edge)
    {
        var position = _positions[tileIndex];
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
        (x, y) = (position.X + x, position.Y + y);
        if (x < _left || x >= _left + _width || y < _top || y >= _top + _height)
            return -1;
        var quarterIndex = (int)_lowestTileQuartersByCell[GetCellIndex(x, y)];
        while (quarterIndex >= 0 && _positions[quarterIndex >> 2].Layer < position.Layer)
            quarterIndex = _tileQuartersAbove[quarterIndex];
        return quarterIndex >= 0 && _positions[quarterIndex >> 2].Layer == position.Layer ? quarterIndex >> 2 : -1;
    }
}
