using System.Numerics;

namespace Morvane.Game.Tests;

/// <summary>
/// Somebody goes from screen to screen and presses whatever asks for it, not always in its middle and as long as a hand does. What looks
/// like a button must be one, something must come of every press, and what it pays must be known to the server.
/// </summary>
public sealed class PressEverythingTests : IDisposable
{
    /// <summary>Those that live by a moment which isn't there, such as a feast.</summary>
    private static readonly E_ScreenName[] _ofTheirMoment =
        [E_ScreenName.Tutorial, E_ScreenName.FTUETutorial, E_ScreenName.HolidayGift, E_ScreenName.NewTilesetPurchased, E_ScreenName.NoMoreMoves];

    /// <summary>What the game books at once, and the world with these when it hears of it. Whatever is new is paid by the world.</summary>
    private static readonly string[] _bookedTwice = ["level_start", "objectives_collect", "zen_event_claim"];

    private readonly Pilot _pilot = Play.Home();

    private App App => _pilot.App;

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void What_looks_like_a_button_is_one_and_every_press_is_answered()
    {
        _pilot.Do("career 90");
        foreach (var tutorial in Tutorials.Rows)
            TutorialSO.MarkSeen(tutorial.Id);
        var faults = new List<string>();
        foreach (var screen in Enum.GetValues<E_ScreenName>().Where(screen => ScreenTable.Of(screen) is not null)
            .Union(PlaceTable.Rows.Select(static row => row.Screen)).Except(_ofTheirMoment).Prepend(E_ScreenName.None))
        {
            Open(screen);
            faults.AddRange(InFront().Where(seen => AsksForPress(seen.Visual) && Hearer(seen.Box.Centre) is null)
                .Select(seen => $"{screen}: {seen.Visual.Object.Path} is no button"));
            for (var i = 0; Controls().ElementAtOrDefault(i) is { } control; i++)
            {
                var (path, wallet, told) = (control.Object.Path, Wallet, Requests.Sent.Count());
                if (!IsAnswered(control, out var paysAtOnce))
                    faults.Add($"{screen}: nothing comes of a press on {path}");
                _pilot.WaitFor(() => App.QuitAsked, 0.1f);
                string[] asked = [.. Requests.Sent.Skip(told).Select(static request => request.Split(' ')[0])];
                // What comes later may be the world's answer.
                if (paysAtOnce && !asked.Intersect(_bookedTwice).Any() || Wallet != wallet && asked.Length == 0)
                    faults.Add($"{screen}: a press on {path} pays by itself, and a shared server takes that back: let the world pay, by call.Give");
                // Who shows ads for money is told of each; the world isn't.
                faults.AddRange(asked.Except([.. World.Requests.All, "ad_view"])
                    .Select(request => $"{screen}: a press on {path} asks for \"{request}\", and the world has no such row in Requests"));
                Open(screen);
            }
        }
        Assert.True(faults.Count == 0, string.Join('\n', faults.Distinct()));
    }

    private static string Wallet => Base.Json.Write(Inventory.Inventory);

    private void Open(E_ScreenName screen)
    {
        if (App.QuitAsked)
            _pilot.Restart();
        _pilot.WaitFor(static () => GameManager.CurrentGameState != E_CurrentGameState.none && ScreensManager.Instance is not null, 10);
        Till.Instance.Leave();
        SignIns.Leave();
        PopUpsManager.Instance!.CloseSimpleDialog();
        ScreensManager.Instance!.CloseAllScreens();
        Play.GoTo(E_CurrentGameState.dashboard);
        _pilot.WaitFor(static () => Gate.IsOpen && ScreensManager.IsFree, 10);
        _pilot.Wait(0.6f);
        if (screen != E_ScreenName.None)
            ScreensManager.Instance!.ShowScreen(screen);
        _pilot.Wait(1.5f);
    }

    /// <summary>What a press could reach: all that lies above the last ground that covers the window.</summary>
    private List<(Visual Visual, Box Box)> InFront()
    {
        App.Drawing.Collect();
        var (seen, view) = (App.Drawing.Seen().ToList(), App.Camera.View.Size * 0.98f);
        return seen[Math.Max(0, seen.FindLastIndex(one => one.Visual.TakesTouch && one.Box.Size.X > view.X && one.Box.Size.Y > view.Y))..];
    }

    /// <summary>Violet is for titles.</summary>
    private static bool AsksForPress(Visual visual) => visual.Object.Get<ShownPicture>()?.Picture?.Name is { } name
        && (name.StartsWith("button_", StringComparison.Ordinal) || name.StartsWith("slab_", StringComparison.Ordinal) && name != Picture.slab_violet.Name
            || name == Picture.close.Name || name == Picture.chevron.Name || name == Picture.toggle_off.Name || name == Picture.plus_white.Name);

    private Control? Hearer(Vector2 place) => (App.Drawing.At(place)?.Object.GetInParents<IPointerTarget>() as Behaviour)?.Object.Get<Control>();

    /// <summary>Each that shows a hand, and can be reached near its left end. What is chosen already may stay silent.</summary>
    private IEnumerable<Control> Controls() => InFront().Select(static seen => seen.Visual.Object.GetInParents<Control>()).OfType<Control>().Distinct()
        .Where(control => control.Cursor == Cursor.Hand && Hearer(EndOf(control)) == control
            && !control.Object.GetAll<ShownPicture>().Exists(static shown => shown.Picture == Picture.selected || shown.Picture == Picture.day_chosen));

    private static Vector2 EndOf(Control control) => control.Rect.WorldBounds is var box ? box.Min + box.Size * new Vector2(0.015f, 0.5f) : default;

    private bool IsAnswered(Control control, out bool paysAtOnce)
    {
        var (before, wallet) = (Look(), Wallet);
        App.Pointer.Press(App.Camera.WorldToScreen(EndOf(control)));
        _pilot.Wait(0.12f);
        App.Pointer.Release(App.Pointer.Screen);
        paysAtOnce = Wallet != wallet;
        return _pilot.WaitFor(() => App.QuitAsked || Look() != before, 2);
    }

    /// <summary>All that can be read and seen now, wherever it stands.</summary>
    private string Look()
    {
        App.Drawing.Collect();
        return $"{App.Device.OpenedLink} {App.TextInput.Active} " + string.Join('|', App.Drawing.Seen().Select(static seen =>
            $"{seen.Visual.Object.Name} {Sight.TextOf(seen.Visual.Object)} {seen.Visual.Object.Get<ShownPicture>()?.Picture?.Name} {seen.Visual.Color}"));
    }
}
