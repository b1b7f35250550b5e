namespace Morvane.Player;

/// <summary>
/// Settings for detecting hangs and crashes. Values that are missing in the JSON keep their defaults. Settings for system signals on phones are
/// logged, but have no effect here.
/// </summary>
public sealed record ANRConfig
{
    /// <summary>Flags for <see cref="r"/>.</summary>
    public const int report_firebase = 1, report_remotelog = 2;

    /// <summary>Values of <see cref="a"/>.</summary>
    public const int amode_disabled = 0, amode_bootInit = 1, amode_lateInit = 2, amode_adverts = 3;

    /// <summary>Values of <see cref="c"/>.</summary>
    public const int cmode_disabled = 0, cmode_bootInit = 1, cmode_lateInit = 2;

    /// <summary>Values of <see cref="j"/>.</summary>
    public const int jmode_disabled = 0, jmode_catch = 1, jmode_catchExit = 2;

    /// <summary>When to detect hangs: one of the amode constants.</summary>
    public int a;

    /// <summary>When to detect system signals: 0 = never, 1 = from the start, 2 = later.</summary>
    public int u;

    /// <summary>What to do after a crash: one of the jmode constants. Only <see cref="jmode_catchExit"/> restarts the game.</summary>
    public int j;

    public int w = 1;

    /// <summary>Maximum number of consecutive restarts after crashes.</summary>
    public int e = 2;

    /// <summary>Percentage of players who send reports, at the start and later.</summary>
    public int b = 50, s = 100;

    /// <summary>Maximum number of stack lines in a report.</summary>
    public int d;

    public int c;
    public int m = 63;

    /// <summary>Where to send reports: a combination of the report flags.</summary>
    public int r;

    /// <summary>Seconds without a frame that count as a hang.</summary>
    public float t = 8;

    public float tp, ts;

    /// <summary>Seconds between two checks.</summary>
    public float i = 2;

    public int p, l, st;

    /// <summary>The build for which the settings were stored.</summary>
    public int v;

    public override string ToString() =>
        $"amode:{a}, umode:{u}, jmode:{j}, watcher:{w}, exit:{e}, bootRate:{b}, mainRate:{s}, stackdepth:{d}, mask:{m}, "
        + FormattableString.Invariant($"time:{t},{tp},{ts}, interval:{i}, reporters:{r}");
}
