/*
 * Checks how signals call their listeners when these throw, come and go, raise the signal again or
 * belong to a disposed app. AddListener attaches a Listener to a new object in the active scene,
 * and each call is written to _calls as a name and a value. The order of the entries is therefore
 * the order of the calls.
 */
namespace Morvane.Engine.Tests;

public sealed class SignalTests : IDisposable
{
    private readonly App _app = TestApp.Start();
    private readonly Signal<int> _signal = new();
    private readonly List<string> _calls = [];

    public void Dispose() => _app.Dispose();

    private sealed class Listener(Signal<int> signal, Action<int> onRaised) : Behaviour
    {
        protected override void OnEnabled() => Listen(signal, onRaised);
    }

    /// <summary>
    /// The call is logged before the action runs, so a listener whose action throws still appears
    /// in _calls.
    /// </summary>
    private SceneObject AddListener(string name, Action? action = null)
    {
        var thing = _app.Scenes.Active!.AddObject(name);
        thing.Add(new Listener(_signal, value =>
        {
            _calls.Add($"{name} {value}");
            action?.Invoke();
        }));
        return thing;
    }

    [Fact]
    public void An_exception_in_one_listener_is_reported_and_does_not_stop_the_others()
    {
        List<Exception> failures = [];
        _app.Failed += failures.Add;
        AddListener("Ann", () => throw new InvalidOperationException("Out of breath"));
        AddListener("Ben");
        _signal.Raise(1);
        Assert.Equal(["Ann 1", "Ben 1"], _calls);
        Assert.Equal("Out of breath", Assert.Single(failures).Message);
    }

    [Fact]
    public void Listeners_removed_or_added_while_a_signal_is_raised_are_not_called_by_it()
    {
        SceneObject ben = null!, cem = null!;
        // The action reads ben and cem when the signal is raised, by which time both are assigned.
        AddListener("Ann", () =>
        {
            ben.Destroy();
            cem.Active = false;
            cem.Active = true;
        });
        ben = AddListener("Ben");
        cem = AddListener("Cem");
        AddListener("Dee");
        _signal.Raise(1);
        Assert.Equal(["Ann 1", "Dee 1"], _calls);
        _calls.Clear();
        _signal.Raise(2);
        // Cem is listening again after the first raise, but Ann's action runs again and removes
        // and adds him before his turn, so he is left out once more.
        Assert.Equal(["Ann 2", "Dee 2"], _calls);
    }

    [Fact]
    public void Listeners_are_removed_only_when_their_own_app_is_disposed()
    {
        AddListener("Ann");
        _signal.Add(_app, value => _calls.Add($"Store {value}"));
        using (var other = TestApp.Start())
            _signal.Add(other, value => _calls.Add($"Other {value}"));
        _signal.Raise(1);
        Assert.Equal(["Ann 1", "Store 1"], _calls);
        // Dispose of this class disposes the same app again after the test, so App has to accept a
        // second call.
        _app.Dispose();
        Assert.Equal(0, _signal.ListenerCount);
    }

    [Fact]
    public void A_signal_raised_by_its_own_listener_reaches_all_listeners()
    {
        AddListener("Ann", () =>
        {
            // Without this condition, Ann would raise the signal without end. The nested raise
            // runs to its end before Ben gets the first value, so Ben 2 comes before Ben 1.
            if (_calls.Count == 1)
                _signal.Raise(2);
        });
        AddListener("Ben");
        _signal.Raise(1);
        Assert.Equal(["Ann 1", "Ann 2", "Ben 2", "Ben 1"], _calls);
    }

    [Fact]
    public void Raising_a_signal_allocates_nothing()
    {
        var pair = new Signal<int, float>();
        var sum = 0f;
        _app.Scenes.Active!.AddObject("Listener").Add(new Listener(_signal, value => sum += value));
        pair.Add(_app, (first, second) => sum += first + second);
        TestApp.AssertAllocatesNothing(() =>
        {
            // Starting from 0 makes the sum independent of how often the action is run: 1 + 2 +
            // 0.5 = 3.5.
            sum = 0;
            _signal.Raise(1);
            pair.Raise(2, 0.5f);
        });
        Assert.Equal(3.5f, sum);
    }
}
