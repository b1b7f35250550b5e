using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>An ad that can be shown once.</summary>
/// <param name="Game">Name of the advertised game, another one by the same developer.</param>
/// <param name="Revenue">Simulated revenue for showing the ad, in US dollars.</param>
public sealed record HouseAd(string Game, float Revenue)
{
    /// <summary>Gives a label white letters with an outline in the game's colour, so that it is readable on dark and light pictures.</summary>
    public void StyleLabel(Label label)
    {
        var outlineColor = Game switch
        {
            "vostrand" => "#2E7048",
            "tessivar" => "#4A2A86",
            _ => "#1E4A80",
        };
        label.Color = Color.White;
        label.Outline = new Outline(Color.FromHex(outlineColor), 0.12f * label.FontSize);
    }
}

/// <summary>
/// Simulates an ad network, with ads for other games by the same developer. Loading takes time and may fail, the number of ads per hour is limited,
/// and each ad earns a little money.
/// </summary>
public sealed class HouseAds : Behaviour, IUpdate
{
    public static readonly string[] AdvertisedGames = ["vostrand", "tessivar", "orrindel"];

    /// <summary>Probability that a request succeeds, if nothing else prevents it.</summary>
    private const float FillRate = 0.8f;

    /// <summary>
    /// Minutes without interstitials after the start of the game, so that players aren't greeted by an ad. The period starts again after the game
    /// was in the background, or the computer asleep, for at least that long.
    /// </summary>
    private const int InterstitialFreeMinutesAfterStart = 30;

    /// <summary>
    /// Probability that an ad is replaced by one for the game that the player last opened in the list of other games. Only applies if the player allows
    /// personalised ads.
    /// </summary>
    private const float PersonalizedAdProbability = 0.75f;

    private RandomSource _random = null!;
    private DateTime _adFreePeriodStart, _lastUpdateTime;

    /// <summary>Loaded ads that haven't been shown yet.</summary>
    private readonly Dictionary<AdSlotHandle, HouseAd> _readyAds = [];

    /// <summary>Slots that have already got an ad.</summary>
    private readonly HashSet<AdSlotHandle> _servedSlots = [];

    /// <summary>Times of all full-screen ads in the last hour, oldest first.</summary>
    private readonly Queue<DateTime> _recentAdTimes = [];

    /// <summary>Ads that are loading. Tasks aren't used for this, because a restart of the game would cancel them.</summary>
    private readonly List<(double EndTime, float PriceFloor, AdSlotHandle Slot)> _pendingLoads = [];

    public event Action<AdSlotHandle, HouseAd>? Loaded;
    public event Action<AdSlotHandle>? LoadFailed;

    /// <summary>Set to false to simulate that no ads are available.</summary>
    public bool HasAds { get; set; } = true;

    protected override void OnCreated() => _random = new(App.Options.Seed ?? Environment.TickCount);

    /// <param name="slot">Slot for the ad. Passed to <see cref="Loaded"/> or <see cref="LoadFailed"/> later.</param>
    /// <param name="priceFloor">Minimum price in US dollars per thousand ads.</param>
    public void LoadAd(AdSlotHandle slot, float priceFloor = 0)
    {
        _readyAds.Remove(slot);
        _pendingLoads.RemoveAll(load => load.Slot == slot);
        _pendingLoads.Add((App.Clock.ElapsedSeconds + _random.Range(0.2f, 1), priceFloor, slot));
    }

    public void Update(float seconds)
    {
        UpdateAdFreePeriod();
        FinishNextLoad();
    }

    private void UpdateAdFreePeriod()
    {
        var now = App.Clock.UtcNow;
        var minutesSinceLastUpdate = (now - _lastUpdateTime).Duration().TotalMinutes;
        if (minutesSinceLastUpdate >= InterstitialFreeMinutesAfterStart)
            _adFreePeriodStart = now;
        _lastUpdateTime = now;
    }

    /// <summary>Reports the result of one request whose loading time is over.</summary>
    private void FinishNextLoad()
    {
        // Nearly all frames end here. The search below would allocate memory in each of them.
        if (_pendingLoads.Count == 0)
            return;
        var index = _pendingLoads.FindIndex(load => load.EndTime <= App.Clock.ElapsedSeconds);
        if (index < 0)
            return;
        var (_, priceFloor, slot) = _pendingLoads[index];
        _pendingLoads.RemoveAt(index);
        var ad = new HouseAd(AdvertisedGames[_random.Range(0, AdvertisedGames.Length)], GetRandomRevenue(slot.Type));
        if (TryServe(slot, ad, priceFloor))
        {
            _readyAds[slot] = ad;
            Loaded?.Invoke(slot, ad);
        }
        else
            LoadFailed?.Invoke(slot);
    }

    /// <summary>Decides whether a slot gets an ad. Requests fail at random, except for a slot's first ad.</summary>
    private bool TryServe(AdSlotHandle slot, HouseAd ad, float priceFloor)
    {
        if (!HasAds)
            return false;
        RemoveOldAdTimes();
        var isHourlyLimitReached = slot.Type != E_AdType.banner && _recentAdTimes.Count >= CoinRewards.MaxAdsPerHour;
        if (isHourlyLimitReached || ad.Revenue * 1000 < priceFloor)
            return false;
        var isFirstAd = _servedSlots.Add(slot);
        return isFirstAd || _random.Chance(FillRate);
    }

    private void RemoveOldAdTimes()
    {
        while (_recentAdTimes.TryPeek(out var oldest) && (App.Clock.UtcNow - oldest).TotalHours >= 1)
            _recentAdTimes.Dequeue();
    }

    /// <summary>Whether a slot has an ad that may be shown now. Interstitials aren't shown in the first minutes after a start.</summary>
    public bool IsReady(AdSlotHandle slot)
    {
        if (!HasAds || !_readyAds.ContainsKey(slot))
            return false;
        return slot.Type != E_AdType.interstitial || (App.Clock.UtcNow - _adFreePeriodStart).TotalMinutes >= InterstitialFreeMinutesAfterStart;
    }

    /// <summary>Removes the ad from a slot and returns it, so that it can be shown. Null if there is none.</summary>
    public HouseAd? ConsumeAd(AdSlotHandle slot)
    {
        if (!HasAds || !_readyAds.Remove(slot, out var ad))
            return null;
        if (slot.Type != E_AdType.banner)
            _recentAdTimes.Enqueue(App.Clock.UtcNow);
        return Personalize(ad);
    }

    /// <summary>Returns a banner for another game, to replace the previous one. Null if there is none at the moment.</summary>
    public HouseAd? GetReplacement(HouseAd previous)
    {
        if (!HasAds || !_random.Chance(FillRate))
            return null;
        var otherGames = AdvertisedGames.Where(game => game != previous.Game).ToArray();
        var game = otherGames[_random.Range(0, otherGames.Length)];
        var ad = Personalize(new HouseAd(game, GetRandomRevenue(E_AdType.banner)));
        return ad.Game == previous.Game ? null : ad;
    }

    private HouseAd Personalize(HouseAd ad)
    {
        var preferredGame = Settings.LastOpenedPromotedGame;
        var isPersonalized = preferredGame.Length > 0 && _random.Chance(PersonalizedAdProbability);
        return isPersonalized ? ad with { Game = preferredGame } : ad;
    }

    private float GetRandomRevenue(E_AdType type) => type switch
    {
        E_AdType.banner => _random.Range(0.0002f, 0.001f),
        E_AdType.interstitial => _random.Range(0.002f, 0.01f),
        _ => _random.Range(0.006f, 0.02f),
    };
}
