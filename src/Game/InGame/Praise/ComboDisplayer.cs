using System.Globalization;
using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Praises the player for completing several triples in a row, either quickly or without detours (see
/// <see cref="EncouragementSO"/>). The word for each further triple is larger and more decorated. Words appear between the
/// queue bar and the board. If tiles are in the way, or the bar at the top shows its warning, they briefly replace the title.
/// </summary>
public sealed class ComboDisplayer : Behaviour
{
    /// <summary>Seconds between the pick that completes a triple and the moment when the triple begins to vanish.</summary>
    private const float Delay = 0.75f;

    private const float Grows = 0.2f, Stays = 0.75f;

    /// <summary>Factor for the volume of each repetition of the last word, and the minimum relative volume.</summary>
    private const float Softer = 0.75f, Softest = 0.35f;

    /// <summary>Maximum width of a word at the start of its animation, when it is up to twice its final size.</summary>
    private const float WidestAtFirst = 1200;

    /// <summary>Height below the centre of the word that must be free of tiles.</summary>
    private const float RoomBelow = 105;

    /// <summary>Position and width of a word that replaces the title.</summary>
    private const float TitleX = 604, TitleY = 128, TitleWidth = 500;

    private static readonly (string Key, ComboStyle Style, string Voice)[] _words =
    [
        ("great_capital", ComboStyle.Great, "great"), ("excellent_capital", ComboStyle.Excellent, "excellent"),
        ("awesome_capital", ComboStyle.Awesome, "awesome"), ("amazing_capital", ComboStyle.Amazing, "amazing"),
        ("perfect_capital", ComboStyle.Perfect, "perfect"), ("perfect_capital_combo", ComboStyle.PerfectAgain, "perfect"),
    ];

    private readonly List<PaintedWord> _painted = [];
    private UIRect _container = null!;
    private CanvasGroup _fade = null!;
    private Company _company = null!;
    private TaskSlot _comboAnimHandle = null!;

    private static MainGameUIController? Level => MainGameUIController.Instance;

    protected override void OnCreated()
    {
        _comboAnimHandle = new TaskSlot(App);
        _container = Rect.AddRect("Word").Centred();
        _fade = _container.Add(new CanvasGroup { Alpha = 0, TakesTouch = false });
        _container.Add(Layers.InFrontOfStones);
        _company = _container.AddRect("Company").Centred().Add<Company>();
        foreach (var (key, style, _) in _words)
            _painted.Add(_container.AddRect(key).Add(new PaintedWord(style)));
        _painted.ForEach(static word => word.Object.Active = false);
    }

    protected override void OnEnabled() => Encouragement.StreakIncreased += TriggerComboAnim;
    protected override void OnDisabled() => Encouragement.StreakIncreased -= TriggerComboAnim;

    /// <param name="length">Number of triples in the series, at least 2.</param>
    public void TriggerComboAnim(int length)
    {
        var index = Math.Min(length, _words.Length + 1) - 2;
        _painted[index].Write(Text(_words[index].Key, ("num", (length - 5).ToString(CultureInfo.InvariantCulture))));
        App.Tasks.Call(Delay, () => Praise(index, length), Object);
    }

    /// <summary>Shows the word, unless the level has ended: a won level shows a ribbon instead, and a lost one needs no praise.</summary>
    private void Praise(int index, int length)
    {
        if (Gameplay is { BoardFinished: false, gameFailedQueueIsFull: false })
            _comboAnimHandle.Run(() => C_TriggerAnimation(index, length), bound: Object);
    }

    private IEnumerator<Wait> C_TriggerAnimation(int index, int length)
    {
        App.Tweens.Kill(this);
        _painted.ForEach(static word => word.Object.Active = false);
        var word = _painted[index];
        word.Object.Active = true;
        var beside = TakePlace(Rect, word, Grows + Stays);
        _fade.Alpha = 1;
        Say(length);
        word.Object.ScaleTo(1, Grows).From(MathF.Min(2, WidestAtFirst / word.Size.X)).Ease(Ease.OutCubic).On(this);
        _company.Come(word.Style, word.Size.X, Grows, beside);
        yield return Wait.Seconds(Stays);
        _company.Go(Grows);
        word.Object.ScaleTo(0, Grows).On(this);
        _fade.FadeTo(0, Grows).On(this);
        yield return Wait.Seconds(Grows);
        word.Object.Active = false;
    }

    /// <summary>Plays the spoken word. In a long series, the last word is repeated more softly each time.</summary>
    private static void Say(int length)
    {
        var (voice, again) = (GetVoiceSound(length), Math.Max(0, length - _words.Length));
        if (AudioManager.Instance is { } audio && audio.sfxList.Find(sound => sound.clipType == voice) is { } sound)
            audio.PlaySound(voice, p_newVolume: sound.volume * MathF.Max(Softest, MathF.Pow(Softer, again)));
    }

    /// <summary>Moves a word to a place where it covers no tiles, and scales it to fit there.</summary>
    /// <param name="seconds">How long the word is visible.</param>
    /// <returns>Whether there is space for decorations at the ends of the word.</returns>
    internal static bool TakePlace(UIRect place, PaintedWord word, float seconds)
    {
        var (app, width) = (word.App, word.Size.X);
        if (Level is not { } level)
            return true;
        if (Wide.Is(app) || IsFree(level))
        {
            // In wide windows, the word is to the left of the board, and as large as the space there allows.
            place.LocalScale = new Vector2(Wide.Is(app) ? MathF.Min(1.2f, MainGameUIController.LeftRoom(app) / (width + 2 * Company.Reach(word.Style))) : 1);
            place.Position = level.encouragementContainerRT.Position;
            return true;
        }
        var title = level.topDisplayer;
        title.GiveWay(seconds);
        place.LocalScale = new Vector2(MathF.Min(1, TitleWidth / width));
        place.Position = title.Object.ToWorldPoint(title.Rect.Bounds.Min with { Y = title.Rect.Bounds.Max.Y } + new Vector2(TitleX, -TitleY));
        return false;
    }

    private static bool IsFree(MainGameUIController level)
    {
        if (Settings.queueBarOnTop && level.queueBarVisualController.lowOnSpace is { Shown: true })
            return false;
        var place = level.encouragementContainerRT;
        var lowest = place.ToWorldPoint(new Vector2(0, -RoomBelow)).Y;
        return MorvaneBoardManager.Instance is not { } board
            || !board.levelLoader.AllTiles.Exists(tile => tile.Active && tile.Object.Position.Y + tile.Object.Scale.Y * MorvaneTile.Size.Y / 2 > lowest);
    }

    /// <summary>Returns the spoken word for a series, in the voice of the player's A/B test group. Some groups hear no voice.</summary>
    public static E_AudioClipType GetVoiceSound(int length)
    {
        var voice = ABTests.AudioEncouragementABTestGroup switch
        {
            "B" or "F" => "male",
            "C" or "G" => "female",
            "D" or "H" => "american",
            _ => "",
        };
        return voice.Length == 0 || length < 2 ? E_AudioClipType.none
            : Enum.Parse<E_AudioClipType>($"sfx_voice_{voice}_{_words[Math.Min(length, _words.Length + 1) - 2].Voice}");
    }
}
