namespace Morvane.Player;

/// <summary>The best price that was paid for a kind of ads in the last session: some players' games ask for it in the next one.</summary>
/// <param name="key">Where this session's best price is kept.</param>
public sealed class PreviousSessionCPMSO(string key)
{
    public const string NEXT_SESSION_IS_CPM = "next_session_is_cpm", NEXT_SESSION_RA_CPM = "next_session_ra_cpm";

    /// <summary>For a thousand ads, in US dollars.</summary>
    public float PreviousSessionCPM { get; private set; }

    /// <summary>Until nobody wanted to pay it.</summary>
    public bool CanBeUsed { get; private set; }

    private static bool TakesPart => ABTests.ShouldUseCMPValueOfPreviousSession;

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
        if (TakesPart)
            (PreviousSessionCPM, NextSessionCPM, CanBeUsed) = (NextSessionCPM, 0, true);
    }

    public void SetNextSessionCPM(float cpm)
    {
        if (TakesPart && cpm > NextSessionCPM)
            NextSessionCPM = cpm;
    }

    /// <returns>Whether it was in use.</returns>
    public bool CancelUse()
    {
        var wasUsed = TakesPart && CanBeUsed;
        CanBeUsed = false;
        return wasUsed;
    }

    /// <summary>The higher one of this price and the other.</summary>
    public float AtLeast(float cpm) => TakesPart && CanBeUsed ? MathF.Max(cpm, PreviousSessionCPM) : cpm;
}
