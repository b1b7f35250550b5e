namespace Morvane.Game;

/// <summary>Shows the tiles on the board, layer by layer from the bottom up.</summary>
internal static class LevelIntro
{
    private const float TILE_INTRO_DURATION = 0.375f;

    /// <summary>Seconds from the start of <c>sfx_starting_tiles_sound_alt2</c> until the last tiles are heard landing.</summary>
    private const float LastLandingInSound = 1.04f;

    /// <summary>Ends when all tiles have begun to appear.</summary>
    public static IEnumerator<Wait> C_IntroAnimation(LevelLoader loader)
    {
        List<List<MorvaneTile>> layers = [.. loader.Layers.Where(layer => layer.HasAnyActiveTile()).Select(layer => layer.GetActiveTiles())];
        var tileCount = layers.Sum(layer => layer.Count);
        var isRain = Settings.introAnimation == E_TileIntroAnimation.TileRain;
        var secondsUntilLastTiles = isRain ? GetRainDuration(tileCount) : (layers.Count - 1) * GetSecondsBetweenLayers(layers.Count);
        PlayLandingSound(secondsUntilLastTiles);
        foreach (var layer in layers)
            if (isRain)
            {
                // The tiles fall one after another.
                var duration = GetRainDuration(tileCount) * layer.Count / tileCount;
                loader.App.Tasks.Run(C_ShowLayerTiles(layer, duration), loader.Object);
                yield return Wait.Seconds(duration);
            }
            else
            {
                // All tiles of a layer appear at once.
                loader.App.Tasks.Run(C_ShowLayerTiles(layer, duration: 0), loader.Object);
                yield return Wait.Seconds(GetSecondsBetweenLayers(layers.Count));
            }
    }

    /// <summary>
    /// Plays the clatter of the tiles. If the tiles land faster than in the sound, skips its beginning, so that the last ones are heard when they land.
    /// </summary>
    /// <param name="secondsUntilLastTiles">Seconds until the last tiles begin to appear.</param>
    private static void PlayLandingSound(float secondsUntilLastTiles)
    {
        var lastLanding = secondsUntilLastTiles + TileTweens.IntroFractionAtLanding * TILE_INTRO_DURATION;
        var skippedSeconds = MathF.Max(0, LastLandingInSound - lastLanding);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_starting_tiles_sound_alt2, p_startSeconds: skippedSeconds);
    }

    /// <summary>Returns the number of seconds within which all tiles begin to fall.</summary>
    private static float GetRainDuration(int tileCount) => tileCount switch { <= 50 => 0.5f, <= 100 => 0.75f, _ => 1 };

    private static float GetSecondsBetweenLayers(int layerCount)
    {
        var totalSeconds = layerCount switch { < 2 => 0.25f, <= 3 => 0.5f, _ => 0.75f };
        return 0.75f * totalSeconds / layerCount;
    }

    /// <summary>Starts the intro animations of the tiles one after another, within <paramref name="duration"/> seconds.</summary>
    private static IEnumerator<Wait> C_ShowLayerTiles(List<MorvaneTile> tiles, float duration)
    {
        var clock = MorvaneGame.App.Clock;
        var startTime = clock.ElapsedSeconds;
        foreach (var (i, tile) in tiles.Index())
        {
            while (clock.ElapsedSeconds < startTime + i * duration / tiles.Count)
                yield return Wait.NextFrame;
            tile.IntroAnimation(TILE_INTRO_DURATION);
        }
    }
}
