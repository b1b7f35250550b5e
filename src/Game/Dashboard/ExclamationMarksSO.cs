using Morvane.Engine;

namespace Morvane.Game;

/// <summary>Which buttons have something new behind them.</summary>
public sealed class ExclamationMarksSO
{
    public IEnumerator<Wait> LoadExclamationMarksData() { yield break; }
    public void DeleteLocalExclamationMarkData() { }
}
