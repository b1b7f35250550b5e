namespace Morvane.Player;

/// <summary>
/// How the game is watched for hangs and crashes, read from a text that names only what differs. What steers the system's signals on
/// phones is told in the log and does nothing else here.
/// </summary>
public sealed record ANRConfig
{
    /// <summary>Bits of <see cref="r"/>.</summary>
    public const int report_firebase = 1, report_remotelog = 2;

    /// <summary>Values of <see cref="a"/>.</summary>
    public const int amode_disabled = 0, amode_bootInit = 1, amode_lateInit = 2, amode_adverts = 3;

    /// <summary>Values of <see cref="c"/>.</summary>
    public const int cmode_disabled = 0, cmode_bootInit = 1, cmode_lateInit = 2;

    /// <summary>Values of <see cref="j"/>.</summary>
    public const int jmode_disabled = 0, jmode_catch = 1, jmode_catchExit = 2;

    /// <summary>When hangs are looked for: one of the amodes.</summary>
    public int a;

    /// <summary>Signals: 0 none, 1 from the boot on, 2 later.</summary>
    public int u;

    /// <summary>What becomes of a crash: one of the jmodes. Only the last lets the game start again.</summary>
    public int j;

    public int w = 1;

    /// <summary>How often in a row the game may start again after a crash.</summary>
    public int e = 2;

    /// <summary>How many of a hundred players report, at the boot and later.</summary>
    public int b = 50, s = 100;

    /// <summary>Lines of the stack in a report.</summary>
    public int d;

    public int c;
    public int m = 63;

    /// <summary>Who is told: bits for the reporters.</summary>
    public int r;

    /// <summary>Seconds without a frame that are a hang.</summary>
    public float t = 8;

    public float tp, ts;

    /// <summary>Seconds between two looks.</summary>
    public float i = 2;

    public int p, l, st;

    /// <summary>The build that it was written for.</summary>
    public int v;

    public override string ToString() =>
        $"amode:{a}, umode:{u}, jmode:{j}, watcher:{w}, exit:{e}, bootRate:{b}, mainRate:{s}, stackdepth:{d}, mask:{m}, "
        + FormattableString.Invariant($"time:{t},{tp},{ts}, interval:{i}, reporters:{r}");
}
