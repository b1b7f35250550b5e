using System.Numerics;

namespace Morvane.Game.Tests.Shell;

public class AnimationTests
{
    private static (Pilot, UIElementAnimation, Button) AddAnimatedButton(Func<UIElementAnimation> createAnimation)
    {
        UIElementAnimation animation = null!;
        Button button = null!;
        var pilot = TestGame.StartPart(page =>
        {
            button = page.AddButton(Theme.Jade, "PLAY", () => { }).Centred(600, 1000);
            button.Object.Add<CanvasGroup>();
            animation = button.Object.Add(createAnimation());
        });
        return (pilot, animation, button);
    }

    [Theory]
    [InlineData(E_ElementAppearAnimationType.none, 0, 0, 1, 1)]
    [InlineData(E_ElementAppearAnimationType.moveFromLeft, -300, 0, 1, 1)]
    [InlineData(E_ElementAppearAnimationType.moveFromTop, 0, 300, 1, 1)]
    [InlineData(E_ElementAppearAnimationType.moveFromRight, 300, 0, 1, 1)]
    [InlineData(E_ElementAppearAnimationType.moveFromBottom, 0, -300, 1, 1)]
    [InlineData(E_ElementAppearAnimationType.popUp, 0, 0, 0, 1)]
    [InlineData(E_ElementAppearAnimationType.scale, 0, 0, 0, 1)]
    [InlineData(E_ElementAppearAnimationType.fadeIn, 0, 0, 1, 0)]
    public void An_element_starts_hidden_and_can_be_shown_and_hidden_again(E_ElementAppearAnimationType type, float x, float y, float scale, float alpha)
    {
        var (pilot, animation, button) = AddAnimatedButton(() => new UIElementAnimation { animationType = type });
        using var _ = pilot;
        var rect = button.Rect;
        var group = button.Object.GetBehaviour<CanvasGroup>()!;
        var shown = new Vector2(600, -1000);
        var hidden = (shown + new Vector2(x, y), new Vector2(scale), alpha, false);
        Assert.Equal(hidden, GetState());

        animation.Show(true);
        Assert.True(animation.IsShown);
        pilot.Wait(0.3f);
        Assert.Equal((shown, Vector2.One, 1f, true), GetState());
        Assert.True(button.IsUsable && group.ReceivesInput);

        animation.Show(false);
        Assert.False(button.IsUsable || animation.IsShown);
        pilot.Wait(0.3f);
        Assert.Equal(hidden, GetState());

        (Vector2, Vector2, float, bool) GetState() => (rect.AnchoredPosition, rect.LocalScale, group.Alpha, rect.Active);
    }

    [Fact]
    public void An_element_that_is_shown_again_while_hiding_ends_up_visible()
    {
        var (pilot, animation, button) = AddAnimatedButton(() => new UIElementAnimation { animationType = E_ElementAppearAnimationType.popUp });
        using var _ = pilot;
        animation.Show(true);
        pilot.Wait(0.1f);
        animation.Show(false);
        animation.Show(true);
        pilot.Wait(0.5f);
        Assert.True(button.Object.Active);
        Assert.Equal(Vector2.One, button.Object.LocalScale);
    }

    [Fact]
    public void Overlapping_bounces_leave_an_element_at_its_original_size_and_place()
    {
        var (pilot, animation, button) = AddAnimatedButton(() => new UIElementAnimation { startHidden = false });
        using var _ = pilot;
        for (var i = 0; i < 7; i++)
        {
            animation.Bounce();
            pilot.Wait(0.07f);
            Assert.True(button.Object.LocalScale.X > 1);
        }
        animation.ElasticBounce(delay: 0.3f);
        animation.Jump();
        pilot.Wait(1.5f);
        Assert.Equal(Vector2.One, button.Object.LocalScale);
        Assert.Equal(-1000, button.Rect.AnchoredPosition.Y, 0.01f);
    }

    [Fact]
    public void An_element_that_is_deactivated_during_a_bounce_returns_to_its_original_size()
    {
        var (pilot, animation, button) = AddAnimatedButton(() => new UIElementAnimation { startHidden = false });
        using var _ = pilot;
        animation.Bounce();
        pilot.Wait(0.1f);
        Assert.True(button.Object.LocalScale.X > 1);
        button.Object.Active = false;
        button.Object.Active = true;
        pilot.Wait(0.5f);
        Assert.Equal(Vector2.One, button.Object.LocalScale);
    }

    [Fact]
    public void A_continuous_bounce_repeats_every_two_seconds_until_it_is_stopped()
    {
        var (pilot, animation, button) = AddAnimatedButton(() => new UIElementAnimation { startHidden = false });
        using var _ = pilot;
        animation.ContinuousBounceLessFrequency();
        animation.ContinuousBounce();
        Assert.Equal([false, true, false, true, false], SampleMovement(5));
        animation.StopContinuousBump();
        pilot.Wait(1);
        Assert.DoesNotContain(true, SampleMovement(8));

        // Returns whether the button is enlarged after 1.9, 2.9, 3.9… seconds.
        IEnumerable<bool> SampleMovement(int seconds)
        {
            pilot.Wait(0.9f);
            for (var i = 0; i < seconds; i++)
            {
                pilot.Wait(1);
                yield return button.Object.LocalScale != Vector2.One;
            }
        }
    }

    [Fact]
    public void All_effects_can_run_at_the_same_time()
    {
        using var pilot = TestGame.Start();
        pilot.Execute("effects", "wait 0.5");
        foreach (var button in pilot.Screen.Find("Buttons")!.GetBehavioursInTree<Button>())
            pilot.Execute($"tap {button.Object.Name}");
        pilot.Execute("wait 3");
    }
}
