namespace Morvane.Player;

/// <summary>
/// Settings for detecting hangs and crashes. The short names are the keys in the JSON; code should use the properties with long names. Values that are
/// missing in the JSON keep their defaults. Some settings are meant for phones, and have no effect here.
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

    /// <summary>Values of <see cref="j"/>: ignore crashes, report them, or report them and restart the game.</summary>
    public const int jmode_disabled = 0, jmode_catch = 1, jmode_catchExit = 2;

    public bool DetectsHangs => a != amode_disabled;
    public bool DetectsHangsOnlyDuringAds => a == amode_adverts;

    /// <summary>Seconds without a frame that count as a hang.</summary>
    public float HangSeconds => t;

    /// <summary>Seconds between two checks for a hang.</summary>
    public double CheckIntervalSeconds => Math.Clamp(i, 0.1, 60);

    /// <summary>Number of checks in a row without a new frame that count as a hang.</summary>
    public int ChecksUntilHang => Math.Max((int)(HangSeconds / CheckIntervalSeconds), 1);

    public bool ReportsCrashes => j != jmode_disabled;
    public bool RestartsAfterCrash => j == jmode_catchExit;

    /// <summary>Maximum number of automatic restarts in a row after crashes.</summary>
    public int MaxRestarts => e;

    /// <summary>Maximum number of stack lines in a report.</summary>
    public int MaxStackLines => d;

    /// <summary>Whether the reports of earlier runs are written to the game's log before they are deleted.</summary>
    public bool LogsReports => (r & report_remotelog) != 0;

    // Keys in the JSON that the properties above use.
    public int a { get; init; }
    public int j { get; init; }
    public int e { get; init; } = 2;
    public int d { get; init; }
    public int r { get; init; }
    public float t { get; init; } = 8;
    public float i { get; init; } = 2;

    /// <summary>Id of the build that has saved the settings. Other builds ignore them.</summary>
    public int v { get; init; }

    // Keys in the JSON that are only logged.
    public int u { get; init; }
    public int w { get; init; } = 1;
    public int b { get; init; } = 50;
    public int s { get; init; } = 100;
    public int m { get; init; } = 63;
    public float tp { get; init; }
    public float ts { get; init; }

    // Keys in the JSON that are neither used nor logged.
    public int c { get; init; }
    public int p { get; init; }
    public int l { get; init; }
    public int st { get; init; }

    public override string ToString() =>
        $"amode:{a}, umode:{u}, jmode:{j}, watcher:{w}, exit:{e}, bootRate:{b}, mainRate:{s}, stackdepth:{d}, mask:{m}, "
        + FormattableString.Invariant($"time:{t},{tp},{ts}, interval:{i}, reporters:{r}");
}
