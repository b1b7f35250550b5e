/*
 * Puts the tile board, texts in several scripts, a long list and animated buttons into one scene.
 * OnCreated only starts loading; C_AddContent waits for both atlases and then builds everything in
 * a fixed order, because the board needs the sprites and the buttons need the board. The scene
 * holds the tileset until it is destroyed.
 */
using System.Numerics;

namespace Morvane.Game.DevTools;

/// <summary>Test scene that shows all features of the engine in the style of the game, for visual checks and benchmarks.</summary>
public sealed class EngineDemo : Behaviour
{
    private AtlasHolder _atlases = null!;
    /// <summary>
    /// Owned by this scene and released in OnDestroyed. The sprites in _tiles are valid only until
    /// then.
    /// </summary>
    private AssetHandle<Atlas> _tileset = null!;
    private DemoSounds _sounds = null!;
    private DemoBoard _board = null!;
    private DemoTileSprites _tiles = null!;

    public static void Build(Scene scene)
    {
        Garden.ShowImmediately(scene.App, 1);
        scene.AddCanvas("Interface", "UI").AddPage().Add<EngineDemo>();
    }

    protected override void OnCreated()
    {
        _atlases = Object.Add(new AtlasHolder("effects"));
        _tileset = App.Content.Load<Atlas>(DemoTileSprites.AtlasAddress);
        _sounds = new DemoSounds(App);
        Run(C_AddContent());
    }

    protected override void OnDestroyed() => _tileset.Release();

    private IEnumerator<Wait> C_AddContent()
    {
        // DemoTileSprites reads the loaded atlas as soon as it is constructed, and the board looks
        // up its petal sprites on creation, so nothing may be built earlier.
        yield return Wait.Until(() => _tileset.IsDone && _atlases.Ready);
        _tiles = new DemoTileSprites(_tileset);
        var boardArea = Rect.AddRect("Room").At(20, 360, 1202, 1430).Pin(Side.All);
        // Must precede AddButtons: _board.Shuffle and _board.PlayTune bind to the board when the
        // buttons are added, not when they are tapped.
        _board = App.Scenes.Active!.AddObject("Board").Add(new DemoBoard(_tiles, _sounds, boardArea));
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
        // Scripts without a font yield null, which AddGreetings skips, so the row shows neither a
        // gap nor missing glyphs.
        string?[] greetingsInOtherScripts =
        [
            GetTextIfSupported("Deva", "सुप्रभात"),
            GetTextIfSupported("Hans", "早上好"),
            GetTextIfSupported("Jpan", "おはよう"),
            GetTextIfSupported("Kore", "좋은 아침"),
        ];
        AddGreetings(greetingsInOtherScripts, 314);
    }

    private void AddButtons()
    {
        var panel = Rect.AddPanel().At(40, 1830, 740, 818).Pin(Side.Bottom);
        var days = panel.AddList<int, DayRow>([.. Enumerable.Range(1, 1000)], rowHeight: 112, spacing: 12)
            .Fill(new Edges(36, 34, 36, 50)).Named("Days");
        days.FadeLength = 60;

        AddButton(Theme.Jade, "SHUFFLE", 1830, _board.Shuffle);
        // Picks an index from 0 to 999, which stands for day 1 to 1000.
        AddButton(Theme.Blue, "ANY DAY", 2040, () => days.ScrollToCell(App.Random.Range(0, 1000), 0.5f, 0.8f));
        // Zero is the centre of the board, since positions are local to it and the layers are laid
        // out around that point.
        var petals = AddButton(Theme.Gold, "PETALS", 2250, () => _board.EmitPetals(Vector2.Zero, 150));
        petals.Object.ScaleTo(1.05f, 0.9f).SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo);
        AddButton(Theme.Lavender, "TUNE", 2460, _board.PlayTune);
    }

    /// <summary>Returns the text, or null if this computer has no font for its script.</summary>
    private string? GetTextIfSupported(string scriptCode, string text) => App.Fonts.FindForScript(scriptCode) is null ? null : text;

    private void AddGreetings(string?[] texts, float y)
    {
        var row = Rect.AddRow(spacing: 44).Centred(621, y, 1200, 60).Pin(Side.Top);
        foreach (var text in texts)
            if (text is not null)
                row.AddLabel(text, Theme.StyleText);
    }

    /// <summary>
    /// Plays the click before the action. The callers step y by 210, which leaves 22 between
    /// buttons 188 high.
    /// </summary>
    private Button AddButton(ThemeColor color, string text, float y, Action tapped) =>
        Rect.AddButton(color, text, () =>
        {
            _sounds.Play(E_AudioClipType.sfx_buttonClick);
            tapped();
        }).At(812, y, 390, 188).Pin(Side.Bottom).Named(text);

    /// <summary>
    /// OnCreated builds the row with empty parts, and Show fills them in for a day.
    /// </summary>
    private sealed class DayRow : ListRow<int>
    {
        private Image _tileImage = null!;
        private Label _dayLabel = null!, _dateLabel = null!;

        protected override void OnCreated()
        {
            Rect.AddPicture(Picture.card_sand).Fill();
            _tileImage = Rect.AddImage(null).At(20, 12, 80, 88);
            _dayLabel = Rect.AddLabel("", Theme.StyleText).At(124, 28);
            _dateLabel = Rect.AddLabel("", Theme.StyleFootnote).At(340, 28, 300, 56).With(label => label.Align = Align.Right);
        }

        public override void Show(int day)
        {
            // The list creates the rows itself, so a row gets the sprites from the EngineDemo
            // above it in the scene. This needs _tiles to be set before the list is added.
            var faces = Object.GetBehaviourInParents<EngineDemo>()!._tiles.Faces;
            // The remainder repeats the faces over the 1000 days; a day equal to the number of
            // faces gets face 0.
            _tileImage.Sprite = faces[day % faces.Length];
            _dayLabel.Text = $"Day {day}";
            // Day 1 is today, hence the - 1.
            _dateLabel.Text = App.Clock.Now.AddDays(day - 1).ToString("d MMM yyyy");
        }
    }
}
