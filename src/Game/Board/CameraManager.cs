namespace Morvane.Game;

/// <summary>Zooms the camera for a level: as close as possible while the minimum board area stays visible.</summary>
public static class CameraManager
{
    /// <summary>Minimum width of the view and minimum height of the board area, in world units.</summary>
    private const float Width = 6.36f, Height = 8.39291f;

    /// <param name="worldHeightSizeSpace">Height of the board area, in world units.</param>
    /// <returns>Factor to zoom in by; below 1 zooms out.</returns>
    public static float CalculateNewLevelSize(Camera camera, float worldHeightSizeSpace) =>
        MathF.Min(camera.ViewSize.X / Width, worldHeightSizeSpace / Height);

    /// <remarks>Rounds the size, otherwise floating-point errors would make it depend on earlier shapes of the window.</remarks>
    public static void AdjustCameraOrtographicSize(Camera camera, float worldSizeSpace) =>
        camera.Size = MathF.Round(camera.Size / CalculateNewLevelSize(camera, worldSizeSpace), 4);
}
