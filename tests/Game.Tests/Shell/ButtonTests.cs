namespace Morvane.Game.Tests.Shell;

public sealed class ButtonTests : IDisposable
{
    private readonly Pilot _pilot;
    private Button _play = null!;
    private int _taps;

    public ButtonTests() => _pilot = Play.Part(page =>
    {
        page.App.Scenes.Active!.AddMasterCanvas();
        _play = page.AddPebble(Look.Jade, "PLAY", () => _taps++).Centred(621, 1344);
    });

    private MultiTargetButtonConfigs Configs => _play.Object.Get<MultiTargetButtonConfigs>()!;

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void A_pressed_button_shrinks_and_plays_a_sound_at_once_unless_buttons_are_blocked()
    {
        using var heard = _pilot.App.Audio.Record();
        var middle = _pilot.App.Camera.Screen / 2;
        _pilot.App.Pointer.Press(middle);
        _pilot.Frame();
        _pilot.Frame();
        Assert.True(_play.Object.LocalScale.X < 1);
        _pilot.Wait(0.1f);
        Assert.Equal(0.9f, _play.Object.LocalScale.X, 0.001f);
        Assert.True(heard.Loudness(0, 0.1f) > 0);
        using var hold = Gate.Hold("test");
        _pilot.App.Pointer.Release(middle);
        _pilot.Wait(0.1f);
        Assert.Equal((1, 0), (_play.Object.LocalScale.X, _taps));

        _pilot.App.Pointer.Press(middle);
        _pilot.Wait(0.1f);
        Assert.Equal(1, _play.Object.LocalScale.X);
    }

    [Fact]
    public void Plain_engine_buttons_play_a_sound_and_can_be_blocked_like_game_buttons()
    {
        var plain = _play.Rect.AddButton(Color.White, "AGAIN", () => _taps++).Centred();
        using var heard = _pilot.App.Audio.Record();
        _pilot.Do("tap AGAIN");
        Assert.Equal((1, true), (_taps, heard.Loudness(0, 0.1f) > 0));
        using var hold = Gate.Hold("test");
        Assert.False(plain.Usable);
    }

    [Fact]
    public void A_button_with_a_cooldown_is_disabled_for_a_while_after_a_tap()
    {
        Configs.disableTimeAfterClick = 1;
        _pilot.Do("tap PLAY", "wait 0.5");
        Assert.Equal((1, false), (_taps, _play.Usable));
        _pilot.Wait(0.6f);
        Assert.True(_play.Usable);

        // Tapping a disabled button must not enable it.
        _play.Interactable = false;
        _pilot.Do("tap 621,1344", "wait 2");
        Assert.Equal((1, false), (_taps, _play.Usable));

        // A cooldown that ends while the gate is closed must not enable the button.
        _play.Interactable = true;
        _pilot.Do("tap PLAY");
        using var hold = Gate.Hold("test");
        _pilot.Wait(2);
        Assert.False(_play.Usable);
    }

    [Fact]
    public void A_disabled_button_stays_disabled_when_buttons_are_unblocked()
    {
        _play.Interactable = false;
        Gate.Hold("test").Dispose();
        Assert.False(_play.Usable);
        _play.Interactable = true;
        _pilot.Do("tap PLAY");
        Assert.Equal(1, _taps);
    }

    [Fact]
    public void A_button_that_appears_while_buttons_are_blocked_is_blocked_too()
    {
        _play.Object.Active = false;
        using var hold = Gate.Hold("test");
        _play.Object.Active = true;
        Assert.False(_play.Usable);
    }
}
