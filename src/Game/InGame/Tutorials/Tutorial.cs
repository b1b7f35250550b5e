namespace Morvane.Game;

/// <summary>When a tutorial can appear.</summary>
public enum TutorialMoment
{
    /// <summary>After the intro of a new level, but not of a resumed one.</summary>
    LevelStart,

    /// <summary>After the results of a won level.</summary>
    Result,

    /// <summary>When the buttons of the dashboard have appeared.</summary>
    Home,

    /// <summary>When a screen calls <c>Tutorials.Show</c> to explain one of its own elements.</summary>
    OnRequest,
}

/// <summary>How a tutorial's speech bubble points at the element that the tutorial explains.</summary>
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
/// Id under which the game records that the player has seen the tutorial. For <see cref="TutorialMoment.LevelStart"/>,
/// it is the number of the level that has started. For <see cref="TutorialMoment.Result"/>, it is the number of the next level.
/// </param>
public sealed record Tutorial(int Id, TutorialMoment Moment)
{
    /// <summary>Localisation key of the text. Words in colour tags are highlighted.</summary>
    public string Text { get; init; } = "";

    /// <summary>Screen that the element opens when it is pressed. The tutorial is skipped if the game doesn't have that screen.</summary>
    public E_ScreenName TargetScreen { get; init; }

    /// <summary>Additional condition for showing the tutorial to players who haven't seen it yet.</summary>
    public Func<bool> IsDue { get; init; } = static () => true;

    /// <summary>Finds the element that the tutorial explains; null if it isn't visible. Not used if <c>Tutorials.Show</c> is called with an element.</summary>
    public Func<UIRect?> FindElement { get; init; } = static () => null;

    public TutorialPointer Pointer { get; init; }

    /// <summary>Whether the speech bubble has a "Got it" button, so that the player can close the tutorial without pressing the element.</summary>
    public bool HasConfirmButton { get; init; }

    /// <summary>Whether to open the window with the <see cref="WelcomeGift"/> instead of a speech bubble.</summary>
    public bool OpensWelcomeGift { get; init; }

    /// <summary>Task that opens an offer for new players instead of a tutorial, once the server has sent the offer. Null for all other tutorials.</summary>
    public Func<IEnumerator<Wait>>? OpenOfferRoutine { get; init; }

    /// <summary>Called with true before the tutorial is shown, and with false when it is closed.</summary>
    public Action<bool>? VisibilityChanged { get; init; }

    /// <summary>Called if the player closes the tutorial without pressing the element that it explains.</summary>
    public Action? Dismissed { get; init; }
}
