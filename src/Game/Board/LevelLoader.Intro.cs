using Morvane.Rules;

namespace Morvane.Game;

// Camera and intro animation.
public sealed partial class LevelLoader
{
    private const float TILE_INTRO_DURATION = 0.375f;

    private IEnumerator<Wait> C_ResizeCameraAndBackground()
    {
        ResizeCamera();
        yield return Wait.NextFrame;
    }

    /// <summary>Zooms the camera to fit the board area. The interface keeps its size on the screen.</summary>
    public void ResizeCamera()
    {
        if (MainGameUIController.Instance is not { } screen)
            return;
        screen.SetBoardPosition();
        CameraManager.AdjustCameraOrtographicSize(App.Camera, screen.boardSpaceTopRefPos.Position.Y - screen.boardSpaceBottomRefPos.Position.Y);
    }

    private IEnumerator<Wait> C_IntroAnimation()
    {
        List<List<MorvaneTile>> layers = [.. Layers.Where(layer => layer.HasAnyActiveTile()).Select(layer => layer.GetActiveTiles())];
        var isRain = Settings.introAnimation == E_TileIntroAnimation.TileRain;
        var tiles = layers.Sum(layer => layer.Count);
        var rainTime = tiles switch { <= 50 => 0.5f, <= 100 => 0.75f, _ => 1 };
        var fadeTime = 0.75f * layers.Count switch { < 2 => 0.25f, <= 3 => 0.5f, _ => 0.75f } / Math.Max(1, layers.Count);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_starting_tiles_sound_alt2);
        foreach (var layer in layers)
        {
            var time = isRain ? rainTime * layer.Count / tiles : fadeTime;
            Run(C_ShowLayerTiles(layer, isRain ? time : 0));
            yield return Wait.Seconds(time);
        }
    }

    /// <summary>Starts the intro animations of the tiles one after another, within <paramref name="duration"/> seconds.</summary>
    private IEnumerator<Wait> C_ShowLayerTiles(List<MorvaneTile> tiles, float duration)
    {
        var startTime = App.Clock.ElapsedSeconds;
        foreach (var (i, tile) in tiles.Index())
        {
            while (App.Clock.ElapsedSeconds < startTime + i * duration / tiles.Count)
                yield return Wait.NextFrame;
            tile.IntroAnimation(TILE_INTRO_DURATION);
        }
    }
}
