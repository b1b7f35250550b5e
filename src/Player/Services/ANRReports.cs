using System.Runtime.InteropServices;
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Reports about hangs and crashes. They are written to files, as the process may not survive, and processed at the next start.</summary>
internal sealed class ANRReports(string folder)
{
    public const string Hangs = "nr_", Crashes = "ue_";

    internal sealed record Report(string title, string type, string info, string name)
    {
        public string ver = MorvaneGame.Version, device = "X", cpu = "X";
        public bool onexit;
        public int paused, retry;
        public Frame[] callstack = [];
    }

    internal sealed record Frame(string func);

    public bool Any(string kind) => Files(kind).Length > 0;

    private string[] Files(string kind) => Directory.GetFiles(folder, $"{kind}*.dat");

    public void Write(string kind, Report report)
    {
        try
        {
            Storage.WriteAlone(Path.Combine(folder, $"{kind}{DateTime.UtcNow.Ticks}.dat"), Json.Write(report));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Nothing else can be done while the game hangs or crashes.
        }
    }

    /// <param name="log">Whether to log the reports, or only to delete them.</param>
    public void Process(string kind, bool log)
    {
        foreach (var file in Files(kind).Order(StringComparer.Ordinal))
            try
            {
                if (log)
                    Tell(File.ReadAllText(file));
                File.Delete(file);
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                Log.Breadcrumb($"[ANR] ANRVigilor.ProcessReports : {(kind == Hangs ? "ANR" : "UException")} exception {error.Message}");
            }
    }

    private static void Tell(string report)
    {
        report = report
            .Replace("\"device\":\"X\"", $"\"device\":{Json.Write(RuntimeInformation.OSDescription)}")
            .Replace("\"cpu\":\"X\"", $"\"cpu\":\"{RuntimeInformation.ProcessArchitecture}\"");
        foreach (var part in report.Split(','))
            Log.Breadcrumb($"[ANR] {part}");
    }
}
