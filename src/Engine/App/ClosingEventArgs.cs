namespace Morvane.Engine;

/// <summary>
/// Event data for <see cref="App.Closing"/>. A handler can call <see cref="Cancel"/> to keep the program running until <see cref="App.Quit"/> is
/// called.
/// </summary>
public sealed class ClosingEventArgs
{
    internal bool IsCancelled { get; private set; }

    public void Cancel() => IsCancelled = true;
}
