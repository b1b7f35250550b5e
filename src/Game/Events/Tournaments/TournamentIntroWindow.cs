namespace Morvane.Game;

/// <summary>
/// Base class of windows that introduce a tournament. They close when the tournament ends, or when the game goes to the background.
/// </summary>
public abstract class TournamentIntroWindow : EventWindow
{
    private Label? _timeLeftLabel;

    protected abstract Tournament Tournament { get; }

    protected void AddTimeLeftLabel(UIRect window, float y)
    {
        _timeLeftLabel = window.AddRow().Centred(515, y, 900, 96).AddPill("", Picture.clock).Label;
        UpdateTournamentTimer();
    }

    protected override void OnWindowClosed() => _timeLeftLabel = null;

    protected override void OnEnabled()
    {
        Listen(GoldenTileTournamentSO.TournamentTicked, UpdateTournamentTimer);
        Listen(GoldenTileTournamentSO.TournamentFinished, CloseIfOpen);
        Listen(SoftHardCloseManager.OnBeforeSoftClose, CloseIfItsOpenOnSoftclose);
    }

    private void UpdateTournamentTimer() => _timeLeftLabel?.Text = LocalTime.FormatTimeLeft(Tournament.EndDate);

    /// <summary>Closes the window when the game goes to the background, whether or not an ad is the reason.</summary>
    private void CloseIfItsOpenOnSoftclose(bool dueToAd) => CloseIfOpen();

    private void CloseIfOpen()
    {
        if (isScreenOpen)
            ScreensManager.Instance?.CloseAllScreens();
    }
}
