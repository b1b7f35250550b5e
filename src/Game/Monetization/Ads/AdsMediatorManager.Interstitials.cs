using System.Globalization;

namespace Morvane.Game;

// Interstitials: ads that appear between two parts of the game. If no ad is available, the game continues at once.
public sealed partial class AdsMediatorManager
{
    /// <summary>First level with interstitials.</summary>
    public const int ADS_LEVEL_START = 11;

    private const string INTERSTITIAL_AD_DATE = "InterstitialAdDateTime";

    /// <summary>Continues with what the player was about to do before the current interstitial.</summary>
    private Action? _ISAdAfterCloseAction;

    /// <summary>Whether ads may appear between levels and below the board. Tests turn this off, as unexpected ads would disrupt them.</summary>
    public bool AreAutomaticAdsEnabled { get; set; } = true;

    public bool IsInterstitialAdAvailable => AreAutomaticAdsEnabled && (_interstitials.CanShowAd || _interstitials.HasLoadedAd);

    /// <summary>True if an interstitial is available, and the game's rules allow one now.</summary>
    public bool IsInterstitialAdDue => IsInterstitialAdAvailable && InterstitialConditionsValid();

    /// <summary>Whether the game's rules allow an interstitial now, depending on the level, purchases, and the time since the last interstitial.</summary>
    public bool InterstitialConditionsValid()
    {
        if (!AreAutomaticAdsEnabled || Inventory.AreAdsRemoved || Progress.CurrentlyPlayingLevel < ADS_LEVEL_START)
            return false;
        var cooldown = ABTests.GetAdCooldown();
        var wasAdShown = DateTime.TryParse(App.Preferences.GetText(INTERSTITIAL_AD_DATE), CultureInfo.InvariantCulture, out var lastAdTime);
        if (!wasAdShown)
            return true;
        var secondsLeft = cooldown - (App.Clock.UtcNow - lastAdTime).TotalSeconds;
        // If the clock was set back by a long time, ignore the time of the last ad. Otherwise, there could be no ads for years.
        return secondsLeft <= 0 || secondsLeft > 2 * cooldown;
    }

    /// <param name="afterCloseAction">Continues with what the player was about to do. Called after the ad, or at once if there is none.</param>
    /// <param name="adPlacement">Place in the game where the ad is shown, for crash reports.</param>
    public void ShowInterstitialAd(Action? afterCloseAction, string adPlacement)
    {
        var slot = IsAdsMediatorInitialized && !_cancelCallbacks ? _interstitials.BestSlot : null;
        if (slot is not { CanShowAd: true })
        {
            Log.Breadcrumb($"No ad available. {adPlacement}");
            afterCloseAction?.Invoke();
            return;
        }
        _buttonLockHold.Acquire();
        AudioManager.Instance?.MuteMasterAudio(true);
        SetAdPlacement(adPlacement);
        _ISAdAfterCloseAction = afterCloseAction;
        _showingISasRA = false;
        slot.ShowAd();
    }

    private void ShowInterstitial(AdSlotHandle slot)
    {
        App.Preferences.Set(INTERSTITIAL_AD_DATE, App.Clock.UtcNow.ToString(CultureInfo.InvariantCulture));
        ABTests.InterstitialAdCount++;
        OpenAd(slot, isRewarded: _showingISasRA);
    }

    private void OnInterstitialClosed()
    {
        if (_cancelCallbacks)
            return;
        if (_showingISasRA)
        {
            OnRewardedAdClosed();
            return;
        }
        FirebaseManager.CrashlyticsCustomKey("player_ad_status", "interstitial_closed");
        AudioManager.Instance?.MuteMasterAudio(false);
        IsAdBeingShown = false;
        _buttonLockHold.Dispose();
        // Clear the callback first, as it may open the next ad.
        var afterClose = _ISAdAfterCloseAction;
        _ISAdAfterCloseAction = null;
        afterClose?.Invoke();
        _interstitials.RequestAd();
    }
}
