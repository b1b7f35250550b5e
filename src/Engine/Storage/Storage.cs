using System.Text;
using Morvane.Base;

namespace Morvane.Engine;

/// <summary>
/// The home folder of a program, which contains its files, preferences, downloaded content and encryption key. The changes of a frame are saved
/// together: after a crash, either all of them are saved or none.
/// </summary>
public sealed class Storage : IDisposable
{
    internal const UnixFileMode PrivateFileMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;

    /// <summary>Name of the file that contains the format version of the program's home folder.</summary>
    private const string FormatVersionFileName = "form";
    private readonly Journal _journal;
    private readonly bool _isTemporary;

    /// <summary>Format version that is saved at the end of this frame. Null if the saved version is up to date.</summary>
    private int? _formatVersionToSave;

    private readonly Queue<Action<Exception?>> _commitCallbacks = [];

    internal Storage(App app)
    {
        var options = app.Options;
        var isSimulated = options.SimulatedStartTime is not null;
        _isTemporary = options.Home is null && isSimulated;
        var homeFolder = options.Home ?? (isSimulated
            ? Path.Combine(Path.GetTempPath(), $"{options.Name}-{Path.GetRandomFileName()}")
            : GetDefaultHomeFolder(options));
        Home = Path.TrimEndingDirectorySeparator(Path.GetFullPath(homeFolder));
        var formatVersion = ReadFormatVersion(Home);
        var currentVersion = 1 + options.Migrations.Count;
        if (formatVersion > currentVersion)
            throw CreateDataTooNewException(options);
        _journal = new Journal(Home, isSimulated, error => app.Jobs.Post(() => app.ReportError(error)));
        _journal.SaveErrorChanged += () => app.Jobs.Post(() => SaveErrorChanged?.Invoke());
        Files = new Files(_journal);
        Preferences = new Preferences(_journal);
        Secrets = new Secrets(_journal);
        foreach (var migrate in options.Migrations.Skip(formatVersion - 1))
            migrate(this);
        // Save the version at the end of the first frame, not now. This process may be a second instance, which only brings the first one to the
        // front, and must not write anything.
        _formatVersionToSave = formatVersion < currentVersion || !File.Exists(Path.Combine(Home, FormatVersionFileName)) ? currentVersion : null;
    }

    /// <summary>
    /// Creates the exception for a home folder that a newer version of the program has used. It must be thrown before anything in the folder is
    /// changed.
    /// </summary>
    public CannotStartException CreateDataTooNewException(AppOptions options) =>
        new($"A newer version of {options.Name} has used {Home}. Start that version, as this one would damage the data.");

    /// <summary>Format version of a home folder. 1 if the folder is new, or so old that it has no version number.</summary>
    private static int ReadFormatVersion(string homeFolder)
    {
        try
        {
            return int.TryParse(File.ReadAllText(Path.Combine(homeFolder, FormatVersionFileName)), out var formatVersion) ? Math.Max(formatVersion, 1) : 1;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return 1;
        }
    }

    /// <summary>The home folder of programs that don't set <see cref="AppOptions.Home"/>.</summary>
    public static string GetDefaultHomeFolder(AppOptions options) => Path.Combine(AppDataFolder, options.Name);

    /// <summary>The system's folder for application data. It may not exist yet for a new user account.</summary>
    internal static string AppDataFolder =>
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify);

    /// <summary>Full path of the program's home folder, in which it stores its data.</summary>
    public string Home { get; }
    public Files Files { get; }
    public Preferences Preferences { get; }
    public Secrets Secrets { get; }

    /// <summary>
    /// Reason why changes can't be saved at the moment; null if they can. If the disk is full or the folder can't be written, all changes are saved
    /// together as soon as possible, and lost if the program ends before that. Changes to a file that can't be read are never saved.
    /// </summary>
    public Exception? SaveError => _journal.SaveError;

    /// <summary>True if changes can't be saved because the disk is full or the user's quota is used up.</summary>
    public bool IsDiskFull
    {
        get
        {
            if (SaveError is not IOException error)
                return false;
            var code = error.HResult & 0xFFFF;
            // Windows: ERROR_HANDLE_DISK_FULL and ERROR_DISK_FULL. Other systems: ENOSPC, and EDQUOT, which is 69 on macOS and 122 on Linux.
            return OperatingSystem.IsWindows() ? code is 39 or 112 : code is 28 or 69 or 122;
        }
    }

    /// <summary>Raised when changes can't be saved any more, and when saving works again.</summary>
    public event Action? SaveErrorChanged;

    /// <summary>
    /// Calls an action at the end of this frame, after all changes made in the frame have been saved. The action receives null, or the error if saving
    /// has failed. Use this before sending changes to a component that saves its own data, e.g. the built-in server. Otherwise, a crash could leave that
    /// component with changes that the program has lost.
    /// </summary>
    public void RunAfterCommit(Action<Exception?> action) => _commitCallbacks.Enqueue(action);

    /// <summary>Saves all changes of a frame. Called at its end.</summary>
    internal void Commit()
    {
        if (_formatVersionToSave is { } formatVersion)
            _journal.Write(FormatVersionFileName, Encoding.UTF8.GetBytes($"{formatVersion}"));
        _formatVersionToSave = null;
        Preferences.SaveChanges();
        _journal.Commit();
        for (var count = _commitCallbacks.Count; count > 0; count--)
            _commitCallbacks.Dequeue()(_journal.WriteError);
    }

    /// <summary>Saves all changes immediately instead of at the end of the frame, and waits until the files are written.</summary>
    public void Flush()
    {
        Preferences.SaveChanges();
        _journal.Flush();
    }

    /// <summary>Creates a folder that other users of the computer can't open.</summary>
    internal static void CreatePrivateFolder(string path)
    {
        if (OperatingSystem.IsWindows())
            Directory.CreateDirectory(path);
        else
            Directory.CreateDirectory(path, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
    }

    /// <summary>Writes a file immediately. Other users of the computer can't read it, even if they could read its previous version.</summary>
    public static void WritePrivateFile(string path, string text)
    {
        CreatePrivateFolder(Path.GetDirectoryName(path)!);
        // Write to a temporary file first. If the disk is full, the existing file would otherwise be replaced by an empty one.
        var temporaryPath = $"{path}.new";
        try
        {
            File.Delete(temporaryPath);
            using (var file = OpenFile(temporaryPath, FileAccess.Write, FileShare.None))
            {
                file.Write(Encoding.UTF8.GetBytes(text));
                Disk.Flush(file.SafeFileHandle);
            }
            File.Move(temporaryPath, path, overwrite: true);
        }
        finally
        {
            File.Delete(temporaryPath);
        }
    }

    /// <summary>Opens a file without a buffer. If the file doesn't exist, it is created, and other users of the computer can't read it.</summary>
    internal static FileStream OpenFile(string path, FileAccess access, FileShare share)
    {
        var options = new FileStreamOptions { Mode = FileMode.OpenOrCreate, Access = access, Share = share, BufferSize = 0 };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = PrivateFileMode;
        return new FileStream(path, options);
    }

    public void Dispose()
    {
        Preferences.SaveChanges();
        _journal.Dispose();
        if (_isTemporary && Directory.Exists(Home))
            Directory.Delete(Home, recursive: true);
    }
}
