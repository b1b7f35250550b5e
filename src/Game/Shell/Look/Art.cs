namespace Morvane.Game;

/// <summary>
/// Loads and releases the game's pictures. An atlas is loaded when one of its pictures is shown, and released some time after its last picture was
/// hidden: see <see cref="ShownPicture"/>. Atlases that every screen needs stay loaded.
/// </summary>
public static class Art
{
    private static readonly string[] Everywhere = ["interface", "effects"];

    /// <summary>
    /// Seconds until an unused atlas is released. Players often return to the screen that they have just left, which would have to load its pictures
    /// again.
    /// </summary>
    private const float Patience = 20;

    private sealed class Shelf(string name, AssetHandle<Atlas> atlas)
    {
        public string Name => name;
        public AssetHandle<Atlas> Atlas => atlas;
        public bool Announced { get; set; }
        public int Users { get; set; }
        public double UnusedSince { get; set; }
    }

    /// <summary>
    /// Updates the atlases in each frame. This isn't a task, because a restart of the game ends all tasks, but keeps the pictures loaded.
    /// </summary>
    private sealed class Keeper : Behaviour, IUpdate
    {
        public void Update(float seconds)
        {
            // Don't use foreach: when an atlas has been loaded, listeners may request others, which changes the list.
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

    /// <summary>Atlases that are still loading, and loaded ones that are no longer used.</summary>
    private static List<Shelf> _changing = [];

    /// <summary>Raised when an atlas has finished loading, even if loading has failed.</summary>
    public static Signal Arrived { get; } = new();

    internal static void Start(App app)
    {
        (_app, _shelves, _changing, _takenEverywhere) = (app, [], [], false);
        app.Scenes.Lasting.Add("Art").Add<Keeper>();
        app.Fonts.InlineSprite = name => (_inTexts.GetValueOrDefault(name) ?? Picture.Find(name)) is { } picture ? Sprite(picture) : null;
    }

    /// <summary>
    /// Loads the atlases that every screen needs, and keeps them loaded. Without this call, they would only be loaded when the first picture is
    /// shown.
    /// </summary>
    public static void TakeEverywhere()
    {
        if (_takenEverywhere)
            return;
        _takenEverywhere = true;
        Array.ForEach(Everywhere, Take);
    }

    /// <summary>Whether an atlas is loaded, so that its pictures can be shown without a delay.</summary>
    public static bool Has(string atlas) => _shelves.GetValueOrDefault(atlas)?.Atlas.Asset is not null;

    /// <summary>Returns a picture without waiting for its atlas to load, for example for particles. Null if the atlas isn't loaded yet.</summary>
    public static Sprite? Sprite(Picture picture)
    {
        TakeEverywhere();
        return _shelves.GetValueOrDefault(picture.Atlas)?.Atlas.Asset?[picture.Name];
    }

    /// <summary>Loads an atlas if necessary, and keeps it loaded. Each call has to be followed by a <see cref="Return"/>.</summary>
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

    /// <returns>True if the atlas needs no further updates: it is loaded and in use, or it has been released.</returns>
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
