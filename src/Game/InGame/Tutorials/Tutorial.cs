namespace Morvane.Game;

/// <summary>When the game looks whether a tutorial is due.</summary>
public enum TutorialMoment
{
    /// <summary>A level lies there, before the first move.</summary>
    LevelStart,

    /// <summary>The results of a level have been shown.</summary>
    Result,

    /// <summary>The buttons of the dashboard stand.</summary>
    Home,

    /// <summary>The screen that it explains asks for it.</summary>
    OnItsScreen,
}

/// <summary>How the bubble shows what it speaks of.</summary>
public enum TutorialPointer
{
    /// <summary>By an arrow, from below or from above.</summary>
    Arrow,

    /// <summary>It stands above a large button and grows out of it.</summary>
    Tail,

    /// <summary>The same beside a button of the side columns.</summary>
    SidewaysTail,
}

/// <summary>
/// Something that is explained once, at its moment. A veil covers all but the thing that it speaks of, which can be pressed. Where
/// that does not stand, the tutorial waits.
/// </summary>
/// <param name="Id">
/// By which the game remembers that it was seen. Those of a <see cref="TutorialMoment.LevelStart"/> or a <see cref="TutorialMoment.Result"/>
/// bear the number of the level that begins or is next.
/// </param>
public sealed record Tutorial(int Id, TutorialMoment Moment)
{
    /// <summary>The key of its text. The words in colour tags are highlighted.</summary>
    public string Text { get; init; } = "";

    /// <summary>What it leads to: without that screen there is nothing to explain.</summary>
    public E_ScreenName LeadsTo { get; init; }

    /// <summary>What else has to hold, besides that the player has not seen it.</summary>
    public Func<bool> IsDue { get; init; } = static () => true;

    /// <summary>The thing that it speaks of, if that stands on the screen now. Screens that ask for a tutorial name it themselves.</summary>
    public Func<UIRect?> Lifted { get; init; } = static () => null;

    public TutorialPointer Pointer { get; init; }

    /// <summary>There is a button to leave it by, for who does not want to press the thing now.</summary>
    public bool HasGotIt { get; init; }

    /// <summary>It is a window of its own, and speaks of nothing on the screen.</summary>
    public bool IsWindow { get; init; }

    /// <summary>Another screen opens instead, as soon as there is what it offers; the routine tells whether there is.</summary>
    public Func<IEnumerator<Wait>>? Offer { get; init; }

    /// <summary>It is about to be shown, or has just been left.</summary>
    public Action<bool>? Shown { get; init; }

    /// <summary>The player has left it without pressing the thing.</summary>
    public Action? Left { get; init; }
}
