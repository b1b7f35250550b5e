using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>The window that a program is seen in. <see cref="DesktopHost.Open"/> makes it, the program's end closes it.</summary>
public interface IWindow : IDisposable
{
    /// <summary>One frame at the display's pace, with all that the player did since the last one. Rests while minimised.</summary>
    /// <returns>The time that it took in the game.</returns>
    float Frame();

    /// <summary>What it shows, read back from the memory that the screen shows.</summary>
    SKImage Picture();

    void Resize(Vector2 pixels);

    /// <summary>The player uses another window now.</summary>
    bool Behind { get; }

    /// <summary>Lets the system show that there is something new, until the player comes.</summary>
    void AskForAttention();

    string Clipboard { get; set; }

    bool OpenLink(Uri link);
}
