namespace Morvane.Game;

/// <summary>
/// Shades a tile where others cover it. Tiles that are covered completely are only drawn during animations that may reveal them. On a large board, this
/// saves drawing up to half of the tiles.
/// </summary>
internal sealed class TileCover(MorvaneTile tile, TileSprites sprites)
{
    private const int AllQuartersMask = 15;

    /// <summary>True while the tile is lifted or shaking, so that the tiles below it have to be drawn.</summary>
    private bool _isMovingOverOthers;

    private bool IsRendered { set => sprites.AreRendered = value; }

    /// <summary>Removes the shade, so that the tile can be reused.</summary>
    public void Reset()
    {
        _isMovingOverOthers = false;
        UpdateShade(fadeDuration: 0);
    }

    /// <summary>Fades from the displayed shade to the one that the tiles above cast now.</summary>
    public void UpdateShade(float fadeDuration)
    {
        var canBeShaded = tile.Active && tile.HasLanded;
        var shadedQuartersMask = canBeShaded ? tile.Place.GetCoveredQuartersMask(isIgnored: static above => !above.HasLanded) : 0;
        if (shadedQuartersMask == sprites.Shade.QuartersMask)
            return;
        sprites.Shade.FadeTo(shadedQuartersMask, fadeDuration);
        IsRendered = true;
        if (shadedQuartersMask == AllQuartersMask)
            tile.App.Tasks.RunDelayed(fadeDuration, HideIfCompletelyCovered, tile.Object);
    }

    /// <summary>Draws the tile unless others cover it completely.</summary>
    public void HideIfCompletelyCovered() => IsRendered = !tile.IsCompletelyCovered;

    /// <summary>Starts drawing the tiles below this one, even those that it covers completely. Call this when the tile begins to move.</summary>
    public void ShowTilesBelow()
    {
        _isMovingOverOthers = true;
        foreach (var below in tile.Place.TilesBelow)
            below.Cover.IsRendered = true;
    }

    /// <summary>
    /// Stops drawing those tiles below this one that are completely covered. Call this when the tile lies still again or has
    /// left the board. Otherwise, the covered tiles would be visible through the gaps between the tiles above them.
    /// </summary>
    public void HideTilesBelow()
    {
        if (tile.IsHeld || !_isMovingOverOthers)
            return;
        _isMovingOverOthers = false;
        foreach (var below in tile.Place.TilesBelow)
            if (below.IsCompletelyCovered && !below.Place.TilesAbove.Any(static above => above.Cover._isMovingOverOthers))
                below.Cover.IsRendered = false;
    }
}
