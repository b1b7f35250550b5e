namespace Morvane.Game;

/// <summary>Moments at which the game checks whether a tutorial is due.</summary>
public enum TutorialMoment
{
    /// <summary>A level is loaded, and the player hasn't picked a tile yet.</summary>
    LevelStart,

    /// <summary>The results of a level have been shown.</summary>
    Result,

    /// <summary>The buttons of the dashboard appear.</summary>
    Home,

    /// <summary>The screen that the tutorial explains is open. That screen shows the tutorial itself.</summary>
    ExplainedScreen,
}

/// <summary>How the bubble points at the element that it explains.</summary>
public enum TutorialPointer
{
    /// <summary>The bubble is above or below the element, and points at it with an arrow.</summary>
    Arrow,

    /// <summary>The bubble is above a large button, and points at it with its tail.</summary>
    Tail,

    /// <summary>The bubble is beside the element, and points at it with its tail. Used for the buttons in the side columns.</summary>
    SidewaysTail,
}

/// <summary>
/// Tutorial that explains an element of the interface once. The rest of the screen is dimmed,
/// but the element can be pressed. If the element isn't visible, the tutorial is shown later.
/// </summary>
/// <param name="Id">
/// Number under which the game saves that the player has seen the tutorial. For <see cref="TutorialMoment.LevelStart"/>
/// and <see cref="TutorialMoment.Result"/>, it is also the number of the level that starts now or next.
/// </param>
public sealed record Tutorial(int Id, TutorialMoment Moment)
{
    /// <summary>Localisation key of the text. Words in colour tags are highlighted.</summary>
    public string Text { get; init; } = "";

    /// <summary>Screen that the explained element opens. The tutorial is skipped if the game doesn't have that screen.</summary>
    public E_ScreenName TargetScreen { get; init; }

    /// <summary>Additional condition for showing the tutorial to players who haven't seen it yet.</summary>
    public Func<bool> IsDue { get; init; } = static () => true;

    /// <summary>Finds the explained element. Returns null if the element isn't visible now. Not used if the caller passes the element.</summary>
    public Func<UIRect?> FindElement { get; init; } = static () => null;

    public TutorialPointer Pointer { get; init; }

    /// <summary>Whether the bubble has a button that closes the tutorial without pressing the element.</summary>
    public bool HasGotItButton { get; init; }

    /// <summary>Whether the tutorial is a window of its own that doesn't explain an element.</summary>
    public bool IsWindow { get; init; }

    /// <summary>If set, this opens the screen of an offer instead of a tutorial, as soon as the offer is available.</summary>
    public Func<IEnumerator<Wait>>? OfferRoutine { get; init; }

    /// <summary>Called with true before the tutorial is shown, and with false when it is closed.</summary>
    public Action<bool>? Shown { get; init; }

    /// <summary>Called if the player closes the tutorial without pressing the element.</summary>
    public Action? Dismissed { get; init; }
}
