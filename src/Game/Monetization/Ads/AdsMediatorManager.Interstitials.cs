using System.Globalization;

namespace Morvane.Game;

// Ads between two moments of the game. Whoever asks for one goes on at once if there is none.
public sealed partial class AdsMediatorManager
{
    public const int ADS_LEVEL_START = 11;
    private const string INTERSTITIAL_AD_DATE = "InterstitialAdDateTime";

    private Action? _ISAdAfterCloseAction;

    /// <summary>Off for whoever must know beforehand what the game will do: nothing comes between him and the next level.</summary>
    public bool Interrupts { get; set; } = true;

    public bool IsInterstitialAdAvailable => Interrupts && (_interstitials.CanShow || _interstitials.IsReady);

    /// <summary>It may be shown, too: whoever would let the player wait for it asks for this.</summary>
    public bool IsInterstitialAdDue => IsInterstitialAdAvailable && InterstitialConditionsValid();

    public bool InterstitialConditionsValid()
    {
        if (!Interrupts || Inventory.AreAdsRemoved || Progress.CurrentlyPlayingLevel < ADS_LEVEL_START)
            return false;
        var (cooldown, now) = (ABTests.GetAdCooldown(), App.Clock.UtcNow);
        var hasLast = DateTime.TryParse(App.Preferences.GetText(INTERSTITIAL_AD_DATE), CultureInfo.InvariantCulture, out var last);
        var left = hasLast ? cooldown - (now - last).TotalSeconds : 0;
        // A clock that was set back must not keep ads away for years, nor bring one at once.
        return left <= 0 || left > 2 * cooldown;
    }

    /// <param name="afterCloseAction">What the player was about to do.</param>
    /// <param name="adPlace">The moment in the game.</param>
    public void ShowInterstitialAd(Action? afterCloseAction, string adPlace)
    {
        if (!IsAdsMediatorInitialized || _cancelCallbacks || _interstitials.Best is not { CanShowAd: true } best)
        {
            Log.Breadcrumb($"No ad available. {adPlace}");
            afterCloseAction?.Invoke();
            return;
        }
        _hold.Take();
        AudioManager.Instance?.MuteMasterAudio(true);
        NotePlace(adPlace);
        (_ISAdAfterCloseAction, _showingISasRA) = (afterCloseAction, false);
        best.ShowAd();
    }

    private void ShowInterstitial(AdSlotHandle slot)
    {
        App.Preferences.Set(INTERSTITIAL_AD_DATE, App.Clock.UtcNow.ToString(CultureInfo.InvariantCulture));
        ABTests.InterstitialAdCount++;
        Open(slot, pays: _showingISasRA);
    }

    private void InterstitialHasGone()
    {
        if (_cancelCallbacks)
            return;
        if (_showingISasRA)
        {
            RewardedHasGone();
            return;
        }
        FirebaseManager.CrashlyticsCustomKey("player_ad_status", "interstitial_closed");
        AudioManager.Instance?.MuteMasterAudio(false);
        IsAdBeingShown = false;
        _hold.Dispose();
        var next = _ISAdAfterCloseAction;
        _ISAdAfterCloseAction = null;
        next?.Invoke();
        _interstitials.Request();
    }
}
