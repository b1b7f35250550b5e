namespace Morvane.Rules.Making;

// Boards with a cluster of adjacent tiles on top of the picture.
internal sealed partial class BoardBuilder
{
    private const int MinTilesInCluster = 2;

    /// <summary>From this variation on, the cluster of tiles on top of a symmetric picture can be asymmetric.</summary>
    private const int FirstVariationWithAsymmetricTileCluster = 400;

    /// <summary>Numbers of ornaments on top of the cluster, the best first.</summary>
    private static readonly int[] _ornamentCountsOnCluster = [2, 0, 3, 1, 4];

    private static readonly Ornaments.ClusterOrigin[] _clusterOrigins = Enum.GetValues<Ornaments.ClusterOrigin>();

    private IReadOnlyList<TileLayer>? ChooseBoardWithTileCluster(int variation)
    {
        var isSymmetric = _isSymmetric && variation < FirstVariationWithAsymmetricTileCluster;
        // Prefer the foundations that look best, but not for all boards.
        int[] foundationIndexes =
            [.. Enumerable.Range(0, _currentFoundations.Length).OrderBy(index => FoundationRankPenalty * index + _random.Range(0, 3f))];
        var clusterArea = _pictureLayer.CreateCoveringLayer(prefersHorizontalSeams: variation % 4 < 2);
        // Each tile that is left out of the foundation is added to the cluster. Also try to leave out one more tile than necessary, as some numbers of tiles
        // can't form a symmetric cluster. Late variations leave out random numbers of tiles, to find more different boards.
        int[] gapCounts = variation < FirstLateVariation ? [0, 1] : [_random.Range(0, 9), _random.Range(0, 9)];
        return ChooseBoardWithFewHiddenTiles(
            from foundationIndex in foundationIndexes
            from ornamentCount in _ornamentCountsOnCluster
            from gapCount in gapCounts
            select BuildWithTileCluster(foundationIndex, gapCount, clusterArea, ornamentCount, isSymmetric));
    }

    /// <param name="gapCount">Number of tiles to leave out of the foundation, in addition to those that are needed for a cluster.</param>
    /// <param name="clusterArea">
    /// Layer on top of the picture in which the cluster can lie. If the remaining tiles don't fit into it, it becomes a complete layer, and the cluster lies
    /// on top of it.
    /// </param>
    private List<TileLayer>? BuildWithTileCluster(int foundationIndex, int gapCount, TileLayer clusterArea, int ornamentCount, bool isSymmetric)
    {
        var missingTileCount = CountTilesMissingAbove(foundationIndex) - ornamentCount;
        var omittedTileCount = Math.Max(0, MinTilesInCluster - missingTileCount) + gapCount;
        if (!CanOmitFoundationTiles(foundationIndex, omittedTileCount))
            return null;
        var board = BuildFoundationWithPicture(foundationIndex, omittedTileCount);
        missingTileCount += omittedTileCount;

        while (missingTileCount > clusterArea.TileCount && !clusterArea.IsEmpty)
        {
            board.Add(clusterArea);
            missingTileCount -= clusterArea.TileCount;
            clusterArea = clusterArea.CreateCoveringLayer();
        }
        if (missingTileCount > 0)
        {
            var origin = _clusterOrigins[_random.Range(0, _clusterOrigins.Length)];
            var cluster = Ornaments.CreateCluster(clusterArea, missingTileCount, isSymmetric, origin);
            if (cluster is null)
                return null;
            board.Add(cluster);
        }
        if (ornamentCount > 0)
        {
            var ornaments = Ornaments.PlaceOn(board[^1], occupied: TileLayer.Empty, ornamentCount, isSymmetric, _avoidedPosition);
            if (ornaments is null)
                return null;
            board.Add(ornaments);
        }
        return board;
    }
}
