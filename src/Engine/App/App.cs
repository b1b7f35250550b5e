using System.Globalization;
using System.Numerics;
using Morvane.Base;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Startup options of a program.</summary>
public sealed record AppOptions
{
    public required string Name { get; init; }

    /// <summary>
    /// Folder for all data of the program. Null uses the default folder for application data. With <see cref="SimulatedStartTime"/>, null uses a
    /// temporary folder, which is deleted when the program ends.
    /// </summary>
    public string? Home { get; init; }

    /// <summary>
    /// Migrations that update the home folder to the current storage format, oldest first. Append one whenever the format changes. If the folder has
    /// been through more migrations than are listed here, a newer version has used it, and the program refuses to start.
    /// </summary>
    /// <remarks>
    /// Before adding the first migration, change when migrations run. At present, the constructor of <see cref="App"/> runs them, and throws a
    /// <see cref="HomeFolderInUseException"/> if an instance that hasn't migrated the folder, e.g. an older version, is still running.
    /// <see cref="DesktopHost"/> only handles this exception later, when opening the window. So the new instance would show an error message instead of
    /// bringing the running instance's window to the front.
    /// </remarks>
    public IReadOnlyList<Action<Storage>> Migrations { get; init; } = [];
    public int? Seed { get; init; }

    /// <summary>
    /// Initial date and time of a reproducible run, e.g. in a test. Such a run has no window: the caller runs each frame, and only frames advance
    /// the time. Null uses the computer's clock.
    /// </summary>
    public DateTime? SimulatedStartTime { get; init; }

    /// <summary>Command line arguments.</summary>
    public IReadOnlyList<string> Arguments { get; init; } = [];

    /// <summary>Name of an ICO file in the program's folder, which becomes the window's icon.</summary>
    public string? IconFileName { get; init; }

    /// <summary>URL scheme of links that open this program: "example" for links such as "example:…".</summary>
    public string? LinkScheme { get; init; }

    /// <summary>
    /// The user's language and country. Null uses the system's settings or, in a reproducible run (see <see cref="SimulatedStartTime"/>), the
    /// invariant culture.
    /// </summary>
    public CultureInfo? Language { get; init; }

    /// <summary>
    /// Minimum size of the canvas in design units. The canvas has exactly this width in narrow windows, and exactly this height in wide ones.
    /// </summary>
    public (float Width, float Height) MinCanvasSize { get; init; } = (1242, 2208);

    /// <summary>Size of the canvas for which the screens are designed. Positions in the code that builds a screen refer to this size.</summary>
    public (float Width, float Height) DesignSize { get; init; } = (1242, 2688);

    /// <summary>Names of the sorting layers, from back to front. The first layer is the default.</summary>
    public IReadOnlyList<string> Layers { get; init; } = ["Default"];

    /// <summary>Cache of decoded pictures that several instances of <see cref="App"/> in one process share, e.g. in tests. Usually null.</summary>
    public SharedImageCache? ImageCache { get; init; }
}

/// <summary>
/// A running program with its clock, its scenes and all services of the engine. No service is static, so one process can run several apps.
/// </summary>
public sealed class App : IDisposable
{
    public const float FixedStepSeconds = 0.02f;
    private readonly List<Action> _backHandlers = [];
    private int _lastObjectId;
    private float _secondsSinceFixedStep;

    public App(AppOptions options)
    {
        ProcessMemory.ConfigureAllocator();
        Options = options;
        Device = new Device(this);
        // Numbers and dates in saved files must not depend on the user's country.
        CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
        Clock = new Clock(options.SimulatedStartTime);
        Random = new RandomSource(options.Seed ?? Environment.TickCount);
        Jobs = new Jobs(this);
        Storage = new Storage(this);
        Content = new Content(this);
        Http = new Http(this);
        LayoutQueue = new LayoutQueue(this);
        Loop = new BehaviourLoop(this);
        Tasks = new Tasks(this);
        Tweens = new Tweens(this);
        Camera = new Camera(this);
        Scenes = new Scenes(this);
        DrawList = new DrawList(this);
        Pointer = new Pointer(this);
        Scroller = new Scroller(Pointer);
        Audio = new Audio(this);
    }

    public AppOptions Options { get; }
    public Device Device { get; }
    public Clock Clock { get; }
    public RandomSource Random { get; }
    public Jobs Jobs { get; }
    public Storage Storage { get; }
    public Files Files => Storage.Files;
    public Preferences Preferences => Storage.Preferences;
    public Secrets Secrets => Storage.Secrets;
    public Content Content { get; }
    public Http Http { get; }
    public Scenes Scenes { get; }
    public Camera Camera { get; }
    public Pointer Pointer { get; }
    public Scroller Scroller { get; }
    public Audio Audio { get; }
    public TextInput TextInput { get; } = new();
    public LayoutQueue LayoutQueue { get; }
    public Fonts Fonts { get; } = new();
    public DrawList DrawList { get; }
    public Tasks Tasks { get; }
    public Tweens Tweens { get; }
    internal BehaviourLoop Loop { get; }

