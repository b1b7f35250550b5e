using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>The window of a program. Opened by <see cref="DesktopHost.OpenWindow"/>, and closed when the program ends.</summary>
public interface IWindow : IDisposable
{
    /// <summary>Runs the next frame when it is due, after handling the player's input. Doesn't return while the window is minimised.</summary>
    /// <returns>Length of the frame in seconds of game time.</returns>
    float RunFrame();

    /// <summary>Draws the current picture, and returns what the window shows.</summary>
    SKImage TakeScreenshot();

    void Resize(Vector2 pixels);

    /// <summary>True while the player uses another window.</summary>
    bool IsUnfocused { get; }

    /// <summary>Highlights the window, e.g. in the task bar, until the player switches to it.</summary>
    void RequestAttention();

    string ClipboardText { get; set; }

    bool OpenLink(Uri link);
}
