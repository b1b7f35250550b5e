namespace Morvane.Player;

/// <summary>
/// Highest price of an ad of one type in the previous session. In some A/B test groups, the game asks for at least that price in the current session.
/// CPM is the price per thousand ads.
/// </summary>
/// <param name="key">Key of the preference that stores the highest price of the current session for the next one.</param>
public sealed class PreviousSessionCPMSO(string key)
{
    public const string NEXT_SESSION_IS_CPM = "next_session_is_cpm", NEXT_SESSION_RA_CPM = "next_session_ra_cpm";

    /// <summary>Highest price of the previous session, in US dollars per thousand ads.</summary>
    public float PreviousSessionCPM { get; private set; }

    /// <summary>True from the start of a session until no ad is available at the price of the previous session.</summary>
    public bool IsMinimumUsable { get; private set; }

    private static bool IsABTestActive => ABTests.ShouldUseCMPValueOfPreviousSession;

    /// <summary>Highest price of the current session so far, in US dollars per thousand ads. Saved for the next session.</summary>
    private float CurrentSessionCPM
    {
        get => MorvaneGame.App.Preferences.GetFloat(key);
        set
        {
            if (value > 0)
                MorvaneGame.App.Preferences.Set(key, value);
            else
                MorvaneGame.App.Preferences.Delete(key);
        }
    }

    public void NewSessionStarted()
    {
        if (IsABTestActive)
            (PreviousSessionCPM, CurrentSessionCPM, IsMinimumUsable) = (CurrentSessionCPM, 0, true);
    }

    /// <summary>Saves the price of a loaded ad for the next session if it is the highest one so far.</summary>
    public void RecordCPM(float cpm)
    {
        if (IsABTestActive && cpm > CurrentSessionCPM)
            CurrentSessionCPM = cpm;
    }

    /// <summary>Stops asking for the price of the previous session. Called if no ad is available at that price.</summary>
    /// <returns>Whether the game asked for that price until now.</returns>
    public bool TryDisableMinimum()
    {
        var wasUsed = IsABTestActive && IsMinimumUsable;
        IsMinimumUsable = false;
        return wasUsed;
    }

    /// <summary>Returns the given price, or that of the previous session if it is higher and still in use.</summary>
    public float ApplyMinimum(float cpm) => IsABTestActive && IsMinimumUsable ? MathF.Max(cpm, PreviousSessionCPM) : cpm;
}
