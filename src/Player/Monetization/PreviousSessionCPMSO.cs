namespace Morvane.Player;

/// <summary>
/// Remembers the highest price of any ad of one type that was loaded in the previous session. One A/B test group uses this price as the
/// minimum for one ad slot. Prices are in US dollars per thousand impressions (CPM), and ads that were never shown count, too.
/// </summary>
/// <param name="key">Key of the preference that stores the highest price of the current session for the next one.</param>
public sealed class PreviousSessionCPMSO(string key)
{
    public const string NEXT_SESSION_IS_CPM = "next_session_is_cpm", NEXT_SESSION_RA_CPM = "next_session_ra_cpm";

    /// <summary>Highest price of a loaded ad in the previous session, in US dollars per thousand ads.</summary>
    public float PreviousSessionMaxCpm { get; private set; }

    /// <summary>
    /// Whether <see cref="ApplyPriceFloor"/> applies <see cref="PreviousSessionMaxCpm"/>. In the A/B test group, true from the start of a session until no
    /// ad is available at that price.
    /// </summary>
    public bool IsPriceFloorActive { get; private set; }

    private static bool IsABTestActive => ABTests.ShouldUseCMPValueOfPreviousSession;

    /// <summary>Highest price of a loaded ad in the current session so far, in US dollars per thousand ads. Saved for the next session.</summary>
    private float CurrentSessionMaxCpm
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
        if (!IsABTestActive)
            return;
        PreviousSessionMaxCpm = CurrentSessionMaxCpm;
        CurrentSessionMaxCpm = 0;
        IsPriceFloorActive = true;
    }

    /// <summary>Called when an ad has loaded. Saves its price for the next session if it is the highest price so far.</summary>
    public void RecordPrice(float pricePerThousand)
    {
        if (IsABTestActive && pricePerThousand > CurrentSessionMaxCpm)
            CurrentSessionMaxCpm = pricePerThousand;
    }

    /// <summary>Stops using <see cref="PreviousSessionMaxCpm"/> as the minimum price. Called if no ad is available at that price.</summary>
    /// <returns>Whether the minimum price was active until now.</returns>
    public bool TryDisablePriceFloor()
    {
        var wasActive = IsABTestActive && IsPriceFloorActive;
        IsPriceFloorActive = false;
        return wasActive;
    }

    /// <summary>Returns the given price, but at least <see cref="PreviousSessionMaxCpm"/> while the price floor is active.</summary>
    public float ApplyPriceFloor(float pricePerThousand) =>
        IsABTestActive && IsPriceFloorActive ? MathF.Max(pricePerThousand, PreviousSessionMaxCpm) : pricePerThousand;
}
