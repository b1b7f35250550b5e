using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>The window of a program. Opened by <see cref="DesktopHost.OpenWindow"/>, and closed when the program ends.</summary>
public interface IWindow : IDisposable
{
    /// <summary>
    /// Waits until the next frame is due, handles the player's input, and runs the frame. Doesn't return while the window is minimised.
    /// </summary>
    /// <returns>Length of the frame in seconds. 0 if the program is ending.</returns>
    float RunFrame();

    /// <summary>Draws the current frame and returns it as an image.</summary>
    SKImage TakeScreenshot();

    void Resize(Vector2 sizeInPixels);

    /// <summary>True while the player uses another window.</summary>
    bool IsUnfocused { get; }

    /// <summary>Highlights the window, e.g. in the task bar, until the player switches to it.</summary>
    void RequestAttention();

    string ClipboardText { get; set; }

    bool OpenLink(Uri link);
}
