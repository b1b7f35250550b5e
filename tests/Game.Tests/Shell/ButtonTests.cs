/*
 * Drives one PLAY button on a test page and checks its press animation, sound, cooldown and
 * blocking. xUnit creates a new instance for each test, so the constructor starts a fresh page
 * with zero taps and Dispose ends it. Tests act through the pilot, let time pass, then read the
 * button's scale, IsUsable and the tap counter; a block lasts until the object returned by
 * ButtonLock.Hold is disposed.
 */
namespace Morvane.Game.Tests.Shell;

public sealed class ButtonTests : IDisposable
{
    private readonly Pilot _pilot;
    private Button _playButton = null!;
    private int _taps;

    public ButtonTests() => _pilot = TestGame.StartPart(page =>
    {
        page.App.Scenes.Active!.AddMasterCanvas();
        // One test presses the middle of the screen and another taps 621,1344, so the button must
        // cover both points.
        _playButton = page.AddButton(Theme.Jade, "PLAY", () => _taps++).Centred(621, 1344);
    });

    private MultiTargetButtonConfigs Configs => _playButton.Object.GetBehaviour<MultiTargetButtonConfigs>()!;

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void A_pressed_button_shrinks_and_plays_a_sound_at_once_unless_buttons_are_blocked()
    {
        using var recording = _pilot.App.Audio.StartRecording();
        var middle = _pilot.App.Camera.ScreenSize / 2;
        _pilot.App.Pointer.Press(middle);
        _pilot.RunFrame();
        _pilot.RunFrame();
        Assert.True(_playButton.Object.LocalScale.X < 1);
        _pilot.Wait(0.1f);
        Assert.Equal(0.9f, _playButton.Object.LocalScale.X, 0.001f);
        Assert.True(recording.GetLoudness(0, 0.1f) > 0);
        // Taken while the pointer is still down: the release must bring the scale back to 1
        // without counting as a tap, hence (1, 0).
        using var hold = ButtonLock.Hold("test");
        _pilot.App.Pointer.Release(middle);
        _pilot.Wait(0.1f);
        Assert.Equal((1, 0), (_playButton.Object.LocalScale.X, _taps));

        _pilot.App.Pointer.Press(middle);
        _pilot.Wait(0.1f);
        Assert.Equal(1, _playButton.Object.LocalScale.X);
    }

    [Fact]
    public void Plain_engine_buttons_play_a_sound_and_can_be_blocked_like_game_buttons()
    {
        var engineButton = _playButton.Rect.AddButton(Color.White, "AGAIN", () => _taps++).Centred();
        using var recording = _pilot.App.Audio.StartRecording();
        _pilot.Execute("tap AGAIN");
        Assert.Equal((1, true), (_taps, recording.GetLoudness(0, 0.1f) > 0));
        using var hold = ButtonLock.Hold("test");
        Assert.False(engineButton.IsUsable);
    }

    [Fact]
    public void A_button_with_a_cooldown_is_disabled_for_a_while_after_a_tap()
    {
        Configs.disableTimeAfterClick = 1;
        _pilot.Execute("tap PLAY", "wait 0.5");
        Assert.Equal((1, false), (_taps, _playButton.IsUsable));
        // 0.5 s and 0.6 s add up to 1.1 s, just past the cooldown of 1 s.
        _pilot.Wait(0.6f);
        Assert.True(_playButton.IsUsable);

        // Tapping a disabled button must not enable it.
        _playButton.Interactable = false;
        _pilot.Execute("tap 621,1344", "wait 2");
        Assert.Equal((1, false), (_taps, _playButton.IsUsable));

        // A cooldown must not enable a button that its screen has disabled in the meantime.
        _playButton.Interactable = true;
        _pilot.Execute("tap PLAY", "wait 0.5");
        _playButton.Interactable = false;
        // The button is disabled halfway through the cooldown, and this wait runs past its end.
        _pilot.Wait(1);
        Assert.False(_playButton.IsUsable);

        // A cooldown that ends while all buttons are locked must not enable the button.
        _playButton.Interactable = true;
        _pilot.Execute("tap PLAY");
        using var hold = ButtonLock.Hold("test");
        _pilot.Wait(2);
        Assert.False(_playButton.IsUsable);
    }

    [Fact]
    public void A_disabled_button_stays_disabled_when_buttons_are_unblocked()
    {
        _playButton.Interactable = false;
        // Ending the hold must respect Interactable, which is still false.
        ButtonLock.Hold("test").Dispose();
        Assert.False(_playButton.IsUsable);
        _playButton.Interactable = true;
        _pilot.Execute("tap PLAY");
        Assert.Equal(1, _taps);
    }

    [Fact]
    public void A_button_that_appears_while_buttons_are_blocked_is_blocked_too()
    {
        // The button is inactive when the hold begins, so it has to pick up the block on
        // activation.
        _playButton.Object.Active = false;
        using var hold = ButtonLock.Hold("test");
        _playButton.Object.Active = true;
        Assert.False(_playButton.IsUsable);
    }
}
