using System.Numerics;
using Morvane.Engine;

namespace Morvane.Game.DevTools;

/// <summary>A living scene of all that the engine can show, for looking at it and for measuring.</summary>
public sealed class Stage(StageArt art, StageBoard board) : Behaviour
{
    public const string Name = "Stage";

    private static readonly Color Ink = Color.Hex("#4B3563"), SoftInk = Color.Hex("#7A6690");
    private static readonly Color Paper = Color.Hex("#FFF8EA"), SecondPaper = Color.Hex("#F3E6D0");

    public static void Build(Scene scene)
    {
        var art = new StageArt();
        scene.AddCanvas("Backdrop", "Default").Add(new Landscape());
        var page = scene.AddCanvas("Interface", "UI").AddPage();
        var room = page.AddRect("Room").At(20, 360, 1202, 1430).Pin(Side.All);
        page.Add(new Stage(art, scene.Add("Board").Add(new StageBoard(art, room))));
    }

    protected override void OnCreated()
    {
        Rect.AddLabel("MORVANE", Title).Centred(621, 124).Pin(Side.Top);
        AddGreetings(["Good morning", "Buenos días", "Доброе утро", "Καλημέρα"], 250);
        AddGreetings([In("Deva", "सुप्रभात"), In("Hans", "早上好"), In("Jpan", "おはよう"), In("Kore", "좋은 아침")], 314);

        var panel = Rect.AddBox(Paper, 48).At(40, 1830, 740, 818).Pin(Side.Bottom);
        panel.Shadow = new Shadow(Ink.WithAlpha(0.35f), new Vector2(0, -8), 14);
        var days = panel.AddList<int, DayRow>([.. Enumerable.Range(1, 1000)], rowHeight: 112, spacing: 12).Fill(24).Named("Days");
        days.Fade = 60;

        AddButton("SHUFFLE", "#2FA37C", "#1F7F60", 1830, board.Shuffle);
        AddButton("ANY DAY", "#4FA9D8", "#2F82B0", 2040, () => days.JumpTo(App.Random.Range(0, 1000), 0.5f, 0.8f));
        var petals = AddButton("PETALS", "#F8B53A", "#D98A1C", 2250, () => board.Burst(Vector2.Zero, 150));
        petals.Object.ScaleTo(1.05f, 0.9f).Ease(Ease.InOutSine).Loops(-1, Loop.YoYo);
        AddButton("TUNE", "#A98BD6", "#8467B5", 2460, () => board.PlayTune());
        AddDrift();
    }

    protected override void OnDestroyed() => art.Dispose();

    private static void Title(Label label)
    {
        (label.Size, label.Weight, label.Color, label.LetterSpacing) = (176, Weight.Black, Ink, 0.01f);
        label.Outline = new Outline(Paper, 12);
        label.Shadow = new Shadow(Ink.WithAlpha(0.3f), new Vector2(0, -10), 8);
    }

    /// <summary>Nothing where this machine has no typeface for the script.</summary>
    private string? In(string script, string text) => App.Fonts.FindForScript(script) is null ? null : text;

    private void AddGreetings(string?[] texts, float y)
    {
        var row = Rect.AddRow(spacing: 44).Centred(621, y, 1200, 60).Pin(Side.Top);
        foreach (var text in texts)
            if (text is not null)
                row.AddLabel(text, 42, Ink);
    }

    private Button AddButton(string text, string face, string edge, float y, Action tapped)
    {
        var button = Rect.AddButton(StageArt.Pebble(face, edge), text, tapped).At(812, y, 390, 188).Pin(Side.Bottom).Named(text);
        button.Label!.Shadow = new Shadow(Color.Hex(edge), new Vector2(0, -3));
        return button;
    }

    /// <summary>Petals in the morning wind, in front of everything.</summary>
    private void AddDrift()
    {
        var drift = Rect.AddRect("Drift").At(-100, -80, 1442, 40).Pin(Side.Top).Add(new Particles
        {
            Emission = new Emission
            {
                Sprites = [art.Petal],
                Rate = 4,
                Life = (12, 18),
                Direction = (-110, -60),
                Speed = (120, 260),
                Size = (20, 44),
                Rotation = (0, 360),
                Spin = (-60, 60),
                Fade = new Curve((0, 0), (0.05f, 1), (0.9f, 1), (1, 0)),
            },
        });
        drift.Play();
    }

    private sealed class DayRow : ListRow<int>
    {
        private Image _tile = null!;
        private Label _day = null!, _date = null!;

        protected override void OnCreated()
        {
            Rect.AddBox(SecondPaper, 28).Fill();
            _tile = Rect.AddImage(null).At(20, 12, 80, 88);
            _day = Rect.AddLabel("", 46, Ink).At(124, 28);
            _date = Rect.AddLabel("", 36, SoftInk).At(360, 28, 300, 56).With(label => label.Align = Align.Right);
        }

        public override void Show(int day)
        {
            var tiles = Object.GetInParents<Stage>()!.Art.Tiles;
            _tile.Sprite = tiles[day % tiles.Length];
            _day.Text = $"Day {day}";
            _date.Text = App.Clock.Now.AddDays(day - 1).ToString("d MMM yyyy");
        }
    }

    private StageArt Art => art;
}
