using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>An ad that can be shown once.</summary>
/// <param name="Game">Name of the advertised game, which is by the same makers.</param>
/// <param name="Revenue">Simulated revenue for showing the ad, in US dollars.</param>
public sealed record HouseAd(string Game, float Revenue)
{
    /// <summary>Gives a label white letters with an outline in the game's colour, so that it is readable on dark and light pictures.</summary>
    public void Letters(Label label)
    {
        var rim = Color.Hex(Game switch { "vostrand" => "#2E7048", "tessivar" => "#4A2A86", _ => "#1E4A80" });
        (label.Color, label.Outline) = (Color.White, new Outline(rim, 0.12f * label.Size));
    }
}

/// <summary>
/// Simulates an ad network with the makers' own ads: loading takes time and may fail, the number of ads per hour is limited, and each ad earns a
/// little money.
/// </summary>
public sealed class HouseAds : Behaviour, IUpdate
{
    public static readonly string[] Games = ["vostrand", "tessivar", "orrindel"];

    private const float Fill = 0.8f;

    /// <summary>
    /// Minutes without interstitials after the start of the game, so that players aren't greeted by an ad. This period starts again if the game was
    /// in the background, or the machine asleep, for as long.
    /// </summary>
    private const int Welcome = 30;

    /// <summary>Probability that an ad is for the game that the player has looked at last, if personalised ads are allowed.</summary>
    private const float Interesting = 0.75f;

    private RandomSource _random = null!;
    private DateTime _begin, _last;
    private readonly HashSet<AdSlotHandle> _served = [];
    private readonly Dictionary<AdSlotHandle, HouseAd> _ready = [];
    private readonly Queue<DateTime> _shown = [];

    /// <summary>Ads that are loading. Tasks aren't used for this, because a restart of the game would cancel them.</summary>
    private readonly List<(double Due, float Floor, AdSlotHandle Slot)> _loading = [];

    public event Action<AdSlotHandle, HouseAd>? Loaded;
    public event Action<AdSlotHandle>? LoadFailed;

    /// <summary>Set to false to simulate a player for whom there are no ads.</summary>
    public bool HasAny { get; set; } = true;

    protected override void OnCreated() => _random = new(App.Options.Seed ?? Environment.TickCount);

    /// <param name="slot">Slot for the ad. Passed to <see cref="Loaded"/> or <see cref="LoadFailed"/> later.</param>
    /// <param name="floor">Minimum price in US dollars per thousand ads.</param>
    public void Load(AdSlotHandle slot, float floor = 0)
    {
        _ready.Remove(slot);
        _loading.RemoveAll(load => load.Slot == slot);
        _loading.Add((App.Clock.Seconds + _random.Range(0.2f, 1), floor, slot));
    }

    public void Update(float seconds)
    {
        var now = App.Clock.UtcNow;
        if ((now - _last).Duration().TotalMinutes >= Welcome)
            _begin = now;
        _last = now;
        if (_loading.Count == 0)
            return;
        var at = _loading.FindIndex(load => load.Due <= App.Clock.Seconds);
        if (at < 0)
            return;
        var (_, floor, slot) = _loading[at];
        _loading.RemoveAt(at);
        var ad = new HouseAd(Games[_random.Range(0, Games.Length)], Price(slot.Type));
        // The first request of a slot never fails by chance.
        if (HasAny && HasTime(slot.Type) && ad.Revenue * 1000 >= floor && (_served.Add(slot) || _random.Chance(Fill)))
        {
            _ready[slot] = ad;
            Loaded?.Invoke(slot, ad);
        }
        else
            LoadFailed?.Invoke(slot);
    }

    public bool IsReady(AdSlotHandle slot) => HasAny && _ready.ContainsKey(slot)
        && (slot.Type != E_AdType.interstitial || (App.Clock.UtcNow - _begin).TotalMinutes >= Welcome);

    /// <summary>Removes the ad from a slot and returns it, to be shown. Null if there is none.</summary>
    public HouseAd? Take(AdSlotHandle slot)
    {
        if (!HasAny || !_ready.Remove(slot, out var ad))
            return null;
        if (slot.Type != E_AdType.banner)
            _shown.Enqueue(App.Clock.UtcNow);
        return Personal(ad);
    }

    /// <summary>Returns another banner, to replace one that was shown for a while. Null if there is none now.</summary>
    public HouseAd? Renew(HouseAd seen)
    {
        if (!HasAny || !_random.Chance(Fill))
            return null;
        var others = Games.Where(game => game != seen.Game).ToArray();
        var ad = Personal(new HouseAd(others[_random.Range(0, others.Length)], Price(E_AdType.banner)));
        return ad.Game == seen.Game ? null : ad;
    }

    private HouseAd Personal(HouseAd ad) =>
        Settings.AdInterest is { Length: > 0 } game && _random.Chance(Interesting) ? ad with { Game = game } : ad;

    private bool HasTime(E_AdType type)
    {
        while (_shown.TryPeek(out var first) && (App.Clock.UtcNow - first).TotalHours >= 1)
            _shown.Dequeue();
        return type == E_AdType.banner || _shown.Count < CoinsFor.MostAdsAnHour;
    }

    private float Price(E_AdType type) => type switch
    {
        E_AdType.banner => _random.Range(0.0002f, 0.001f),
        E_AdType.interstitial => _random.Range(0.002f, 0.01f),
        _ => _random.Range(0.006f, 0.02f),
    };
}