    /// <summary>Signals to which this program has added listeners. The listeners are removed when the program ends.</summary>
    internal HashSet<SignalBase> SignalsWithListeners { get; } = [];

    /// <summary>Enabled buttons with <see cref="Button.IsMain"/>, in the order in which they were enabled.</summary>
    internal List<Button> MainButtons { get; } = [];

    /// <summary>Adds a button to an object. To use a custom button class everywhere, replace this before the first scene is loaded.</summary>
    public Func<SceneObject, Button> ButtonFactory { get; set; } = static sceneObject => sceneObject.Add(new Button());

    /// <summary>The program's window. Null if the program runs without one, e.g. in a test.</summary>
    public IWindow? Window { get; internal set; }

    /// <summary>Stops all updates, tasks and tweens. Drawing and input continue.</summary>
    public bool Paused { get; set; }

    /// <summary>
    /// Raised in each frame while the program is <see cref="Paused"/>, with the length of the frame in seconds. For code that must keep running.
    /// </summary>
    public event Action<float>? UpdatingWhilePaused;

    /// <summary>True while the window is minimised or otherwise invisible.</summary>
    public bool IsInBackground { get; private set; }

    /// <summary>True while the window is visible and the player isn't using another window.</summary>
    public bool HasFocus => !IsInBackground && Window is not { IsUnfocused: true };

    /// <summary>
    /// On Wayland, true while the player uses another window. The program's window may then be minimised, which Wayland doesn't report. So music and
    /// time limits should pause, even though frames may continue. Changes are reported by <see cref="IAppEvents.OnAppUnattendedChanged"/>.
    /// </summary>
    public bool IsUnattended { get; private set; }

    /// <summary>
    /// Raised regularly while the program is in the background, as no frames run then. For code that must act at a certain time of day.
    /// </summary>
    public event Action? TickingInBackground;

    /// <summary>True if the program must end after this frame.</summary>
    public bool QuitRequested { get; private set; }

    /// <summary>Raised after an exception that doesn't end the program.</summary>
    public event Action<Exception>? Failed;

    /// <summary>Raised when an exception ends the program. This is the last chance to log it.</summary>
    public event Action<Exception>? Crashed;

    /// <summary>
    /// Restarts the program in a new process, which waits until this one has ended. Null if the program can't be restarted, e.g. in a test.
    /// </summary>
    public Action? RestartProcess { get; set; }

    /// <summary>
    /// Raised when the back key (Escape) is pressed, unless a text field or a handler added by <see cref="AddBackHandler"/> handles the key.
    /// </summary>
    public event Action? BackPressed;

    /// <summary>
    /// Raised when the user starts the program a second time, with the command line arguments of that start. This instance keeps running, and its
    /// window has been brought to the front.
    /// </summary>
    public event Action<IReadOnlyList<string>>? SecondInstanceStarted;

    /// <summary>Raised when the player closes the window.</summary>
    public event Action<ClosingEventArgs>? Closing;

    internal int CreateId() => ++_lastObjectId;

    /// <summary>Index of a sorting layer, counted from the back. Null means the back layer.</summary>
    public int GetLayerIndex(string? name)
    {
        if (name is null)
            return 0;
        for (var i = 0; i < Options.Layers.Count; i++)
            if (Options.Layers[i] == name)
                return i;
        throw new ArgumentException($"There is no sorting layer {name}. Add it to AppOptions.Layers");
    }

    public void Step(float seconds)
    {
        if (Options.SimulatedStartTime is not null)
            Jobs.WaitForAll();
        Jobs.RunCallbacks();
        Audio.Step(seconds);
        Pointer.Update(seconds);
        if (Paused)
            UpdatingWhilePaused?.Invoke(seconds);
        else
            UpdateGame(seconds);
        Storage.Commit();
    }

    private void UpdateGame(float seconds)
    {
        Clock.Advance(seconds);
        Loop.RemoveStaleEntries();
        Scenes.ProcessPendingOperations();
        _secondsSinceFixedStep = Math.Min(_secondsSinceFixedStep + seconds, 0.25f);
        for (; _secondsSinceFixedStep >= FixedStepSeconds; _secondsSinceFixedStep -= FixedStepSeconds)
        {
            Clock.FixedStepCount++;
            Loop.FixedUpdate(FixedStepSeconds);
            Tasks.FixedUpdate();
        }
        Loop.Update(seconds);
        // Update tweens before tasks. A task that waits for the duration of a tween expects the tween to be finished afterwards.
        Tweens.Update(seconds);
        Tasks.Update();
        Tweens.ApplyStartValues();
        Loop.LateUpdate();
    }

