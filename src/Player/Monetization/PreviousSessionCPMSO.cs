namespace Morvane.Player;

/// <summary>
/// Highest price paid for ads of one type in the previous session. In an A/B test, the game asks for at least that price in the current session.
/// </summary>
/// <param name="key">Preference that stores the highest price of the current session.</param>
public sealed class PreviousSessionCPMSO(string key)
{
    public const string NEXT_SESSION_IS_CPM = "next_session_is_cpm", NEXT_SESSION_RA_CPM = "next_session_ra_cpm";

    /// <summary>Price in US dollars per thousand ads.</summary>
    public float PreviousSessionCPM { get; private set; }

    /// <summary>False once no ad could be found at this price.</summary>
    public bool IsUsable { get; private set; }

    private static bool IsInTest => ABTests.ShouldUseCMPValueOfPreviousSession;

    private float NextSessionCPM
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
        if (IsInTest)
            (PreviousSessionCPM, NextSessionCPM, IsUsable) = (NextSessionCPM, 0, true);
    }

    public void SetNextSessionCPM(float cpm)
    {
        if (IsInTest && cpm > NextSessionCPM)
            NextSessionCPM = cpm;
    }

    /// <returns>Whether the price was in use.</returns>
    public bool TryDisable()
    {
        var wasUsed = IsInTest && IsUsable;
        IsUsable = false;
        return wasUsed;
    }

    /// <summary>Returns the given price or that of the previous session, whichever is higher.</summary>
    public float ApplyMinimum(float cpm) => IsInTest && IsUsable ? MathF.Max(cpm, PreviousSessionCPM) : cpm;
}
