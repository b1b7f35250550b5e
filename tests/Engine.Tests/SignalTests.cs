namespace Morvane.Engine.Tests;

public sealed class SignalTests : IDisposable
{
    private readonly App _app = TestApp.Start();
    private readonly Signal<int> _signal = new();
    private readonly List<string> _heard = [];

    public void Dispose() => _app.Dispose();

    private sealed class Ear(Signal<int> signal, Action<int> heard) : Behaviour
    {
        protected override void OnEnabled() => Hear(signal, heard);
    }

    private SceneObject Listen(string name, Action? then = null)
    {
        var thing = _app.Scenes.Active!.Add(name);
        thing.Add(new Ear(_signal, value =>
        {
            _heard.Add($"{name} {value}");
            then?.Invoke();
        }));
        return thing;
    }

    [Fact]
    public void One_listener_that_fails_stops_neither_the_others_nor_who_raised_it()
    {
        List<Exception> failures = [];
        _app.Failed += failures.Add;
        Listen("Ann", () => throw new InvalidOperationException("Out of breath"));
        Listen("Ben");
        _signal.Raise(1);
        Assert.Equal(["Ann 1", "Ben 1"], _heard);
        Assert.Equal("Out of breath", Assert.Single(failures).Message);
    }

    [Fact]
    public void Who_leaves_meanwhile_hears_nothing_any_more_and_who_joins_hears_the_next_time()
    {
        SceneObject ben = null!, cem = null!;
        Listen("Ann", () =>
        {
            ben.Destroy();
            (cem.Active, cem.Active) = (false, true);
        });
        ben = Listen("Ben");
        cem = Listen("Cem");
        Listen("Dee");
        _signal.Raise(1);
        Assert.Equal(["Ann 1", "Dee 1"], _heard);
        _heard.Clear();
        _signal.Raise(2);
        Assert.Equal(["Ann 2", "Dee 2"], _heard);
    }

    [Fact]
    public void Who_listens_ends_with_his_program_and_with_no_other()
    {
        Listen("Ann");
        _signal.Add(_app, value => _heard.Add($"Store {value}"));
        using (var other = TestApp.Start())
            _signal.Add(other, value => _heard.Add($"Other {value}"));
        _signal.Raise(1);
        Assert.Equal(["Ann 1", "Store 1"], _heard);
        _app.Dispose();
        Assert.Equal(0, _signal.Listeners);
    }

    [Fact]
    public void A_signal_raised_by_its_own_listener_reaches_all()
    {
        Listen("Ann", () =>
        {
            if (_heard.Count == 1)
                _signal.Raise(2);
        });
        Listen("Ben");
        _signal.Raise(1);
        Assert.Equal(["Ann 1", "Ann 2", "Ben 2", "Ben 1"], _heard);
    }

    [Fact]
    public void Raising_makes_no_garbage()
    {
        var (pair, sum) = (new Signal<int, float>(), 0f);
        _app.Scenes.Active!.Add("Ear").Add(new Ear(_signal, value => sum += value));
        pair.Add(_app, (first, second) => sum += first + second);
        TestApp.AllocatesNothing(() =>
        {
            sum = 0;
            _signal.Raise(1);
            pair.Raise(2, 0.5f);
        });
        Assert.Equal(3.5f, sum);
    }
}
