using System.ComponentModel;
using System.Diagnostics;
using System.Globalization;
using System.Runtime.InteropServices;
using Morvane.Base;
using Morvane.Rules;

// What players see in the folder that they unpacked on Windows. Opened inside the ZIP, it is alone: Explorer unpacks nothing else.
const string Name = "Morvane";
var game = Path.Combine(AppContext.BaseDirectory, "game", $"{Name}.exe");
if (!File.Exists(game))
    return Tell(UnpackFirst());
try
{
    using var started = Process.Start(game, args);
    // Otherwise its window may open behind the one in which it was chosen.
    AllowSetForegroundWindow(started.Id);
    EndWithThis(started);
    started.WaitForExit();
    return started.ExitCode;
}
catch (Win32Exception error)
{
    return Tell(error.Message);
}

// To whoever ends or awaits this program, it is the game. What the game starts goes on: a browser, or the game anew.
static void EndWithThis(Process game)
{
    const int extendedLimits = 9, size = 144, flags = 4;
    const uint killOnClose = 0x2000, withoutChildren = 0x1000;
    var limits = new uint[size / sizeof(uint)];
    limits[flags] = killOnClose | withoutChildren;
    // Never closed by hand: that would be the end.
    var job = CreateJobObject(0, 0);
    SetInformationJobObject(job, extendedLimits, limits, size);
    AssignProcessToJobObject(job, game.Handle);
}

static string UnpackFirst()
{
    var language = GameLanguages.Find(CultureInfo.CurrentUICulture) ?? E_GameLanguage.English;
    using var words = new StreamReader(typeof(Program).Assembly.GetManifestResourceStream($"{language}")!);
    _ = JsonData.TryParse(words.ReadToEnd(), out var texts);
    return texts["unpack_first"].Text;
}

static int Tell(string message)
{
    const uint warning = 0x30, inFront = 0x10000;
    MessageBox(0, message, Name, warning | inFront);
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
