namespace Morvane.Game;

/// <summary>Zooms the camera for a level: as close as possible while the minimum board area stays visible.</summary>
public static class CameraManager
{
    /// <summary>Minimum width of the view and minimum height of the board area, in world units.</summary>
    private const float MinViewWidth = 6.36f, MinBoardHeight = 8.39291f;

    /// <param name="worldHeightSizeSpace">Height of the board area, in world units.</param>
    /// <returns>Factor to zoom in by; below 1 zooms out.</returns>
    public static float CalculateNewLevelSize(Camera camera, float worldHeightSizeSpace) =>
        MathF.Min(camera.ViewSize.X / MinViewWidth, worldHeightSizeSpace / MinBoardHeight);

    /// <remarks>Rounds the size, otherwise floating-point errors would make it depend on earlier shapes of the window.</remarks>
    public static void AdjustCameraOrtographicSize(Camera camera, float worldSizeSpace) =>
        camera.HalfHeight = MathF.Round(camera.HalfHeight / CalculateNewLevelSize(camera, worldSizeSpace), 4);
}
