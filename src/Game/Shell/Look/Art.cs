namespace Morvane.Game;

/// <summary>
/// The pictures that are loaded now. Those of one atlas come together, with the first that is shown, and go some time after the
/// last: see <see cref="ShownPicture"/>. What every screen needs is always there.
/// </summary>
public static class Art
{
    private static readonly string[] Everywhere = ["interface", "effects"];

    /// <summary>Seconds that an atlas stays when nothing shows it: players often come back to where they just were.</summary>
    private const float Patience = 20;

    private sealed class Shelf(string name, AssetHandle<Atlas> atlas)
    {
        public string Name => name;
        public AssetHandle<Atlas> Atlas => atlas;
        public bool Announced { get; set; }
        public int Users { get; set; }
        public double UnusedSince { get; set; }
    }

    /// <summary>Looks after the shelves. No task does: a restart of the game ends all tasks, but its pictures stay.</summary>
    private sealed class Keeper : Behaviour, IUpdate
    {
        public void Update(float seconds)
        {
            // What arrives may make others ask for more.
            for (var i = _changing.Count - 1; i >= 0; i--)
                if (Settle(_changing[i]))
                    _changing.RemoveAt(i);
        }
    }

    private static readonly Dictionary<string, Picture> _inTexts = new()
    {
        ["coinIcon"] = Picture.coin,
        ["icon_ads"] = Picture.ad,
        ["zenSilverIcon"] = Picture.zen_silver,
    };

    private static App _app = null!;
    private static Dictionary<string, Shelf> _shelves = [];
    private static bool _takenEverywhere;

    /// <summary>Those that are still loading, and those that nobody uses now.</summary>
    private static List<Shelf> _changing = [];

    /// <summary>More pictures are there than before.</summary>
    public static Signal Arrived { get; } = new();

    internal static void Start(App app)
    {
        (_app, _shelves, _changing, _takenEverywhere) = (app, [], [], false);
        app.Scenes.Lasting.Add("Art").Add<Keeper>();
        app.Fonts.InlineSprite = name => (_inTexts.GetValueOrDefault(name) ?? Picture.Find(name)) is { } picture ? Sprite(picture) : null;
    }

    /// <summary>Loads what every screen needs, and keeps it. The first picture that is shown does it; earlier is better.</summary>
    public static void TakeEverywhere()
    {
        if (_takenEverywhere)
            return;
        _takenEverywhere = true;
        Array.ForEach(Everywhere, Take);
    }

    /// <summary>Whether all pictures of an atlas can be shown at once.</summary>
    public static bool Has(string atlas) => _shelves.GetValueOrDefault(atlas)?.Atlas.Asset is not null;

    /// <summary>For particles and the like, which need it at once. None while nothing holds its atlas.</summary>
    public static Sprite? Sprite(Picture picture)
    {
        TakeEverywhere();
        return _shelves.GetValueOrDefault(picture.Atlas)?.Atlas.Asset?[picture.Name];
    }

    /// <summary>Loads an atlas, or keeps it. Each call has to be followed by a <see cref="Return"/>.</summary>
    internal static void Take(string atlas)
    {
        TakeEverywhere();
        if (!_shelves.TryGetValue(atlas, out var shelf))
        {
            _shelves[atlas] = shelf = new Shelf(atlas, _app.Content.Load<Atlas>($"pictures/{atlas}.atlas"));
            _changing.Add(shelf);
        }
        shelf.Users++;
    }

    internal static void Return(string atlas)
    {
        if (!_shelves.TryGetValue(atlas, out var shelf) || --shelf.Users > 0)
            return;
        shelf.UnusedSince = _app.Clock.Seconds;
        if (!_changing.Contains(shelf))
            _changing.Add(shelf);
    }

    /// <returns>Whether nothing is to be done for it any more.</returns>
    private static bool Settle(Shelf shelf)
    {
        if (shelf is { Announced: false, Atlas.Done: true })
            Announce(shelf);
        if (!shelf.Announced || shelf.Users > 0)
            return shelf.Announced;
        if (_app.Clock.Seconds < shelf.UnusedSince + Patience)
            return false;
        _shelves.Remove(shelf.Name);
        shelf.Atlas.Release();
        return true;
    }

    private static void Announce(Shelf shelf)
    {
        shelf.Announced = true;
        if (shelf.Atlas.Error is { } error)
            _app.Report(error);
        _app.Fonts.Refresh();
        Arrived.Raise();
    }
}
