namespace Morvane.Game;

/// <summary>Zooms the camera in as far as possible while a minimum board area stays visible.</summary>
public static class CameraManager
{
    /// <summary>Minimum width of the view and minimum height of the board area, in world units.</summary>
    private const float MinViewWidth = 6.36f, MinBoardHeight = 8.39291f;

    /// <param name="worldHeightSizeSpace">Height of the board area, in world units.</param>
    /// <returns>Zoom factor. Values above 1 zoom in, and values below 1 zoom out.</returns>
    public static float CalculateNewLevelSize(Camera camera, float worldHeightSizeSpace) =>
        MathF.Min(camera.ViewSize.X / MinViewWidth, worldHeightSizeSpace / MinBoardHeight);

    /// <remarks>Rounds the result. Otherwise, floating-point errors would add up when the window is resized repeatedly.</remarks>
    public static void AdjustCameraOrtographicSize(Camera camera, float worldSizeSpace) =>
        camera.HalfHeight = MathF.Round(camera.HalfHeight / CalculateNewLevelSize(camera, worldSizeSpace), 4);
}
