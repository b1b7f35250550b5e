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
    public void A_press_is_answered_at_once_and_a_blocked_one_not_at_all()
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
    public void A_button_of_the_engine_is_one_of_the_game()
    {
        var plain = _play.Rect.AddButton(Color.White, "AGAIN", () => _taps++).Centred();
        using var heard = _pilot.App.Audio.Record();
        _pilot.Do("tap AGAIN");
        Assert.Equal((1, true), (_taps, heard.Loudness(0, 0.1f) > 0));
        using var hold = Gate.Hold("test");
        Assert.False(plain.Usable);
    }

    [Fact]
    public void A_guarded_button_rests_after_a_tap()
    {
        Configs.disableTimeAfterClick = 1;
        _pilot.Do("tap PLAY", "wait 0.5");
        Assert.Equal((1, false), (_taps, _play.Usable));
        _pilot.Wait(0.6f);
        Assert.True(_play.Usable);

        // A locked button must not be opened by tapping it.
        _play.Interactable = false;
        _pilot.Do("tap 621,1344", "wait 2");
        Assert.Equal((1, false), (_taps, _play.Usable));

        // A guard that ends while the gate is closed leaves the button to the gate.
        _play.Interactable = true;
        _pilot.Do("tap PLAY");
        using var hold = Gate.Hold("test");
        _pilot.Wait(2);
        Assert.False(_play.Usable);
    }

    [Fact]
    public void What_its_owner_has_switched_off_stays_so_when_the_gate_opens()
    {
        _play.Interactable = false;
        Gate.Hold("test").Dispose();
        Assert.False(_play.Usable);
        _play.Interactable = true;
        _pilot.Do("tap PLAY");
        Assert.Equal(1, _taps);
    }

    [Fact]
    public void A_button_that_appears_behind_a_closed_gate_is_blocked()
    {
        _play.Object.Active = false;
        using var hold = Gate.Hold("test");
        _play.Object.Active = true;
        Assert.False(_play.Usable);
    }
}
