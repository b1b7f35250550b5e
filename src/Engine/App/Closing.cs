namespace Morvane.Engine;

/// <summary>The player closes the window. The program ends unless a handler holds it; it then ends by <see cref="App.Quit"/>.</summary>
public sealed class Closing
{
    internal bool Held { get; private set; }

    public void Hold() => Held = true;
}
