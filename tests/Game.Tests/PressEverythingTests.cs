using System.Numerics;

namespace Morvane.Game.Tests;

/// <summary>
/// Opens every screen, and presses every button there: near its left end, and for as long as a human would. What looks like a button must
/// be one, every press must have a visible effect, and the server must know of everything that is credited.
/// </summary>
public sealed class PressEverythingTests : IDisposable
{
    /// <summary>Screens that only work on certain occasions, such as a holiday.</summary>
    private static readonly E_ScreenName[] _occasionalScreens =
        [E_ScreenName.Tutorial, E_ScreenName.FTUETutorial, E_ScreenName.HolidayGift, E_ScreenName.NewTilesetPurchased, E_ScreenName.NoMoreMoves];

    /// <summary>
    /// Requests for older rewards, which the game credits at once, and the server to its own copy of the wallet. All other rewards must be credited
    /// by the server, with <c>context.CreditReward</c>.
    /// </summary>
    private static readonly string[] _requestsCreditedTwice = ["level_start", "objectives_collect", "zen_event_claim"];

    private readonly Pilot _pilot = TestGame.StartOnDashboard();

    private App App => _pilot.App;

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void Everything_that_looks_like_a_button_reacts_and_leaves_rewards_to_the_server()
    {
        _pilot.Execute("career 90");
        foreach (var tutorial in Tutorials.All)
            TutorialSO.MarkSeen(tutorial.Id);
        var faults = new List<string>();
        foreach (var screen in Enum.GetValues<E_ScreenName>().Where(screen => ScreenTable.FindRow(screen) is not null)
            .Union(PlaceTable.Rows.Select(static row => row.Screen)).Except(_occasionalScreens).Prepend(E_ScreenName.None))
        {
            Open(screen);
            faults.AddRange(GetReachableVisuals().Where(seen => LooksLikeButton(seen.Visual) && FindControlAt(seen.Box.Centre) is null)
                .Select(seen => $"{screen}: {seen.Visual.Object.Path} looks like a button, but does not react"));
            for (var i = 0; GetControls().ElementAtOrDefault(i) is { } control; i++)
            {
                var path = control.Object.Path;
                var wallet = Wallet;
                var sentBefore = Requests.Sent.Count();
                if (!HasEffect(control, out var changesWalletAtOnce))
                    faults.Add($"{screen}: a press on {path} has no visible effect");
                _pilot.WaitFor(() => App.QuitRequested, 0.1f);
                string[] requests = [.. Requests.Sent.Skip(sentBefore).Select(static request => request.Split(' ')[0])];
                // Only a change right after the press is the game's own. Later ones may come from the server's response.
                if (changesWalletAtOnce && !requests.Intersect(_requestsCreditedTwice).Any() || Wallet != wallet && requests.Length == 0)
                    faults.Add($"{screen}: a press on {path} changes the wallet itself, which a shared server reverts: use context.CreditReward");
                // Servers ignore ad_view, which reports the revenue of an ad.
                faults.AddRange(requests.Except([.. World.RequestRouter.RequestNames, "ad_view"])
                    .Select(request => $"{screen}: a press on {path} sends \"{request}\", which has no handler in RequestRouter"));
                Open(screen);
            }
        }
        Assert.True(faults.Count == 0, string.Join('\n', faults.Distinct()));
    }

    private static string Wallet => Base.Json.Write(Inventory.Inventory);

    private void Open(E_ScreenName screen)
    {
        if (App.QuitRequested)
            _pilot.Restart();
        _pilot.WaitFor(static () => GameManager.CurrentGameState != E_CurrentGameState.none && ScreensManager.Instance is not null, 10);
        Checkout.Instance.CancelPurchase();
        SignInController.CancelSignIn();
        PopUpsManager.Instance!.CloseSimpleDialog();
        ScreensManager.Instance!.CloseAllScreens();
        TestGame.GoTo(E_CurrentGameState.dashboard);
        _pilot.WaitFor(static () => ButtonLock.IsOpen && ScreensManager.IsNothingOpen, 10);
        _pilot.Wait(0.6f);
        if (screen != E_ScreenName.None)
            ScreensManager.Instance!.ShowScreen(screen);
        _pilot.Wait(1.5f);
    }

    /// <summary>All visuals that a press could reach: the topmost one that covers the window, and everything above it.</summary>
    private List<(Visual Visual, Box Box)> GetReachableVisuals()
    {
        App.DrawList.Update();
        var seen = App.DrawList.GetVisibleVisuals().ToList();
        var view = App.Camera.ViewBounds.Size * 0.98f;
        return seen[Math.Max(0, seen.FindLastIndex(one => one.Visual.ReceivesInput && one.Box.Size.X > view.X && one.Box.Size.Y > view.Y))..];
    }

    /// <summary>Whether the visual shows the picture of a button. Violet slabs are titles.</summary>
    private static bool LooksLikeButton(Visual visual) => visual.Object.GetBehaviour<PictureLoader>()?.Picture?.Name is { } name
        && (name.StartsWith("button_", StringComparison.Ordinal) || name.StartsWith("slab_", StringComparison.Ordinal) && name != Picture.slab_violet.Name
            || name == Picture.close.Name || name == Picture.chevron.Name || name == Picture.toggle_off.Name || name == Picture.plus_white.Name);

    private Control? FindControlAt(Vector2 place) =>
        (App.DrawList.HitTest(place)?.Object.GetBehaviourInParents<IPointerTarget>() as Behaviour)?.Object.GetBehaviour<Control>();

    /// <summary>
    /// All controls with a hand as the cursor that can be pressed near their left end. The selected one of several choices needn't react.
    /// </summary>
    private IEnumerable<Control> GetControls() => GetReachableVisuals()
        .Select(static seen => seen.Visual.Object.GetBehaviourInParents<Control>()).OfType<Control>().Distinct()
        .Where(control => control.Cursor == Cursor.Hand && FindControlAt(GetLeftEnd(control)) == control
            && !control.Object.GetBehavioursInTree<PictureLoader>()
                .Exists(static shown => shown.Picture == Picture.selected || shown.Picture == Picture.day_chosen));

    private static Vector2 GetLeftEnd(Control control) => control.Rect.WorldBounds is var box ? box.Min + box.Size * new Vector2(0.015f, 0.5f) : default;

    private bool HasEffect(Control control, out bool changesWalletAtOnce)
    {
        var before = Describe();
        var wallet = Wallet;
        App.Pointer.Press(App.Camera.WorldToScreen(GetLeftEnd(control)));
        _pilot.Wait(0.12f);
        App.Pointer.Release(App.Pointer.ScreenPosition);
        changesWalletAtOnce = Wallet != wallet;
        return _pilot.WaitFor(() => App.QuitRequested || Describe() != before, 2);
    }

    /// <summary>Describes all visible texts and pictures, but not their positions.</summary>
    private string Describe()
    {
        App.DrawList.Update();
        return $"{App.Device.LastOpenedLink} {App.TextInput.Active} " + string.Join('|', App.DrawList.GetVisibleVisuals().Select(static seen =>
            $"{seen.Visual.Object.Name} {ScreenSnapshot.GetText(seen.Visual.Object)} {seen.Visual.Object
                .GetBehaviour<PictureLoader>()?.Picture?.Name} {seen.Visual.Color}"));
    }
}
