using System.ComponentModel;
using System.Diagnostics;
using System.Globalization;
using System.Runtime.InteropServices;
using Morvane.Base;
using Morvane.Rules;

// Starts the game on Windows. If the player opens this program without unpacking the ZIP file first, Explorer extracts only this program, and the
// game is missing. In this case, ask the player to unpack the file.
const string Name = "Morvane";
var game = Path.Combine(AppContext.BaseDirectory, "game", $"{Name}.exe");
if (!File.Exists(game))
    return ShowError(GetUnpackMessage());
try
{
    using var started = Process.Start(game, args);
    // Without this permission, the game's window may open behind the one in which the player started the launcher.
    AllowSetForegroundWindow(started.Id);
    EndWithLauncher(started);
    started.WaitForExit();
    return started.ExitCode;
}
catch (Win32Exception error)
{
    return ShowError(error.Message);
}

// Ends the game when the launcher ends, so that other programs can treat both as one process. Programs started by the game continue, e.g. a browser,
// or the game itself after a restart.
static void EndWithLauncher(Process game)
{
    const int extendedLimits = 9, size = 144, flagsIndex = 4;
    const uint killOnClose = 0x2000, excludeChildren = 0x1000;
    // The struct JOBOBJECT_EXTENDED_LIMIT_INFORMATION as an array. All limits except the flags stay 0, and have no effect.
    var limits = new uint[size / sizeof(uint)];
    limits[flagsIndex] = killOnClose | excludeChildren;
    // Never close this handle, as this would end the game.
    var job = CreateJobObject(0, 0);
    SetInformationJobObject(job, extendedLimits, limits, size);
    AssignProcessToJobObject(job, game.Handle);
}

static string GetUnpackMessage()
{
    var language = GameLanguages.Find(CultureInfo.CurrentUICulture) ?? E_GameLanguage.English;
    using var textReader = new StreamReader(typeof(Program).Assembly.GetManifestResourceStream($"{language}")!);
    _ = JsonData.TryParse(textReader.ReadToEnd(), out var texts);
    return texts["unpack_first"].Text;
}

static int ShowError(string message)
{
    const uint warning = 0x30, topmost = 0x10000;
    MessageBox(0, message, Name, warning | topmost);
    return 1;
}

[DllImport("user32")]
static extern int AllowSetForegroundWindow(int process);

[DllImport("kernel32", EntryPoint = "CreateJobObjectW")]
static extern nint CreateJobObject(nint rights, nint name);

[DllImport("kernel32")]
static extern int SetInformationJobObject(nint job, int kind, uint[] information, int size);

[DllImport("kernel32")]
static extern int AssignProcessToJobObject(nint job, nint process);

[DllImport("user32", EntryPoint = "MessageBoxW", CharSet = CharSet.Unicode)]
static extern int MessageBox(nint owner, string text, string title, uint kind);
