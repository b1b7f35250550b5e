using System.Text;
using Morvane.Base;

namespace Morvane.Engine;

/// <summary>
/// The home folder, which holds all that a program keeps: its files, its preferences, downloaded content and its key. What one
/// frame saves is saved together: after a crash or a kill, either all of it is there or none.
/// </summary>
public sealed class Storage : IDisposable
{
    internal const UnixFileMode Private = UnixFileMode.UserRead | UnixFileMode.UserWrite;

    /// <summary>Holds the number of the form in which all else is kept.</summary>
    private const string Form = "form";
    private readonly Journal _journal;
    private readonly bool _temporary;

    /// <summary>Still to be written down.</summary>
    private int? _form;

    private readonly Queue<Action<Exception?>> _waiting = [];

    internal Storage(App app)
    {
        var options = app.Options;
        var steady = options.SteadyClock is not null;
        _temporary = options.Home is null && steady;
        var home = options.Home ?? (steady
            ? Path.Combine(Path.GetTempPath(), $"{options.Name}-{Path.GetRandomFileName()}")
            : UsualHome(options));
        Home = Path.TrimEndingDirectorySeparator(Path.GetFullPath(home));
        var (form, known) = (FormOf(Home), 1 + options.HomeSteps.Count);
        if (form > known)
            throw UsedByNewer(options);
        _journal = new Journal(Home, steady, error => app.Jobs.Post(() => app.Report(error)));
        _journal.ObstacleChanged += () => app.Jobs.Post(() => ObstacleChanged?.Invoke());
        Files = new Files(_journal);
        Preferences = new Preferences(_journal);
        Secrets = new Secrets(_journal);
        foreach (var step in options.HomeSteps.Skip(form - 1))
            step(this);
        // A second start of the program, which only wakes the first, has nothing to write.
        _form = form < known || !File.Exists(Path.Combine(Home, Form)) ? known : null;
    }

    /// <summary>What to throw, before anything is touched, if the folder holds what only a newer version can go on with.</summary>
    public CannotStartException UsedByNewer(AppOptions options) =>
        new($"A newer version of {options.Name} has used {Home}. Start that one: this one would damage what is in there.");

    /// <summary>1 for a folder that is new, or from the time before there were numbers.</summary>
    private static int FormOf(string home)
    {
        try
        {
            return int.TryParse(File.ReadAllText(Path.Combine(home, Form)), out var form) ? Math.Max(form, 1) : 1;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return 1;
        }
    }

    /// <summary>The home folder of a program that doesn't ask for another.</summary>
    public static string UsualHome(AppOptions options) => Path.Combine(SystemFolder, options.Name);

    /// <summary>Where the system wants programs to keep things. A new account may not have it yet.</summary>
    internal static string SystemFolder =>
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify);

    public string Home { get; }
    public Files Files { get; }
    public Preferences Preferences { get; }
    public Secrets Secrets { get; }

    /// <summary>
    /// Why not all can be saved now: the disk is full, or the folder can't be written. The program goes on, and all is saved together as soon as
    /// it can be; but if it ends before that, it has saved nothing since. Or a file can't be read: then what belongs into it is never saved.
    /// </summary>
    public Exception? Obstacle => _journal.Obstacle;

    /// <summary>The obstacle is that the disk has no more room, for all or for this user.</summary>
    public bool IsFull => Obstacle is IOException error
        && (error.HResult & 0xFFFF, OperatingSystem.IsWindows()) is (39 or 112, true) or (28 or 69 or 122, false);

    /// <summary>Nothing can be saved from now on, or all is well again.</summary>
    public event Action? ObstacleChanged;

    /// <summary>
    /// For what somebody else is to know who keeps it in a file of his own: after a kill the program must not be behind him. Called at the end of
    /// this frame, when all that it has saved outlives the program, or with the reason why the disk took nothing.
    /// </summary>
    public void WhenKept(Action<Exception?> action) => _waiting.Enqueue(action);

    /// <summary>The end of a frame.</summary>
    internal void Commit()
    {
        if (_form is { } form)
            _journal.Write(Form, Encoding.UTF8.GetBytes($"{form}"));
        _form = null;
        Preferences.Store();
        _journal.Commit();
        for (var count = _waiting.Count; count > 0; count--)
            _waiting.Dequeue()(_journal.Refusal);
    }

    /// <summary>Saves at once instead of at the end of the frame, and waits until the files are in place.</summary>
    public void Flush()
    {
        Preferences.Store();
        _journal.Flush();
    }

    /// <summary>Nobody else on the machine may look into it.</summary>
    internal static void CreateFolder(string path)
    {
        if (OperatingSystem.IsWindows())
            Directory.CreateDirectory(path);
        else
            Directory.CreateDirectory(path, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
    }

    /// <summary>Writes a file at once and anew, so that nobody else on the machine may look into it, also where an earlier one was open to all.</summary>
    public static void WriteAlone(string path, string text)
    {
        CreateFolder(Path.GetDirectoryName(path)!);
        // Written aside first: a full disk still makes a file, and takes nothing into it.
        var draft = $"{path}.new";
        try
        {
            File.Delete(draft);
            using (var file = OpenFile(draft, FileAccess.Write, FileShare.None))
            {
                file.Write(Encoding.UTF8.GetBytes(text));
                Disk.Flush(file.SafeFileHandle);
            }
            File.Move(draft, path, overwrite: true);
        }
        finally
        {
            File.Delete(draft);
        }
    }

    /// <summary>Opens or makes a file that nobody else on the machine may look into. Not buffered.</summary>
    internal static FileStream OpenFile(string path, FileAccess access, FileShare share)
    {
        var options = new FileStreamOptions { Mode = FileMode.OpenOrCreate, Access = access, Share = share, BufferSize = 0 };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = Private;
        return new FileStream(path, options);
    }

    public void Dispose()
    {
        Preferences.Store();
        _journal.Dispose();
        if (_temporary && Directory.Exists(Home))
            Directory.Delete(Home, recursive: true);
    }
}
