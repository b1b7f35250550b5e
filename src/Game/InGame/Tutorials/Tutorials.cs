namespace Morvane.Game;

/// <summary>Looks at each moment whether a tutorial is due, and shows it. One of them is open at most.</summary>
public static class Tutorials
{
    /// <summary>Seconds that the buttons of the dashboard take to come.</summary>
    private const float ButtonsCome = 0.3f;

    /// <summary>All of them, the first ones first. The game sets them when it begins.</summary>
    public static Tutorial[] Rows { get; set; } = [];

    private static TutorialScreenController? Screen => ScreensManager.Instance?.Find(E_ScreenName.Tutorial) as TutorialScreenController;

    /// <summary>The results of a level are to lead to one: nothing else may come between.</summary>
    public static bool MustWaitUntilResultAnimationsFinishes
    {
        get
        {
            var events = SocialEventsManager.Instance;
            return Find(TutorialMoment.Result, Progress.CurrentlyPlayingLevel) is not null
                || events.IsEventDisplaying(E_SocialEvent.zenEvent) && IsDue(TutorialSO.ZenEvent)
                || events.IsEventDisplaying(E_SocialEvent.goldenTileTournament) && APIManager.IsConnected
                    && (IsDue(TutorialSO.GoldenTileTournament) || IsDue(TutorialSO.TournamentRank));
        }
    }

    /// <summary>A level is about to begin.</summary>
    /// <returns>Whether something has come between: that then opens the gate of the buttons.</returns>
    public static bool TryTriggerTutorialOnStart(int level) => Find(TutorialMoment.LevelStart, level) is { } due && Show(due);

    /// <summary>The results have been shown.</summary>
    /// <param name="level">The one that is next.</param>
    public static bool TryTriggerTutorialOnResultFinal(int level) => Find(TutorialMoment.Result, level) is { } due && Show(due);

    /// <summary>The buttons of the dashboard stand.</summary>
    public static void CheckForDashboardButtonTutorial()
    {
        if (!IsPlayerFree)
            return;
        var due = Array.Find(Rows, row => row.Moment == TutorialMoment.Home && IsDue(row) && row.Lifted() is not null);
        Stores.Tutorials.ATutorialWillBeShown = due is not null;
        if (due is not null)
            MorvaneGame.App.Tasks.Run(C_ShowTutorialAfterButtonAnimation(due), tag: nameof(C_ShowTutorialAfterButtonAnimation),
                runWhile: static () => GameManager.CurrentGameState is E_CurrentGameState.dashboard or E_CurrentGameState.game_result_final);
    }

    private static IEnumerator<Wait> C_ShowTutorialAfterButtonAnimation(Tutorial due)
    {
        yield return Wait.Seconds(ButtonsCome);
        Stores.Tutorials.ATutorialWillBeShown = false;
        Show(due);
    }

    /// <summary>Shows one now, if the player has not seen it: <c>Tutorials.Show(TutorialSO.AskForHelp, button.Rect)</c>.</summary>
    /// <param name="lifted">What it speaks of, if its row doesn't know.</param>
    public static bool Show(int id, UIRect? lifted = null) => IsDue(id) && Show(Row(id), lifted);

    /// <summary>Shows it in any case, if what it speaks of stands.</summary>
    internal static bool Show(Tutorial due, UIRect? lifted = null)
    {
        if (due.Offer is { } offer)
        {
            MorvaneGame.App.Tasks.Run(offer());
            return true;
        }
        // Only a screen may explain itself. Who is busy hears of all else later.
        if (due.Moment != TutorialMoment.OnItsScreen && !IsPlayerFree)
            return false;
        lifted ??= due.Lifted();
        if (Screen is not { tutorialId: 0 } screen || lifted is null && !due.IsWindow)
        {
            Log.Debug($"{due.Id} has to wait. Another tutorial in progress: {Screen?.tutorialId}");
            return false;
        }
        Log.Breadcrumb($"tutorialId: {due.Id}");
        screen.Prepare(due, lifted);
        ScreensManager.Instance!.ShowScreen(E_ScreenName.Tutorial);
        TutorialSO.MarkSeen(due.Id);
        return true;
    }

    private static bool IsPlayerFree => PopUpsManager.MayOpenByItself(GameManager.CurrentGameState);

    private static Tutorial Row(int id) => Array.Find(Rows, row => row.Id == id)!;

    private static Tutorial? Find(TutorialMoment moment, int level) =>
        Array.Find(Rows, row => row.Moment == moment && row.Id == level && IsDue(row));

    private static bool IsDue(int id) => IsDue(Row(id));

    private static bool IsDue(Tutorial row) => !TutorialSO.IsSeen(row.Id) && row.IsDue()
        && (row.LeadsTo == E_ScreenName.None || ScreensManager.Instance is { } screens && screens.Has(row.LeadsTo));
}
