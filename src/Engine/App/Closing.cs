namespace Morvane.Engine;

/// <summary>
/// Event data for <see cref="App.Closing"/>. A handler can call <see cref="Hold"/> to keep the program running until <see cref="App.Quit"/> is
/// called.
/// </summary>
public sealed class Closing
{
    internal bool Held { get; private set; }

    public void Hold() => Held = true;
}
