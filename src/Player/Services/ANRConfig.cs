namespace Morvane.Player;

/// <summary>
/// Settings for detecting hangs and crashes. Values that are missing in the JSON keep their defaults. The names are short because they are also the
/// keys in the JSON. Several settings are only logged, as they are meant for phones.
/// </summary>
public sealed record ANRConfig
{
    /// <summary>Where to send reports: flags for <see cref="r"/>.</summary>
    public const int report_firebase = 1, report_remotelog = 2;

    /// <summary>When to detect hangs: values of <see cref="a"/>. Here, "disabled" means never, "adverts" only during ads, and the others always.</summary>
    public const int amode_disabled = 0, amode_bootInit = 1, amode_lateInit = 2, amode_adverts = 3;

    /// <summary>Values of <see cref="c"/>, which has no effect here.</summary>
    public const int cmode_disabled = 0, cmode_bootInit = 1, cmode_lateInit = 2;

    /// <summary>What to do after a crash: values of <see cref="j"/>.</summary>
    public const int jmode_disabled = 0, jmode_catch = 1, jmode_catchExit = 2;

    /// <summary>When to detect hangs: one of the <c>amode</c> constants.</summary>
    public int a;

    /// <summary>When to detect the system's signals on phones: 0 = never, 1 = from the start, 2 = later. Has no effect here.</summary>
    public int u;

    /// <summary>What to do after a crash: one of the <c>jmode</c> constants. Only <see cref="jmode_catchExit"/> restarts the game.</summary>
    public int j;

    /// <summary>Called "watcher" in the log. Has no effect here.</summary>
    public int w = 1;

    /// <summary>Maximum number of automatic restarts in a row after crashes.</summary>
    public int e = 2;

    /// <summary>Percentages of players who send reports: <c>b</c> during the start of the game, <c>s</c> afterwards. Has no effect here.</summary>
    public int b = 50, s = 100;

    /// <summary>Maximum number of stack lines in a report.</summary>
    public int d;

    /// <summary>One of the <c>cmode</c> constants. Has no effect here.</summary>
    public int c;

    /// <summary>Called "mask" in the log. Has no effect here.</summary>
    public int m = 63;

    /// <summary>Where to send reports: a combination of <see cref="report_firebase"/> and <see cref="report_remotelog"/>.</summary>
    public int r;

    /// <summary>Seconds without a frame that count as a hang.</summary>
    public float t = 8;

    /// <summary>Two more values for "time" in the log. They have no effect here.</summary>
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
