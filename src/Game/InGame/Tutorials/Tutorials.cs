namespace Morvane.Game;

/// <summary>Shows tutorials when they are due, one at a time.</summary>
public static class Tutorials
{
    /// <summary>Seconds until all buttons of the dashboard have appeared.</summary>
    private const float ButtonAnimationDuration = 0.3f;

    /// <summary>Seconds in which a new crown sparkles after it has arrived at the portrait.</summary>
    private const float CrownArrivalDuration = 0.5f;

    /// <summary>All tutorials in order of priority. Set when the game starts.</summary>
    public static Tutorial[] All { get; set; } = [];

    private static TutorialScreenController? Screen => ScreensManager.Instance?.FindOrCreate(E_ScreenName.Tutorial) as TutorialScreenController;

    /// <summary>True if a tutorial is due after the results of a level. No other window may open before that tutorial.</summary>
    public static bool MustWaitUntilResultAnimationsFinishes
    {
        get
        {
            if (FindDueTutorial(TutorialMoment.Result, Progress.CurrentlyPlayingLevel) is not null)
                return true;
            // The buttons of live events appear after the results, and may need an explanation then.
            var events = SocialEventsManager.Instance;
            if (events.IsEventDisplaying(E_SocialEvent.zenEvent) && IsDue(TutorialSO.ZenEvent))
                return true;
            var isTournamentAvailable = events.IsEventDisplaying(E_SocialEvent.goldenTileTournament) && APIManager.IsConnected;
            return isTournamentAvailable && (IsDue(TutorialSO.GoldenTileTournament) || IsDue(TutorialSO.TournamentRank));
        }
    }

    /// <summary>Shows the tutorial or offer that is due at the start of a level.</summary>
    /// <returns>Whether a tutorial or an offer was started.</returns>
    public static bool TryTriggerTutorialOnStart(int level) => TryShowDueTutorial(TutorialMoment.LevelStart, level);

    /// <summary>Shows the tutorial or offer that is due after the results of a level.</summary>
    /// <param name="level">Number of the next level.</param>
    /// <returns>Whether a tutorial or an offer was started.</returns>
    public static bool TryTriggerTutorialOnResultFinal(int level) => TryShowDueTutorial(TutorialMoment.Result, level);

    private static bool TryShowDueTutorial(TutorialMoment moment, int level)
    {
        var tutorial = FindDueTutorial(moment, level);
        return tutorial is not null && TryOpen(tutorial);
    }

    /// <summary>Shows the tutorial that is due for one of the buttons on the dashboard.</summary>
    public static void CheckForDashboardButtonTutorial()
    {
        if (!CanInterruptPlayer)
            return;
        var tutorial = Array.Find(All, row => row.Moment == TutorialMoment.Home && IsDue(row) && row.FindElement() is not null);
        DataStores.Tutorials.ATutorialWillBeShown = tutorial is not null;
        if (tutorial is null)
            return;
        MorvaneGame.App.Tasks.Run(C_ShowTutorialAfterButtonAnimation(tutorial), tag: nameof(C_ShowTutorialAfterButtonAnimation),
            runWhile: static () => GameManager.CurrentGameState is E_CurrentGameState.dashboard or E_CurrentGameState.game_result_final);
    }

    private static IEnumerator<Wait> C_ShowTutorialAfterButtonAnimation(Tutorial tutorial)
    {
        try
        {
            yield return Wait.Seconds(ButtonAnimationDuration);
            // The tutorial darkens the screen. Let the player see how a new crown arrives at the portrait.
            if (ProfilePortrait.IsCrownFlying)
            {
                // Meanwhile, the player must not start a level: it wouldn't count for an event that the tutorial hasn't explained yet.
                using var hold = ButtonLock.Hold("crown");
                yield return Wait.Until(static () => !ProfilePortrait.IsCrownFlying);
                yield return Wait.Seconds(CrownArrivalDuration);
            }
        }
        finally
        {
            // Reset this even if the player leaves the dashboard during the wait. Otherwise, no window could open automatically on the dashboard.
            DataStores.Tutorials.ATutorialWillBeShown = false;
        }
        TryOpen(tutorial);
    }

    /// <summary>
    /// Shows a tutorial, unless the player has already seen it. Example: <c>Tutorials.Show(TutorialSO.AskForHelp, button.Rect)</c>.
    /// </summary>
    /// <param name="element">The element to explain, if <see cref="Tutorial.FindElement"/> doesn't find it.</param>
    public static bool Show(int id, UIRect? element = null) => IsDue(id) && TryOpen(GetTutorial(id), element);

    /// <summary>
    /// Shows a tutorial, even if the player has already seen it. Does nothing if its element isn't visible, or another window is open.
    /// </summary>
    /// <returns>False if the tutorial couldn't open. Always true for offers, which only open later, if at all.</returns>
    internal static bool TryOpen(Tutorial tutorial, UIRect? element = null)
    {
        if (tutorial.OpenOfferRoutine is not null)
        {
            MorvaneGame.App.Tasks.Run(tutorial.OpenOfferRoutine());
            return true;
        }
        // Don't interrupt the player while a screen is open, unless the tutorial explains this screen.
        if (tutorial.Moment != TutorialMoment.OnRequest && !CanInterruptPlayer)
            return false;
        element ??= tutorial.FindElement();
        var needsElement = !tutorial.OpensWelcomeGift;
        if (Screen is not { tutorialId: 0 } screen || (needsElement && element is null))
        {
            Log.Debug($"{tutorial.Id} has to wait. Another tutorial in progress: {Screen?.tutorialId}", nameof(Show));
            return false;
        }
        Log.Breadcrumb($"tutorialId: {tutorial.Id}", nameof(Show));
        screen.SetTutorial(tutorial, element);
        ScreensManager.Instance!.ShowScreen(E_ScreenName.Tutorial);
        TutorialSO.MarkSeen(tutorial.Id);
        return true;
    }

    /// <summary>Moves the speech bubble of the current tutorial after the explained element has moved.</summary>
    public static void UpdatePosition() => Screen?.UpdatePosition();

    private static bool CanInterruptPlayer => PopUpsManager.CanOpenAutomatically(GameManager.CurrentGameState);

    private static Tutorial GetTutorial(int id) => Array.Find(All, row => row.Id == id)!;

    private static Tutorial? FindDueTutorial(TutorialMoment moment, int level) =>
        Array.Find(All, row => row.Moment == moment && row.Id == level && IsDue(row));

    private static bool IsDue(int id) => IsDue(GetTutorial(id));

    private static bool IsDue(Tutorial tutorial)
    {
        if (TutorialSO.IsSeen(tutorial.Id) || !tutorial.IsDue())
            return false;
        return tutorial.TargetScreen == E_ScreenName.None || ScreensManager.Instance?.Exists(tutorial.TargetScreen) == true;
    }
}
