using System.Numerics;

namespace Morvane.Game.Tests.Shell;

public sealed class PoolTests : IDisposable
{
    private readonly Pilot _pilot;
    private readonly SceneObject _otherParent;
    private readonly SpritePool _pool;

    public PoolTests()
    {
        _pilot = TestGame.StartPart(_ => { });
        _otherParent = _pilot.App.Scenes.Active!.AddObject("Elsewhere");
        _otherParent.Position = Vector2.One;
        _pool = _pilot.App.Scenes.Active.AddObject("Pool").Add(new SpritePool(place => place.Add(new SpriteView())));
    }

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void A_pool_creates_one_object_per_frame_even_if_filled_twice()
    {
        _pool.PopulatePool(5);
        _pool.PopulatePool(0);
        _pool.PopulatePool(5);
        for (var frames = 1; frames <= 12; frames++)
        {
            Assert.Equal(Math.Min(frames, 10), _pool.AvailableObjects.Count);
            _pilot.RunFrame();
        }
        Assert.All(_pool.AvailableObjects, view => Assert.False(view.Object.Active));
    }

    [Fact]
    public void A_pool_can_be_filled_again_after_it_was_deactivated_while_filling()
    {
        _pool.PopulatePool(5);
        _pool.Object.Active = false;
        _pilot.RunFrame();
        _pool.Object.Active = true;
        _pool.PopulatePool(2);
        _pilot.Wait(0.2f);
        Assert.Equal(3, _pool.AvailableObjects.Count);
    }

    [Fact]
    public void The_last_recycled_object_is_reused_first_and_has_been_reset()
    {
        SpriteView[] usedViews = [_pool.GetObject(), _pool.GetObject(), _pool.GetObject()];
        usedViews[1].Object.SetParent(_otherParent);
        usedViews[1].Object.Rotation = 30;
        _pool.RecycleObject(usedViews[0]);
        _pool.RecycleObject(usedViews[1]);
        _pool.RecycleObject(usedViews[1]);
        Assert.Equal([usedViews[0], usedViews[1]], _pool.AvailableObjects);
        Assert.Equal((_pool.Object, Vector2.Zero, 0f, false), GetPose(usedViews[1]));
        Assert.Same(usedViews[1], _pool.GetObject());
        Assert.True(usedViews[1].Object.Active);
        Assert.Same(usedViews[0], _pool.GetRefFromID(usedViews[0].Object.Id));
        Assert.Null(_pool.GetRefFromID(usedViews[0].Id));

        static (SceneObject?, Vector2, float, bool) GetPose(SpriteView view) =>
            (view.Object.Parent, view.Object.Position, view.Object.Rotation, view.Object.Active);
    }

    [Fact]
    public void ClearPool_recycles_all_objects_that_were_not_destroyed()
    {
        SpriteView[] usedViews = [_pool.GetObject(), _pool.GetObject(), _pool.GetObject(), _pool.GetObject()];
        usedViews[0].Object.SetParent(_otherParent);
        usedViews[1].Object.Destroy();
        usedViews[2].Object.Destroy();
        _pool.ClearPool(reParent: false);
        Assert.Empty(_pool.UsedObjects);
        Assert.Equal([usedViews[0], usedViews[3]], _pool.AvailableObjects);

        // Objects that were left under another parent may be destroyed with it.
        _pool.GetObject();
        _otherParent.Destroy();
        Assert.False(_pool.GetObject().Object.IsDestroyed);
    }
}
