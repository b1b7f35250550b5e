using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The game's own ad: another game of its makers, for five seconds.</summary>
public sealed class AdCard : ScreenBase, IUpdate
{
    private const float Seconds = 5;

    private static readonly (string Name, string Top, string Bottom)[] _games =
        [("vostrand", "#DFF1D6", "#A9D8A0"), ("tessivar", "#EBDFFA", "#BFA2E6"), ("orrindel", "#FFE6D2", "#F6B48E")];

    private Gauge _time = null!;

    public bool HasRun => _time.Part >= 1;

    protected override void Build(UIRect page)
    {
        var (name, top, bottom) = _games[App.Random.Range(0, _games.Length)];
        var window = page.AddWindow(Text("more_games_upper"), 1030, 1420);
        var stage = window.AddStage(Color.Hex(top), Color.Hex(bottom), 50).At(44, 130, 942, 1090);
        stage.AddPicture(Picture.Find($"game_{name}")!).Centred(471, 460, 640, 640);
        stage.AddLabel(Text($"{name}_capital"), Look.Title).Centred(471, 930, 860, 150).AutoFit(70, 130);
        _time = window.AddGauge(Picture.filling_gold).At(115, 1270, 800, 56);
    }

    public void Update(float seconds)
    {
        if (isScreenOpen)
            _time.Part += seconds / Seconds;
    }
}
