namespace Morvane.Game;

/// <summary>Brings the eye as near as it can without losing any of the room that boards are made for.</summary>
public static class CameraManager
{
    /// <summary>Units of the world that the view has at least from side to side, and the board's room from top to bottom.</summary>
    private const float Width = 6.36f, Height = 8.39291f;

    /// <param name="camera">The eye.</param>
    /// <param name="worldHeightSizeSpace">How high the board's room is now.</param>
    /// <returns>How much nearer it can come.</returns>
    public static float CalculateNewLevelSize(Camera camera, float worldHeightSizeSpace) =>
        MathF.Min(camera.ViewSize.X / Width, worldHeightSizeSpace / Height);

    /// <remarks>Rounded, so that one window shows one picture, whatever shape it had before.</remarks>
    public static void AdjustCameraOrtographicSize(Camera camera, float worldSizeSpace) =>
        camera.Size = MathF.Round(camera.Size / CalculateNewLevelSize(camera, worldSizeSpace), 4);
}
