using System.Globalization;
using System.Numerics;
using Morvane.Base;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>How a program wants its engine.</summary>
public sealed record AppOptions
{
    public required string Name { get; init; }

    /// <summary>
    /// The folder that holds all that this program keeps. If not given, the system's usual place for a program of this name, or,
    /// with a steady clock, a fresh one that goes with the program.
    /// </summary>
    public string? Home { get; init; }

    /// <summary>
    /// Bring what an older version has kept into the form of this one, in their order: a version that keeps something in another way adds a
    /// step to the end. A folder that has gone through more steps than these belongs to a newer version, and is left alone.
    /// </summary>
    public IReadOnlyList<Action<Storage>> HomeSteps { get; init; } = [];
    public int? Seed { get; init; }

    /// <summary>No window: frames come from the caller, wall time starts here and follows them.</summary>
    public DateTime? SteadyClock { get; init; }

    /// <summary>What the program was started with.</summary>
    public IReadOnlyList<string> Arguments { get; init; } = [];

    /// <summary>An ICO file beside the program: its window shows it.</summary>
    public string? Icon { get; init; }

    /// <summary>What links begin with that open this program, as in "type:…".</summary>
    public string? LinkType { get; init; }

    /// <summary>The user's language and country; the system's if not given.</summary>
    public CultureInfo? Language { get; init; }

    /// <summary>The design's width on narrow windows, its height on broad ones.</summary>
    public (float Width, float Height) Canvas { get; init; } = (1242, 2208);

    /// <summary>The sheet that screens are drawn on: places given while building are places on it.</summary>
    public (float Width, float Height) Design { get; init; } = (1242, 2688);

    /// <summary>Back to front; unnamed things are in the first.</summary>
    public IReadOnlyList<string> Layers { get; init; } = ["Default"];

    /// <summary>Shared with the programs that ran before this one in the same process.</summary>
    public SharedPages? Pages { get; init; }
}

/// <summary>One running program: its time, its scenes, and all that they can use. Nothing in the engine is static.</summary>
public sealed class App : IDisposable
{
    public const float FixedStep = 0.02f;
    private readonly List<Action> _backTakers = [];
    private int _lastId;
    private float _fixedRest;

