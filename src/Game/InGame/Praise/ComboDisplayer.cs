using System.Globalization;
using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Praises the player for several triples in a row that each took only a few seconds, or only a few picks (see <see
/// cref="EncouragementSO"/>). Each further triple gets a larger word with more decorations. The word appears
/// between the queue bar and the board. If tiles or a warning are in the way, it briefly replaces the title.
/// </summary>
public sealed class ComboDisplayer : Behaviour
{
    /// <summary>Seconds from the pick that completes a triple until the praise for it. Meanwhile, the tile lands, and the triple begins to vanish.</summary>
    private const float PraiseDelay = 0.75f;

    private const float GrowDuration = 0.2f, VisibleDuration = 0.75f;

    private const float
        // In a long streak, the highest praise is repeated. Each repetition multiplies its volume by this factor.
        RepetitionVolumeFactor = 0.75f,
        // Minimum volume of repeated praise, relative to the first time.
        MinVolume = 0.35f;

    /// <summary>Maximum width of a word at the start of its animation, when words have up to twice their final size.</summary>
    private const float MaxWidthAtStart = 1200;

    /// <summary>Height of the area below the word's centre that must be free of tiles.</summary>
    private const float SpaceBelowWord = 105;

    /// <summary>Position and maximum width of a word that replaces the title.</summary>
    private const float TitleX = 604, TitleY = 128, TitleWidth = 500;

    private static readonly (string Key, ComboStyle Style, string Voice)[] _words =
    [
        ("great_capital", ComboStyle.Great, "great"), ("excellent_capital", ComboStyle.Excellent, "excellent"),
        ("awesome_capital", ComboStyle.Awesome, "awesome"), ("amazing_capital", ComboStyle.Amazing, "amazing"),
        ("perfect_capital", ComboStyle.Perfect, "perfect"), ("perfect_capital_combo", ComboStyle.PerfectAgain, "perfect"),
    ];

    private readonly List<PaintedWord> _paintedWords = [];
    private UIRect _container = null!;
    private CanvasGroup _canvasGroup = null!;
    private WordDecorations _decorations = null!;
    private TaskSlot _comboAnimHandle = null!;

    private static MainGameUIController? GameUI => MainGameUIController.Instance;

    protected override void OnCreated()
    {
        _comboAnimHandle = new TaskSlot(App);
        _container = Rect.AddRect("Word").Centred();
        _canvasGroup = _container.Add(new CanvasGroup { Alpha = 0, ReceivesInput = false });
        _container.Add(Layers.InFrontOfTiles);
        _decorations = _container.AddRect("Company").Centred().Add<WordDecorations>();
        foreach (var (key, style, _) in _words)
            _paintedWords.Add(_container.AddRect(key).Add(new PaintedWord(style)));
        _paintedWords.ForEach(static word => word.Object.Active = false);
    }

    protected override void OnEnabled() => Encouragement.StreakIncreased += TriggerComboAnim;
    protected override void OnDisabled() => Encouragement.StreakIncreased -= TriggerComboAnim;

    /// <param name="streak">Number of triples in a row, at least 2.</param>
    public void TriggerComboAnim(int streak)
    {
        var index = Math.Min(streak, _words.Length + 1) - 2;
        _paintedWords[index].SetText(Text(_words[index].Key, ("num", (streak - 5).ToString(CultureInfo.InvariantCulture))));
        App.Tasks.RunDelayed(PraiseDelay, () => ShowPraise(index, streak), Object);
    }

    /// <summary>Shows a word of praise, unless the level has ended. A won level shows a ribbon instead, and a lost one needs no praise.</summary>
    private void ShowPraise(int index, int streak)
    {
        if (Gameplay is { BoardFinished: false, gameFailedQueueIsFull: false })
            _comboAnimHandle.Run(() => C_TriggerAnimation(index, streak), owner: Object);
    }

    private IEnumerator<Wait> C_TriggerAnimation(int index, int streak)
    {
        App.Tweens.Kill(this);
        _paintedWords.ForEach(static word => word.Object.Active = false);
        var word = _paintedWords[index];
        word.Object.Active = true;
        var hasSideSpace = PlaceWordAndCheckSideSpace(Rect, word, GrowDuration + VisibleDuration);
        _canvasGroup.Alpha = 1;
        PlayVoice(streak);
        word.Object.ScaleTo(1, GrowDuration).From(MathF.Min(2, MaxWidthAtStart / word.Size.X)).SetEase(Ease.OutCubic).SetTarget(this);
        _decorations.Show(word.Style, word.Size.X, GrowDuration, hasSideSpace);
        yield return Wait.Seconds(VisibleDuration);
        _decorations.FadeOut(GrowDuration);
        word.Object.ScaleTo(0, GrowDuration).SetTarget(this);
        _canvasGroup.FadeTo(0, GrowDuration).SetTarget(this);
        yield return Wait.Seconds(GrowDuration);
        word.Object.Active = false;
    }

    /// <summary>Plays the spoken word for a streak. In a long streak, the highest praise is repeated, and becomes quieter each time.</summary>
    private static void PlayVoice(int streak)
    {
        var voice = GetVoiceSound(streak);
        var repetitions = Math.Max(0, streak - _words.Length);
        if (AudioManager.Instance is { } audio && audio.sfxList.Find(sound => sound.clipType == voice) is { } sound)
            audio.PlaySound(voice, p_newVolume: sound.volume * MathF.Max(MinVolume, MathF.Pow(RepetitionVolumeFactor, repetitions)));
    }

    /// <summary>Moves a word to a place where it covers no tiles, and scales it to fit there.</summary>
    /// <param name="container">Parent of the word, which is moved and scaled.</param>
    /// <param name="visibleSeconds">For how long the word will be visible. If it replaces the title, the title is hidden at least as long.</param>
    /// <returns>Whether there is space for decorations at the ends of the word.</returns>
    internal static bool PlaceWordAndCheckSideSpace(UIRect container, PaintedWord word, float visibleSeconds)
    {
        var app = word.App;
        var width = word.Size.X;
        if (GameUI is not { } gameUI)
            return true;
        if (WideLayout.IsActive(app) || HasRoomForPraise(gameUI))
        {
            // In wide windows, the word is to the left of the board, and scaled to fit the space there.
            container.LocalScale = new Vector2(WideLayout.IsActive(app)
                ? MathF.Min(1.2f, MainGameUIController.GetWidthLeftOfQueueBar(app) / (width + 2 * WordDecorations.GetOverhang(word.Style))) : 1);
            container.Position = gameUI.encouragementContainerRT.Position;
            return true;
        }
        var title = gameUI.topDisplayer;
        title.HideTemporarily(visibleSeconds);
        container.LocalScale = new Vector2(MathF.Min(1, TitleWidth / width));
        container.Position = title.Object.LocalToWorld(title.Rect.Bounds.Min with { Y = title.Rect.Bounds.Max.Y } + new Vector2(TitleX, -TitleY));
        return false;
    }

    /// <summary>Whether a word fits between the queue bar and the board, without covering a warning or a tile.</summary>
    private static bool HasRoomForPraise(MainGameUIController gameUI)
    {
        if (Settings.queueBarOnTop && gameUI.queueBarVisualController.lowOnSpace is { Shown: true })
            return false;
        var place = gameUI.encouragementContainerRT;
        var lowest = place.LocalToWorld(new Vector2(0, -SpaceBelowWord)).Y;
        return MorvaneBoardManager.Instance is not { } board
            || !board.levelLoader.AllTiles.Exists(tile => tile.Active && tile.Object.Position.Y + tile.Object.Scale.Y * MorvaneTile.Size.Y / 2 > lowest);
    }

    /// <summary>Returns the spoken word for a streak, in the voice for the player's A/B test group. Some groups hear no voice.</summary>
    public static E_AudioClipType GetVoiceSound(int streak)
    {
        var voice = ABTests.AudioEncouragementABTestGroup switch
        {
            "B" or "F" => "male",
            "C" or "G" => "female",
            "D" or "H" => "american",
            _ => "",
        };
        return voice.Length == 0 || streak < 2 ? E_AudioClipType.none
            : Enum.Parse<E_AudioClipType>($"sfx_voice_{voice}_{_words[Math.Min(streak, _words.Length + 1) - 2].Voice}");
    }
}
