namespace Morvane.Rules.Making;

// Boards with a decoration on top of the picture.
internal sealed partial class BoardBuilder
{
    private const int MaxOrnaments = 8, MaxDecorationLayers = 3;

    private IReadOnlyList<TileLayer>? ChooseBoardWithDecoration(int variation)
    {
        var decoration = ChooseDecoration(variation);
        var layers = decoration.CreateLayers(variation, _pictureLayer).TakeWhile(layer => layer.TileCount > 1).Take(MaxDecorationLayers).ToArray();
        var suitsPicture = layers.Length > 0 || decoration == Decoration.Plain;
        if (!suitsPicture)
            return null;
        // Prefer the options that look best, but not for all boards.
        var options = GetBoardOptions(layers).OrderBy(option => option.LayoutPenalty + _random.Range(0, 3f));
        return ChooseBoardWithFewHiddenTiles(options.Select(option => BuildWithDecoration(option, layers)));
    }

    private Decoration ChooseDecoration(int variation)
    {
        if (_isBuiltAsIslands && variation % 4 > 0)
            return Decoration.Bridges;
        var index = variation * 3 + _tileCount / 3 + _pictureLayer.TileCount;
        return Decoration.All[index % Decoration.All.Count];
    }

    /// <param name="FoundationIndex">Index of the foundation in the list of possible foundations.</param>
    /// <param name="DecorationLayerCount">Number of decoration layers on top of the picture. Ornaments don't count.</param>
    /// <param name="GapCount">Number of tiles to leave out of the foundation, in places that the layer above hides.</param>
    private readonly record struct BoardOption(int FoundationIndex, int DecorationLayerCount, int OrnamentCount, int GapCount)
    {
        /// <summary>
        /// Rates how the board looks: the lower, the better. The best boards have the best-looking foundation without gaps, and either no ornaments or several.
        /// </summary>
        public float LayoutPenalty
        {
            get
            {
                var ornamentPenalty = OrnamentCount == 1 ? 1 : 0;
                var gapPenalty = GapCount > 0 ? 0.5f + 0.1f * GapCount : 0;
                return FoundationRankPenalty * FoundationIndex + ornamentPenalty + gapPenalty;
            }
        }
    }

    /// <summary>
    /// Returns all combinations of a foundation, decoration layers, ornaments and gaps that give the board exactly the required number of tiles.
    /// </summary>
    /// <param name="decoration">Layers of the decoration. The upper ones can be left out.</param>
    private IEnumerable<BoardOption> GetBoardOptions(TileLayer[] decoration)
    {
        int[] decorationTileCounts = [.. decoration.Select(layer => layer.TileCount)];
        var minDecorationLayers = Math.Min(1, decoration.Length);
        for (var foundationIndex = 0; foundationIndex < _currentFoundations.Length; foundationIndex++)
            for (var decorationLayers = minDecorationLayers; decorationLayers <= decoration.Length; decorationLayers++)
            {
                var missingTileCount = CountTilesMissingAbove(foundationIndex) - decorationTileCounts.Take(decorationLayers).Sum();
                for (var ornamentCount = Math.Max(0, missingTileCount); ornamentCount <= MaxOrnaments; ornamentCount++)
                {
                    // Each ornament that isn't needed to reach the number of tiles takes the place of a tile in the foundation.
                    var gapCount = ornamentCount - missingTileCount;
                    if (!CanOmitFoundationTiles(foundationIndex, gapCount))
                        break;
                    yield return new BoardOption(foundationIndex, decorationLayers, ornamentCount, gapCount);
                }
            }
    }

    private List<TileLayer>? BuildWithDecoration(BoardOption option, TileLayer[] decoration)
    {
        var board = BuildFoundationWithPicture(option.FoundationIndex, option.GapCount);
        board.AddRange(decoration.Take(option.DecorationLayerCount));
        return option.OrnamentCount == 0 || TryAddOrnaments(board, option) ? board : null;
    }

    /// <summary>Puts ornaments on the highest layer, or on the picture if there isn't enough room.</summary>
    private bool TryAddOrnaments(List<TileLayer> board, BoardOption option)
    {
        var ornaments = Ornaments.PlaceOn(board[^1], occupied: TileLayer.Empty, option.OrnamentCount, _isSymmetric, _avoidedPosition);
        if (ornaments is not null)
        {
            board.Add(ornaments);
            return true;
        }
        if (option.DecorationLayerCount == 0)
            return false;

        var lowestDecorationIndex = board.Count - option.DecorationLayerCount;
        ornaments = Ornaments.PlaceOn(_pictureLayer, occupied: board[lowestDecorationIndex], option.OrnamentCount, _isSymmetric, _avoidedPosition);
        if (ornaments is null)
            return false;
        board[lowestDecorationIndex] |= ornaments;
        return true;
    }
}
