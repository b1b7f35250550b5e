using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Title of a level, with its number and the name of its chapter, or the date of a daily challenge.</summary>
public sealed class MainGameTopDisplayer : Behaviour
{
    /// <summary>Vertical centres of the title and of the name below it, first for a name on one line, then for a name on two lines.</summary>
    private const float Title = 103, Name = 186, TitleOverTwoLines = 86, TwoLines = 174;

    /// <summary>Minimum font size for a name on one line. Longer names are broken into two.</summary>
    private const float SmallestName = 36;

    /// <summary>
    /// Seconds for which the title stays hidden after a word of praise. Another word often follows, and the title would only flash between the two.
    /// </summary>
    private const float NextWord = 1.5f;

    private static readonly Color _softLight = Color.Hex("#E6DCF2");

    private CanvasGroup _fade = null!;
    private Label _levelLabel = null!, _levelName = null!, _levelDevText = null!;
    private string _name = "", _chapter = "";
    private float _nameSize = 42;

    /// <summary>Available width for the title, between the elements on both sides.</summary>
    public float Room
    {
        private get;
        set
        {
            field = value;
            FitTitle();
        }
    }

    /// <summary>Animation that shows and hides the title.</summary>
    public UIElementAnimation levelDataPanel { get; private set; } = null!;

    /// <summary>Number of different icons on the board, which is displayed to developers. 0 in a resumed level.</summary>
    public int differentIcons { private get; set; }

    protected override void OnCreated()
    {
        var panel = Rect.AddRect("LevelData").Fill();
        _fade = panel.Add<CanvasGroup>();
        _levelLabel = panel.AddLabel("", Look.Title);
        _levelLabel.Wrap = false;
        _levelName = panel.AddLabel("").Even();
        _levelName.LineSpacing = 0.95f;
        _levelDevText = panel.AddLabel("", Look.Note).Centred(621, 222);
        _levelDevText.Object.Active = GameManager.Instance.InDevelopment;
        levelDataPanel = panel.AddAnimation(E_ElementAppearAnimationType.moveFromTop);
    }

    protected override void OnEnabled() => Hear(LevelLoader.HasFinishedInitialization, SetDevText);

    private void SetDevText() =>
        _levelDevText.Text = differentIcons > 0 ? $"Different Icons: {differentIcons}" : "(Level in progress loaded)";

    public void SetLevel(int level)
    {
        var (chapter, subchapter) = (Progress.CurrentlyPlayingLevelChapter, Progress.CurrentlyPlayingLevelSubchapter);
        _levelLabel.Text = Text("level_value_upper", ("level_value", Notation.SpacedNumber(level)));
        (_name, _chapter) = level > LevelNumbering.LastBuiltLevel ? (Text("master_levels_upper"), "")
            : (Name($"subchapter_name_{chapter}_{subchapter}"), Name($"chapter_name_{chapter}"));
        Write(Weight.Bold, 42);

        static string Name(string key) => LocalizationManager.InCapitals(Text(key));
    }

    public void SetDailyChallengeTitle(DailyChallengeDayInfo day)
    {
        _levelLabel.Text = Text("daily_challenge_upper");
        _chapter = "";
        _name = LocalizationManager.GetDate(day.Date);
        Write(Weight.Black, 48);
    }

    private void Write(Weight weight, float size)
    {
        var onDark = BackgroundsController.Instance is { IsDark: true };
        (_nameSize, _levelName.Weight) = (size, weight);
        _levelLabel.OnLandscape(onDark);
        _levelName.OnLandscape(onDark);
        if (onDark)
            _levelName.Color = _softLight;
        FitTitle();
    }

    private void FitTitle()
    {
        (_levelName.Text, _levelName.Wrap) = (_name, false);
        _levelName.Sized(Room, 92).AutoFit(SmallestName, _nameSize);
        var breaks = _levelName.Wrap = _levelName.Measure().X > Room;
        _levelName.Text = breaks ? InTwoLines() : _name;
        _levelName.Centred(621, breaks ? TwoLines : Name).AutoFit(28, breaks ? 38 : _nameSize);
        _levelLabel.Centred(621, breaks ? TitleOverTwoLines : Title, Room, 124).AutoFit(40, breaks ? 92 : 104);
    }

    /// <summary>
    /// Breaks a name like "KOI POND – LIBRARY" into two lines: the chapter gets its own line, and the dash or comma between the parts is removed.
    /// </summary>
    private string InTwoLines() =>
        _chapter.Length == 0 ? _name
        : _name.StartsWith(_chapter, StringComparison.Ordinal) ? $"{_chapter}\n{_name[_chapter.Length..].TrimStart(' ', ',', '–', '·')}"
        : _name.EndsWith(_chapter, StringComparison.Ordinal) ? $"{_name[..^_chapter.Length].TrimEnd()}\n{_chapter}"
        : _name;

    /// <summary>Hides the title for some seconds, while a word of praise takes its place.</summary>
    public void GiveWay(float seconds)
    {
        App.Tweens.Kill(_fade);
        App.Tweens.Sequence().On(_fade).Append(_fade.FadeTo(0, 0.1f)).Interval(seconds - 0.1f + NextWord).Append(_fade.FadeTo(1, 0.2f));
    }
}
