using System.Numerics;

namespace Morvane.Rules;

/// <summary>The positions of a level's tiles, and which tiles cover which. Immutable, so that all boards of the level can share it.</summary>
/// <remarks>
/// Tiles lie on a grid of cells that are half a tile wide and high, so each tile covers four cells. Each quarter of a tile can be covered by a
/// different tile. Therefore each quarter has its own index: index of the tile × 4 + <see cref="Corner"/>.
/// </remarks>
public sealed class BoardLayout
{
    internal static readonly Corner[] Corners = Enum.GetValues<Corner>();

    private readonly TilePosition[] _positions;

    /// <summary>For each quarter of a tile, index of the nearest tile quarter above it; -1 if there is none.</summary>
    private readonly short[] _quarterAboveEachQuarter;

    /// <summary>For each quarter of a tile, index of the nearest tile quarter below it; -1 if there is none.</summary>
    private readonly short[] _quarterBelowEachQuarter;

    /// <summary>For each cell of the grid, index of the lowest tile quarter in the cell; -1 if the cell is empty.</summary>
    private readonly short[] _lowestQuarterInEachCell;
    private readonly int _left, _top, _width, _height;

    public BoardLayout(LevelStructure level) : this(level.layers.SelectMany(layer => layer.stones.Select(centre => TilePosition.Create(layer.index, centre))))
    {
    }

    public BoardLayout(IEnumerable<TilePosition> positions)
    {
        _positions = [.. positions];
        _quarterAboveEachQuarter = new short[_positions.Length * 4];
        _quarterBelowEachQuarter = new short[_positions.Length * 4];
        var left = 0;
        var top = 0;
        var right = 0;
        var bottom = 0;
        foreach (var (_, x, y) in _positions)
        {
            left = Math.Min(left, x - 1);
            top = Math.Min(top, y - 1);
            right = Math.Max(right, x + 1);
            bottom = Math.Max(bottom, y + 1);
        }
        _left = left;
        _top = top;
        _width = right - left;
        _height = bottom - top;
        _lowestQuarterInEachCell = new short[_width * _height];
        Array.Fill(_lowestQuarterInEachCell, (short)-1);
        FindTileQuartersAboveAndBelow();
    }

    public int TileCount => _positions.Length;

    /// <summary>Width and height in tiles.</summary>
    public Vector2 Size => new Vector2(_width, _height) / 2;

    public TilePosition this[int tileIndex] => _positions[tileIndex];

    private void FindTileQuartersAboveAndBelow()
    {
        var highestQuarterInEachCell = _lowestQuarterInEachCell.ToArray();
        foreach (var tileIndex in GetTileIndexesSortedByLayer())
            foreach (var corner in Corners)
            {
                var quarter = (short)GetTileQuarterIndex(tileIndex, corner);
                var cellX = _positions[tileIndex].X - 1 + (int)corner % 2;
                var cellY = _positions[tileIndex].Y - 1 + (int)corner / 2;
                var cell = GetCellIndex(cellX, cellY);
                var quarterBelow = highestQuarterInEachCell[cell];
                _quarterAboveEachQuarter[quarter] = -1;
                _quarterBelowEachQuarter[quarter] = quarterBelow;
                if (quarterBelow < 0)
                    _lowestQuarterInEachCell[cell] = quarter;
                else
                    _quarterAboveEachQuarter[quarterBelow] = quarter;
                highestQuarterInEachCell[cell] = quarter;
            }
    }

    private int[] GetTileIndexesSortedByLayer()
    {
        int[] tiles = [.. Enumerable.Range(0, TileCount)];
        Array.Sort(Array.ConvertAll(_positions, position => position.Layer), tiles);
        return tiles;
    }

    /// <param name="x">Horizontal position of the cell's left edge.</param>
    /// <param name="y">Vertical position of the cell's upper edge.</param>
    private int GetCellIndex(int x, int y) => (y - _top) * _width + x - _left;

    internal static int GetTileQuarterIndex(int tileIndex, Corner corner) => tileIndex * 4 + (int)corner;

    /// <summary>Returns the index of the tile that a quarter belongs to. Returns -1 for -1.</summary>
    internal static int GetTileIndex(int tileQuarterIndex) => tileQuarterIndex >> 2;

    /// <summary>Returns the index of the nearest tile quarter above the given one; -1 if there is none.</summary>
    internal int GetIndexOfTileQuarterAbove(int tileQuarterIndex) => _quarterAboveEachQuarter[tileQuarterIndex];

    /// <summary>Returns the index of the nearest tile quarter below the given one; -1 if there is none.</summary>
    internal int GetIndexOfTileQuarterBelow(int tileQuarterIndex) => _quarterBelowEachQuarter[tileQuarterIndex];

    /// <summary>Returns the index of the tile that touches the given half of a tile's edge on the same layer; -1 if there is none.</summary>
    public int GetTileBeside(int tileIndex, HalfEdge edge)
    {
        // Find the cell beyond the edge.
        var (cellOffsetX, cellOffsetY) = edge switch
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
        var position = _positions[tileIndex];
        var x = position.X + cellOffsetX;
        var y = position.Y + cellOffsetY;
        var isInGrid = x >= _left && x < _left + _width && y >= _top && y < _top + _height;
        if (!isInGrid)
            return -1;

        // Climb to the layer of the tile.
        var other = (int)_lowestQuarterInEachCell[GetCellIndex(x, y)];
        while (other >= 0 && GetLayer(other) < position.Layer)
            other = _quarterAboveEachQuarter[other];
        return other >= 0 && GetLayer(other) == position.Layer ? GetTileIndex(other) : -1;
    }

    private int GetLayer(int tileQuarterIndex) => _positions[GetTileIndex(tileQuarterIndex)].Layer;
}
