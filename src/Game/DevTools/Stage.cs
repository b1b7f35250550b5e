using System.Numerics;

namespace Morvane.Game.DevTools;

/// <summary>Test scene with everything that the engine can show, in the style of the game. Used for visual checks and measurements.</summary>
public sealed class Stage : Behaviour
{
    public const string Name = "Stage";

    private HeldArt _art = null!;
    private AssetHandle<Atlas> _tileset = null!;
    private StageSounds _sounds = null!;
    private StageBoard _board = null!;
    private StageTiles _tiles = null!;

    public static void Build(Scene scene)
    {
        Garden.Open(scene.App, 1);
        scene.AddCanvas("Interface", "UI").AddPage().Add<Stage>();
    }

    protected override void OnCreated()
    {
        _art = Object.Add(new HeldArt("effects"));
        _tileset = App.Content.Load<Atlas>(StageTiles.Address);
        _sounds = new StageSounds(App);
        Run(Open());
    }

    protected override void OnDestroyed() => _tileset.Release();

    private IEnumerator<Wait> Open()
    {
        yield return Wait.Until(() => _tileset.Done && _art.Ready);
        _tiles = new StageTiles(_tileset);
        var room = Rect.AddRect("Room").At(20, 360, 1202, 1430).Pin(Side.All);
        _board = App.Scenes.Active!.Add("Board").Add(new StageBoard(_tiles, _sounds, room));
        AddTexts();
        AddButtons();
        _sounds.Play(E_AudioClipType.music_background_dashboard);
    }

    private void AddTexts()
    {
        Rect.AddRoundButton(Picture.gear, () => _sounds.Play(E_AudioClipType.sfx_bell_tones)).Centred(108, 112).Pin(Side.TopLeft);
        Rect.AddPicture(Picture.logo).Sized(640, 174).Centred(600, 120).Pin(Side.Top);
        Rect.AddCounter(Picture.coin, "1 250").At(914, 66).Pin(Side.TopRight);
        AddGreetings(["Good morning", "Buenos días", "Доброе утро", "Καλημέρα"], 250);
        AddGreetings([In("Deva", "सुप्रभात"), In("Hans", "早上好"), In("Jpan", "おはよう"), In("Kore", "좋은 아침")], 314);
    }

    private void AddButtons()
    {
        var panel = Rect.AddPanel().At(40, 1830, 740, 818).Pin(Side.Bottom);
        var days = panel.AddList<int, DayRow>([.. Enumerable.Range(1, 1000)], rowHeight: 112, spacing: 12)
            .Fill(new Edges(36, 34, 36, 50)).Named("Days");
        days.Fade = 60;

        AddButton(Look.Jade, "SHUFFLE", 1830, _board.Shuffle);
        AddButton(Look.Blue, "ANY DAY", 2040, () => days.JumpTo(App.Random.Range(0, 1000), 0.5f, 0.8f));
        AddButton(Look.Gold, "PETALS", 2250, () => _board.Burst(Vector2.Zero, 150))
            .Object.ScaleTo(1.05f, 0.9f).Ease(Ease.InOutSine).Loops(-1, Loop.YoYo);
        AddButton(Look.Lavender, "TUNE", 2460, _board.PlayTune);
    }

    /// <summary>Returns the text, or null if this computer has no font for its script.</summary>
    private string? In(string script, string text) => App.Fonts.FindForScript(script) is null ? null : text;

    private void AddGreetings(string?[] texts, float y)
    {
        var row = Rect.AddRow(spacing: 44).Centred(621, y, 1200, 60).Pin(Side.Top);
        foreach (var text in texts)
            if (text is not null)
                row.AddLabel(text, Look.Text);
    }

    private Button AddButton(Tone tone, string text, float y, Action tapped) =>
        Rect.AddPebble(tone, text, () =>
        {
            _sounds.Play(E_AudioClipType.sfx_buttonClick);
            tapped();
        }).At(812, y, 390, 188).Pin(Side.Bottom).Named(text);

    private sealed class DayRow : ListRow<int>
    {
        private Image _tile = null!;
        private Label _day = null!, _date = null!;

        protected override void OnCreated()
        {
            Rect.AddPicture(Picture.card_sand).Fill();
            _tile = Rect.AddImage(null).At(20, 12, 80, 88);
            _day = Rect.AddLabel("", Look.Text).At(124, 28);
            _date = Rect.AddLabel("", Look.Note).At(340, 28, 300, 56).With(label => label.Align = Align.Right);
        }

        public override void Show(int day)
        {
            var faces = Object.GetInParents<Stage>()!._tiles.Faces;
            _tile.Sprite = faces[day % faces.Length];
            _day.Text = $"Day {day}";
            _date.Text = App.Clock.Now.AddDays(day - 1).ToString("d MMM yyyy");
        }
    }
}
