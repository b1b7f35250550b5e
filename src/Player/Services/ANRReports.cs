using System.Runtime.InteropServices;
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Reports about hangs and crashes. They are written to files, as the process may not survive, and processed at the next start.</summary>
internal sealed class ANRReports(string folder)
{
    public const string HangPrefix = "nr_", CrashPrefix = "ue_";

    internal sealed record Report(string title, string type, string info, string name)
    {
        /// <summary>Version of the game.</summary>
        public string ver = MorvaneGame.Version;

        /// <summary>Placeholders for the operating system and the processor architecture. They are replaced when the report is logged.</summary>
        public string device = "X", cpu = "X";

        /// <summary>Whether the game was already closing.</summary>
        public bool onexit;

        /// <summary>1 if the game was in the background, otherwise 0.</summary>
        public int paused;

        /// <summary>Number of runs in a row before this one that have written a report. The game may have continued after a hang.</summary>
        public int retry;
        public Frame[] callstack = [];
    }

    internal sealed record Frame(string func);

    public bool HasReports => GetFiles(HangPrefix).Length > 0 || GetFiles(CrashPrefix).Length > 0;

    private string[] GetFiles(string fileNamePrefix) => Directory.GetFiles(folder, $"{fileNamePrefix}*.dat");

    public void Write(string fileNamePrefix, Report report)
    {
        try
        {
            var fileName = $"{fileNamePrefix}{DateTime.UtcNow.Ticks}.dat";
            Storage.WritePrivateFile(Path.Combine(folder, fileName), Json.Write(report));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Ignore the error, as the game is already hanging or crashing.
        }
    }

    /// <summary>Deletes the reports of earlier runs, after logging them if requested.</summary>
    public void ProcessReports(bool shouldLog)
    {
        ProcessReports(HangPrefix, "ANR", shouldLog);
        ProcessReports(CrashPrefix, "UException", shouldLog);
    }

    private void ProcessReports(string fileNamePrefix, string reportType, bool shouldLog)
    {
        foreach (var file in GetFiles(fileNamePrefix).Order(StringComparer.Ordinal))
            try
            {
                if (shouldLog)
                    LogReport(File.ReadAllText(file));
                File.Delete(file);
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                Log.Breadcrumb($"[ANR] ANRVigilor.ProcessReports : {reportType} exception {error.Message}");
            }
    }

    /// <summary>Logs a report, with a line for each part between two commas.</summary>
    private static void LogReport(string report)
    {
        report = report
            .Replace("\"device\":\"X\"", $"\"device\":{Json.Write(RuntimeInformation.OSDescription)}")
            .Replace("\"cpu\":\"X\"", $"\"cpu\":\"{RuntimeInformation.ProcessArchitecture}\"");
        foreach (var part in report.Split(','))
            Log.Breadcrumb($"[ANR] {part}");
    }
}
