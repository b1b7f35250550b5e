/*
 * Checks the reward icons that fly from one rectangle to another and the lightning bolts that
 * strike tiles. The constructor places _source and _target on a fresh page, and ShowFlyingItems
 * sends icons between them. Tests advance time to a moment in mid-flight or after it, then read
 * the icon pool, where UsedObjects holds the icons under way and AvailableObjects those that can
 * be reused. The lightning test builds its own board and tiles in the scene instead.
 */
using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game.Tests.Shell;

public sealed class EffectTests : IDisposable
{
    private readonly Pilot _pilot;
    private UIRect _source = null!, _target = null!;

    public EffectTests() => _pilot = TestGame.StartPart(page =>
    {
        page.App.Scenes.Active!.AddMasterCanvas();
        _source = page.AddRect("From").Centred(621, 1800, 10, 10);
        _target = page.AddRect("To").Centred(1000, 100, 10, 10);
    });

    public void Dispose() => _pilot.Dispose();

    private static FlyingItemPool Icons => MasterCanvasManager.Instance!.flyingItemsManager.flyingItemsPool;

    /// <summary>
    /// The icon count follows the amount only within limits: 5 coins give 5 icons, an amount of 0
    /// still gives 1, and 50 flowers give 8.
    /// </summary>
    [Theory]
    [InlineData(E_RewardType.coin, 5, 5)]
    [InlineData(E_RewardType.golden_tile, 0, 1)]
    [InlineData(E_RewardType.flower, 50, 8)]
    public void Every_flying_reward_icon_arrives_exactly_once(E_RewardType reward, int amount, int icons)
    {
        var arrived = 0;
        // For flowers, the second round has 8 icons in use and 8 arrivals after 0.5 s, then none
        // in use and 16 arrivals after 2 s. The 8 available icons at the end show that the second
        // round reused those of the first.
        for (var round = 1; round <= 2; round++)
        {
            MasterCanvasManager.Instance!.ShowFlyingItems(reward, amount, _source, _target, onIconArrived: () => arrived++);
            _pilot.Wait(0.5f);
            Assert.Equal((icons, (round - 1) * icons), (Icons.UsedObjects.Count, arrived));
            _pilot.Wait(1.5f);
            Assert.Equal((0, round * icons), (Icons.UsedObjects.Count, arrived));
            Assert.Equal(Vector2.One, _target.LocalScale);
        }
        Assert.Equal(icons, Icons.AvailableObjects.Count);
    }

    [Fact]
    public void A_flying_icon_follows_a_moving_target()
    {
        MasterCanvasManager.Instance!.ShowFlyingItems(E_RewardType.coin, 1, _source, _target);
        _pilot.Wait(0.1f);
        var icon = Icons.UsedObjects[0].Object;
        _target.AnchoredPosition = new Vector2(100, -900);
        var lastPosition = Vector2.Zero;
        // Runs frame by frame until the icon is deactivated, keeping the last position it had
        // while visible.
        for (; icon.Active; _pilot.RunFrame())
            lastPosition = icon.Position;
        Assert.True(Vector2.Distance(_target.Position, lastPosition) < 0.6f, $"{lastPosition} is far from {_target.Position}");
    }

    [Fact]
    public void Flying_icons_disappear_when_their_target_is_deactivated()
    {
        MasterCanvasManager.Instance!.ShowFlyingItems(E_RewardType.coin, 8, _source, _target, delayBetweenIcons: 0.05f);
        _pilot.Wait(0.2f);
        // Eight icons start 0.05 s apart, so after 0.2 s some are flying and others are still
        // waiting; a waiting icon is not yet in UsedObjects.
        Assert.InRange(Icons.UsedObjects.Count, 2, 6);
        _target.Active = false;
        // Neither icons in flight nor those that have not started yet may be left.
        for (var frame = 0; frame < 30; frame++)
        {
            // Thirty waits cover 1.5 s, well beyond the last planned start at 7 * 0.05 = 0.35 s.
            _pilot.Wait(0.05f);
            Assert.Empty(Icons.UsedObjects);
        }
    }

    [Fact]
    public void Flying_icons_do_not_enlarge_a_hidden_target()
    {
        // Arrivals at a visible target leave it at scale 1, as the first test shows. A hidden
        // target must stay at zero, although the icon still arrives and is reported.
        _target.LocalScale = Vector2.Zero;
        _target.Active = false;
        var arrived = 0;
        MasterCanvasManager.Instance!.ShowFlyingItems(E_RewardType.undo, 1, _source, _target, onIconArrived: () => arrived++);
        _pilot.Wait(2);
        Assert.Equal((1, Vector2.Zero), (arrived, _target.LocalScale));
    }

    [Fact]
    public void EndFlightsTo_removes_flying_and_delayed_icons_of_one_target_only()
    {
        MasterCanvasManager.Instance!.ShowFlyingItems(E_RewardType.golden_tile, 8, _source, _target, delayBetweenIcons: 0.1f);
        MasterCanvasManager.Instance.ShowFlyingItems(E_RewardType.coin, 1, _target, _source);
        _pilot.Wait(0.25f);
        MasterCanvasManager.Instance.flyingItemsManager.EndFlightsTo(_target);
        // Golden tiles start 0.1 s apart, so without EndFlightsTo more of them would have started
        // by now. The coin flies the opposite way and must be the only icon left.
        _pilot.Wait(0.2f);
        Assert.Equal(_source, Assert.Single(Icons.UsedObjects).Target);
    }

    [Fact]
    public void A_lightning_bolt_strikes_its_tile_from_above_and_disappears()
    {
        var scene = _pilot.App.Scenes.Active!;
        var tile = scene.AddObject("Tile");
        tile.Position = new Vector2(1, -2);
        // Boards are moved and scaled to fit the window.
        var board = scene.AddObject("Board");
        // The offset and the scale make local and world coordinates differ. If the child adds no
        // offset, the tile at (1, -2) is at ((1 - 0) / 0.5, (-2 - 3) / 0.5) = (2, -10) for the
        // line, so a bolt that used world coordinates as its points would miss.
        board.Position = new Vector2(0, 3);
        board.LocalScale = new Vector2(0.5f);
        var thunders = board.AddChild("Thunders").Add<ThunderAnimationController>();
        thunders.ShowThunder(tile);
        var line = thunders.Object.GetBehavioursInTree<Line>()[0];
        // A snapshot of the points, needed to see below that the bolt changes its shape while it
        // is visible.
        var initialPoints = line.Points.ToArray();
        Assert.Equal(tile.Position, line.Object.LocalToWorld(initialPoints[^1]));
        Assert.InRange(line.Object.LocalToWorld(initialPoints[0]).Y, 4.5f, 5.5f);
        _pilot.Wait(0.1f);
        Assert.NotEqual(initialPoints[1], line.Points[1]);

        // A second strike elsewhere must not move the sparks of the first.
        var otherTile = scene.AddObject("Other");
        thunders.ShowThunder(otherTile);
        _pilot.Wait(0.22f);
        Assert.Equal(13, thunders.Object.GetBehavioursInTree<Particles>()[0].Count);
        Assert.Equal(tile.Position, thunders.Object.Find("Sparks")!.Position);
        _pilot.Wait(1.5f);
        Assert.DoesNotContain(thunders.Object.GetBehavioursInTree<Visual>(), visual => visual.IsActiveAndEnabled && visual is not Particles);
    }
}
