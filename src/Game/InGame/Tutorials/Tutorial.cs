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

    /// <summary>While the player is on the screen with the explained element. That screen has to call <c>Tutorials.Show</c>.</summary>
    ExplainedScreen,
}

/// <summary>How the speech bubble of a tutorial points at the explained element.</summary>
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
/// Number under which the game saves that the player has seen the tutorial. For <see cref="TutorialMoment.LevelStart"/>,
/// it is also the number of the level that has started, and for <see cref="TutorialMoment.Result"/>, that of the next level.
/// </param>
public sealed record Tutorial(int Id, TutorialMoment Moment)
{
    /// <summary>Localisation key of the text. Words in colour tags are highlighted.</summary>
    public string Text { get; init; } = "";

    /// <summary>Screen that the explained element opens. The tutorial is skipped if the game doesn't have that screen.</summary>
    public E_ScreenName TargetScreen { get; init; }

    /// <summary>Additional condition for showing the tutorial to players who haven't seen it yet.</summary>
    public Func<bool> IsDue { get; init; } = static () => true;

    /// <summary>Finds the explained element. Returns null if the element isn't visible now. Not used if <c>Tutorials.Show</c> gets the element.</summary>
    public Func<UIRect?> FindElement { get; init; } = static () => null;

    public TutorialPointer Pointer { get; init; }

    /// <summary>Whether the speech bubble has a "Got it" button, so that the player can close the tutorial without using the explained element.</summary>
    public bool HasConfirmButton { get; init; }

    /// <summary>Whether the tutorial is a window, without a speech bubble and an explained element.</summary>
    public bool IsWindow { get; init; }

    /// <summary>If set, there is no tutorial. Instead, this task waits for an offer of the shop, and opens the offer's screen.</summary>
    public Func<IEnumerator<Wait>>? OpenOfferRoutine { get; init; }

    /// <summary>Called with true before the tutorial is shown, and with false when it is closed.</summary>
    public Action<bool>? Shown { get; init; }

    /// <summary>Called if the player closes the tutorial without using the explained element.</summary>
    public Action? Dismissed { get; init; }
}
