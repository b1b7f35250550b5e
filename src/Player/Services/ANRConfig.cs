namespace Morvane.Player;

/// <summary>
/// Settings for detecting hangs and crashes. Values that are missing in the JSON keep their defaults. The names are short because they are also the
/// keys in the JSON. Some settings are meant for phones, and have no effect here.
/// </summary>
public sealed record ANRConfig
{
    /// <summary>Flags that are combined in <see cref="r"/>: where to send reports.</summary>
    public const int report_firebase = 1, report_remotelog = 2;

    /// <summary>
    /// Values of <see cref="a"/>: never detect hangs (<c>disabled</c>), always (<c>bootInit</c> and <c>lateInit</c>), or only during ads (<c>adverts</c>).
    /// </summary>
    public const int amode_disabled = 0, amode_bootInit = 1, amode_lateInit = 2, amode_adverts = 3;

    /// <summary>Values of <see cref="c"/>, a setting that the game doesn't use.</summary>
    public const int cmode_disabled = 0, cmode_bootInit = 1, cmode_lateInit = 2;

    /// <summary>Values of <see cref="j"/>: what to do after a crash.</summary>
    public const int jmode_disabled = 0, jmode_catch = 1, jmode_catchExit = 2;

    /// <summary>When to detect hangs, e.g. <see cref="amode_adverts"/>.</summary>
    public int a;

    /// <summary>When to detect system signals on phones: 0 = never, 1 = from the start, 2 = later. The game logs this value, but doesn't use it.</summary>
    public int u;

    /// <summary>What to do after a crash, e.g. <see cref="jmode_catchExit"/> to report the crash and restart the game.</summary>
    public int j;

    /// <summary>The setting "watcher". The game logs this value, but doesn't use it.</summary>
    public int w = 1;

    /// <summary>Maximum number of automatic restarts in a row after crashes.</summary>
    public int e = 2;

    /// <summary>Percentage of players who send reports about problems during startup. The game logs this value, but doesn't use it.</summary>
    public int b = 50;

    /// <summary>Percentage of players who send reports about problems after startup. The game logs this value, but doesn't use it.</summary>
    public int s = 100;

    /// <summary>Maximum number of stack lines in a report.</summary>
    public int d;

    /// <summary>The setting "cmode", e.g. <see cref="cmode_disabled"/>. The game doesn't use it.</summary>
    public int c;

    /// <summary>The setting "mask". The game logs this value, but doesn't use it.</summary>
    public int m = 63;

    /// <summary>Where to send reports: a combination of <see cref="report_firebase"/> and <see cref="report_remotelog"/>.</summary>
    public int r;

    /// <summary>Seconds without a frame that count as a hang.</summary>
    public float t = 8;

    /// <summary>Two more time limits. The game logs them, but doesn't use them.</summary>
    public float tp, ts;

    /// <summary>Seconds between two checks for a hang.</summary>
    public float i = 2;

    /// <summary>Settings that the game neither uses nor logs.</summary>
    public int p, l, st;

    /// <summary>Id of the build that has saved the settings. Other builds ignore them.</summary>
    public int v;

    public override string ToString() =>
        $"amode:{a}, umode:{u}, jmode:{j}, watcher:{w}, exit:{e}, bootRate:{b}, mainRate:{s}, stackdepth:{d}, mask:{m}, "
        + FormattableString.Invariant($"time:{t},{tp},{ts}, interval:{i}, reporters:{r}");
}
