namespace Morvane.Game;

/// <summary>Shows the tutorials that are due, only one at a time.</summary>
public static class Tutorials
{
    /// <summary>Seconds that the dashboard's buttons take to appear.</summary>
    private const float ButtonsCome = 0.3f;

    /// <summary>All tutorials in order of priority. Set when the game starts.</summary>
    public static Tutorial[] Rows { get; set; } = [];

    private static TutorialScreenController? Screen => ScreensManager.Instance?.Find(E_ScreenName.Tutorial) as TutorialScreenController;

    /// <summary>True if a tutorial is due after the results of a level. No other window may open before it.</summary>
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

    /// <summary>Shows the tutorial or offer that is due at the start of a level.</summary>
    /// <returns>Whether a tutorial or an offer was started.</returns>
    public static bool TryTriggerTutorialOnStart(int level) => Find(TutorialMoment.LevelStart, level) is { } due && Show(due);

    /// <summary>Shows the tutorial or offer that is due after the results of a level.</summary>
    /// <param name="level">Number of the next level.</param>
    public static bool TryTriggerTutorialOnResultFinal(int level) => Find(TutorialMoment.Result, level) is { } due && Show(due);

    /// <summary>Shows the tutorial that is due for one of the buttons on the dashboard.</summary>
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

    /// <summary>Shows a tutorial unless the player has seen it. Example: <c>Tutorials.Show(TutorialSO.AskForHelp, button.Rect)</c>.</summary>
    /// <param name="lifted">The element to explain, if <see cref="Tutorial.Lifted"/> doesn't find it.</param>
    public static bool Show(int id, UIRect? lifted = null) => IsDue(id) && Show(Row(id), lifted);

    /// <summary>Shows a tutorial even if the player has seen it, but only if its element is visible, and no other window is open.</summary>
    internal static bool Show(Tutorial due, UIRect? lifted = null)
    {
        if (due.Offer is { } offer)
        {
            MorvaneGame.App.Tasks.Run(offer());
            return true;
        }
        // Don't interrupt the player, unless the open screen shows a tutorial about itself.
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

    /// <summary>Must be called when the element that an open tutorial points at has moved.</summary>
    public static void UpdatePosition() => Screen?.UpdatePosition();

    private static bool IsPlayerFree => PopUpsManager.MayOpenByItself(GameManager.CurrentGameState);

    private static Tutorial Row(int id) => Array.Find(Rows, row => row.Id == id)!;

    private static Tutorial? Find(TutorialMoment moment, int level) =>
        Array.Find(Rows, row => row.Moment == moment && row.Id == level && IsDue(row));

    private static bool IsDue(int id) => IsDue(Row(id));

    private static bool IsDue(Tutorial row) => !TutorialSO.IsSeen(row.Id) && row.IsDue()
        && (row.LeadsTo == E_ScreenName.None || ScreensManager.Instance is { } screens && screens.Has(row.LeadsTo));
}