    /// <summary>Draws the current frame.</summary>
    /// <returns>Hash of everything drawn. Two frames with the same hash look the same.</returns>
    public ulong Draw(SKCanvas canvas) => DrawList.DrawAndHash(canvas);

    /// <summary>
    /// Renders the current frame as it would look in a window with the given size in pixels. By default, the camera's current size is used.
    /// </summary>
    public SKImage RenderToImage(int width = 0, int height = 0)
    {
        var previousScreenSize = Camera.ScreenSize;
        if (width > 0 && height > 0)
            Camera.ScreenSize = new Vector2(width, height);
        try
        {
            var info = new SKImageInfo((int)Camera.ScreenSize.X, (int)Camera.ScreenSize.Y);
            using var surface = SKSurface.Create(info);
            Draw(surface.Canvas);
            return surface.Snapshot();
        }
        finally
        {
            Camera.ScreenSize = previousScreenSize;
        }
    }

    public void PressBack()
    {
        if (TextInput.Active)
            TextInput.PressKey(EditKey.Escape);
        else if (_backHandlers.Count > 0)
            _backHandlers[^1]();
        else
            BackPressed?.Invoke();
    }

    /// <summary>Presses the main button of the topmost screen (see <see cref="Button.IsMain"/>). Called when Enter or Space is pressed.</summary>
    public void PressMainButton()
    {
        if (TextInput.Active)
            return;
        for (var i = MainButtons.Count - 1; i >= 0; i--)
            // Skip buttons in scrolling lists. Such a list has many similar buttons, none of which is the main one.
            if (MainButtons[i].IsUsable && MainButtons[i].Object.GetBehaviourInParents<ScrollView>() is null
                && Pointer.BeginKeyboardPress(MainButtons[i].Object))
                return;
    }

    /// <summary>Releases the button that <see cref="PressMainButton"/> has pressed. Called when the key is released.</summary>
    public void ReleaseMainButton() => Pointer.EndKeyboardPress();

    /// <summary>
    /// Adds a handler for the back key. Only the handler that was added last is called, so that the key first closes an open menu, and then the
    /// screen below.
    /// </summary>
    public void AddBackHandler(Action handler) => _backHandlers.Add(handler);
    public void RemoveBackHandler(Action handler) => _backHandlers.Remove(handler);

    public void RaiseSecondInstanceStarted(IReadOnlyList<string> arguments) => SecondInstanceStarted?.Invoke(arguments);

    /// <summary>
    /// Switches the program to the background or back. Must be called when its window becomes invisible, and when the window is visible again. Doesn't
    /// change <see cref="Paused"/>: the caller must run no frames in the background.
    /// </summary>
    public void SetBackground(bool isInBackground)
    {
        if (IsInBackground == isInBackground)
            return;
        IsInBackground = isInBackground;
        Audio.SetBackground(isInBackground);
        if (isInBackground)
        {
            Loop.NotifyAppPaused();
            // Save now: no frames run in the background, and the program may be ended before it returns to the foreground.
            Storage.Commit();
        }
        else
            Loop.NotifyAppResumed();
    }

    /// <summary>Sets <see cref="IsUnattended"/>, and notifies all behaviours of a change.</summary>
    public void SetUnattended(bool isUnattended)
    {
        if (IsUnattended == isUnattended)
            return;
        IsUnattended = isUnattended;
        Loop.NotifyAppUnattendedChanged(isUnattended);
    }

    /// <summary>Raises <see cref="TickingInBackground"/>. Must be called regularly while the program is in the background.</summary>
    public void TickInBackground()
    {
        try
        {
            TickingInBackground?.Invoke();
        }
        catch (Exception error)
        {
            ReportError(error);
        }
    }

    /// <summary>Ends the program like the window's close button: a handler of <see cref="Closing"/> can prevent it.</summary>
    public void Close()
    {
        var closing = new ClosingEventArgs();
        Closing?.Invoke(closing);
        if (!closing.IsCancelled)
            Quit();
    }

    public void Quit() => QuitRequested = true;

    /// <summary>Must be called when an exception ends the program.</summary>
    public void ReportCrash(Exception error) => Crashed?.Invoke(error);

    public void ReportError(Exception error)
    {
        if (Failed is null)
            Console.Error.WriteLine(error);
        else
            Failed(error);
    }

    public void Dispose()
    {
        Loop.NotifyAppQuitting();
        Tasks.KillAll();
        Scenes.DestroyAll();
        foreach (var signal in SignalsWithListeners)
            signal.RemoveListeners(this);
        Audio.Dispose();
        Fonts.Dispose();
        Window?.Dispose();
        Http.Dispose();
        Content.Dispose();
        Storage.Dispose();
    }
}