    public App(AppOptions options)
    {
        MachineMemory.ReturnLargeBlocks();
        Options = options;
        Device = new Device(this);
        // Texts that the program keeps must not depend on the user's country; the device remembers it.
        CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
        Clock = new Clock(options.SteadyClock);
        Random = new RandomSource(options.Seed ?? Environment.TickCount);
        Jobs = new Jobs(this);
        Storage = new Storage(this);
        Content = new Content(this);
        Http = new Http(this);
        Layouts = new Layouts(this);
        Loop = new BehaviourLoop(this);
        Tasks = new Tasks(this);
        Tweens = new Tweens(this);
        Camera = new Camera(this);
        Scenes = new Scenes(this);
        Drawing = new DrawList(this);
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
    public Layouts Layouts { get; }
    public Fonts Fonts { get; } = new();
    public DrawList Drawing { get; }
    public Tasks Tasks { get; }
    public Tweens Tweens { get; }
    internal BehaviourLoop Loop { get; }

    /// <summary>The signals to which its parts have listened.</summary>
    internal HashSet<Signals> Heard { get; } = [];

    /// <summary>Those that are enabled, the newest last.</summary>
    internal List<Button> MainButtons { get; } = [];

    /// <summary>Makes a button of a thing. A program whose buttons have something in common sets it before its first scene.</summary>
    public Func<SceneObject, Button> MakeButton { get; set; } = static face => face.Add(new Button());

    /// <summary>None in a test.</summary>
    public IWindow? Window { get; internal set; }

    /// <summary>Stops frames, tasks and tweens as a whole; drawing and input go on.</summary>
    public bool Paused { get; set; }

    /// <summary>Called in each frame of a pause with its seconds, for what goes on all the same.</summary>
    public event Action<float>? PausedStep;

    /// <summary>In the background: minimised on a desktop.</summary>
    public bool InBackground { get; private set; }

    /// <summary>The player may look at it: it is not in the background, and no other window is in use.</summary>
    public bool IsWatched => !InBackground && Window is not { Behind: true };

    /// <summary>
    /// The player uses another window, and this system doesn't tell whether that hides this one: frames go on, but what costs the player time,
    /// or plays for him, should rest. <see cref="IAppEvents"/> tells when it begins and ends.
    /// </summary>
    public bool Unattended { get; private set; }

    /// <summary>Called now and then in the background, where no frames come, for who waits for a time of day.</summary>
    public event Action? Away;

    /// <summary>Asks the program to end after this frame.</summary>
    public bool QuitAsked { get; private set; }

    /// <summary>Something threw where the game could go on without it.</summary>
    public event Action<Exception>? Failed;

    /// <summary>Something threw, and the program ends: the last chance to write it down.</summary>
    public event Action<Exception>? Crashed;

    /// <summary>Starts the program once more, as soon as this process has ended. None where the program doesn't run by itself.</summary>
    public Action? StartAnew { get; set; }

    /// <summary>Escape, which is the back key of a phone.</summary>
    public event Action? BackPressed;

    /// <summary>The user has started the program again, with these arguments. This one goes on and has come to the front.</summary>
    public event Action<IReadOnlyList<string>>? StartedAgain;

    /// <summary>The window is being closed.</summary>
    public event Action<Closing>? Closing;

    internal int NextId() => ++_lastId;

    /// <summary>Its place from back to front; no name is the hindmost.</summary>
    public int LayerIndex(string? name)
    {
        if (name is null)
            return 0;
        for (var i = 0; i < Options.Layers.Count; i++)
            if (Options.Layers[i] == name)
                return i;
        throw new ArgumentException($"No sorting layer is named {name}");
    }

    /// <summary>One frame.</summary>
    public void Step(float seconds)
    {
        if (Options.SteadyClock is not null)
            Jobs.WaitForAll();
        Jobs.Deliver();
        Audio.Step(seconds);
        Pointer.Step(seconds);
        if (Paused)
            PausedStep?.Invoke(seconds);
        else
            Advance(seconds);
        Storage.Commit();
    }

    private void Advance(float seconds)
    {
        Clock.Advance(seconds);
        Loop.Begin();
        Scenes.Step();
        _fixedRest = Math.Min(_fixedRest + seconds, 0.25f);
        for (; _fixedRest >= FixedStep; _fixedRest -= FixedStep)
        {
            Clock.FixedSteps++;
            Loop.FixedUpdate(FixedStep);
            Tasks.FixedUpdate();
        }
        Loop.Update(seconds);
        // A task that waits as long as a tween takes must find the tween at its end.
        Tweens.Update(seconds);
        Tasks.Update();
        Tweens.Begin();
        Loop.LateUpdate();
    }

    /// <summary>Draws what the camera sees now.</summary>
    /// <returns>One number for all of it: the same picture has the same.</returns>
    public ulong Draw(SKCanvas canvas) => Drawing.Draw(canvas);

    /// <summary>What a window of this size would show now; without a size, one like the camera's.</summary>
    public SKImage Picture(int width = 0, int height = 0)
    {
        var screen = Camera.Screen;
        if (width > 0 && height > 0)
            Camera.Screen = new Vector2(width, height);
        try
        {
            var info = new SKImageInfo((int)Camera.Screen.X, (int)Camera.Screen.Y);
            using var surface = SKSurface.Create(info);
            Draw(surface.Canvas);
            return surface.Snapshot();
        }
        finally
        {
            Camera.Screen = screen;
        }
    }

    public void PressBack()
    {
        if (TextInput.Active)
            TextInput.Press(EditKey.Escape);
        else if (_backTakers.Count > 0)
            _backTakers[^1]();
        else
            BackPressed?.Invoke();
    }

    /// <summary>Enter or Space goes down: it presses the main button of what lies on top, as a finger would.</summary>
    public void PressMain()
    {
        if (TextInput.Active)
            return;
        for (var i = MainButtons.Count - 1; i >= 0; i--)
            // Of many alike in a list, none is what the screen is about.
            if (MainButtons[i].Usable && MainButtons[i].Object.GetInParents<ScrollView>() is null && Pointer.PressByKey(MainButtons[i].Object))
                return;
    }

    public void ReleaseMain() => Pointer.ReleaseKey();

    /// <summary>Until it leaves it, the newest taker alone hears of the back key: an open menu closes before its screen.</summary>
    public void TakeBack(Action taker) => _backTakers.Add(taker);
    public void LeaveBack(Action taker) => _backTakers.Remove(taker);

    public void StartAgain(IReadOnlyList<string> arguments) => StartedAgain?.Invoke(arguments);

    public void SetBackground(bool background)
    {
        if (InBackground == background)
            return;
        InBackground = background;
        Audio.SetBackground(background);
        if (background)
        {
            Loop.Paused();
            // No frame follows that would save it, and the program may never come back.
            Storage.Commit();
        }
        else
            Loop.Resumed();
    }

    public void SetUnattended(bool unattended)
    {
        if (Unattended == unattended)
            return;
        Unattended = unattended;
        Loop.Unattended(unattended);
    }

    /// <summary>For whoever runs the frames: some time has passed in the background.</summary>
    public void StayAway()
    {
        try
        {
            Away?.Invoke();
        }
        catch (Exception error)
        {
            Report(error);
        }
    }

    /// <summary>As the window's close button does.</summary>
    public void Close()
    {
        var closing = new Closing();
        Closing?.Invoke(closing);
        if (!closing.Held)
            Quit();
    }

    public void Quit() => QuitAsked = true;

    /// <summary>For whoever runs the frames, when one has thrown and none will follow.</summary>
    public void ReportCrash(Exception error) => Crashed?.Invoke(error);

    public void Report(Exception error)
    {
        if (Failed is null)
            Console.Error.WriteLine(error);
        else
            Failed(error);
    }

    public void Dispose()
    {
        Loop.Quitting();
        Tasks.KillAll();
        Scenes.ClearAll();
        foreach (var signal in Heard)
            signal.Forget(this);
        Audio.Dispose();
        Fonts.Dispose();
        Window?.Dispose();
        Http.Dispose();
        Content.Dispose();
        Storage.Dispose();
    }
}
