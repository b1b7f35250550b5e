using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Title of a level, with its number and the name of its chapter, or the date of a daily challenge.</summary>
public sealed class MainGameTopDisplayer : Behaviour
{
    /// <summary>
    /// Seconds for which the title stays hidden after a word of praise. Another
    /// word often follows. Without this delay, the title would flash between them.
    /// </summary>
    private const float SecondsHiddenAfterPraise = 1.5f;

    private static readonly Color _nameColorOnDark = Color.FromHex("#E6DCF2");

    private CanvasGroup _canvasGroup = null!;
    private Label _levelLabel = null!, _levelName = null!, _levelDevText = null!;

    /// <summary>The name or date below the title. The name of a level usually contains that of its chapter.</summary>
    private string _subtitle = "", _chapter = "";
    private float _nameFontSize = 42;

    /// <summary>Start of the text for developers. <see cref="AddToDevText"/> appends the colour of the pressed tile.</summary>
    private string _startDevText = "";

    /// <summary>Available width for the title, between the elements on both sides.</summary>
    public float AvailableWidth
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

    /// <summary>Number of different icons in the level; 0 if the level was resumed. Only displayed to developers.</summary>
    public int differentIcons { private get; set; }

    protected override void OnCreated()
    {
        var panel = Rect.AddRect("LevelData").Fill();
        _canvasGroup = panel.Add<CanvasGroup>();
        _levelLabel = panel.AddLabel("", Theme.StyleTitle);
        _levelLabel.WordWrap = false;
        _levelName = panel.AddLabel("").BalanceLines();
        _levelName.LineSpacing = 0.95f;
        _levelDevText = panel.AddLabel("", Theme.StyleFootnote).Centred(621, 222);
        _levelDevText.Object.Active = GameManager.Instance.InDevelopment;
        levelDataPanel = panel.AddAnimation(E_ElementAppearAnimationType.moveFromTop);
    }

    protected override void OnEnabled() => Listen(LevelLoader.HasFinishedInitialization, SetDevText);

    private void SetDevText()
    {
        _startDevText = differentIcons > 0 ? $"Different Icons: {differentIcons}" : "(Level in progress loaded)";
        _levelDevText.Text = _startDevText;
    }

    /// <summary>Adds a text to the line for developers. Replaces the text that was added before.</summary>
    public void AddToDevText(string text) => _levelDevText.Text = $"{_startDevText} - {text}";

    public void SetLevel(int level)
    {
        var chapter = Progress.CurrentlyPlayingLevelChapter;
        var subchapter = Progress.CurrentlyPlayingLevelSubchapter;
        _levelLabel.Text = Text("level_value_upper", ("level_value", Notation.SpacedNumber(level)));
        if (level > LevelNumbering.LastLevelWithOwnBoard)
        {
            _subtitle = Text("master_levels_upper");
            _chapter = "";
        }
        else
        {
            _subtitle = GetUpperText($"subchapter_name_{chapter}_{subchapter}");
            _chapter = GetUpperText($"chapter_name_{chapter}");
        }
        ApplyTextStyle(FontWeight.Bold, 42);

        static string GetUpperText(string key) => LocalizationManager.ToUpper(Text(key));
    }

    public void SetDailyChallengeTitle(DailyChallengeDayInfo day)
    {
        _levelLabel.Text = Text("daily_challenge_upper");
        _subtitle = DateTexts.FormatDate(day.Date);
        _chapter = "";
        ApplyTextStyle(FontWeight.Black, 48);
    }

    private void ApplyTextStyle(FontWeight weight, float size)
    {
        var onDark = BackgroundsController.Instance is { IsDark: true };
        _nameFontSize = size;
        _levelName.Weight = weight;
        _levelLabel.StyleForScenery(onDark);
        _levelName.StyleForScenery(onDark);
        if (onDark)
            _levelName.Color = _nameColorOnDark;
        FitTitle();
    }

    /// <summary>Adapts the title and the name below it to the available width. If the name is too long for one line, it gets two smaller ones.</summary>
    private void FitTitle()
    {
        _levelName.Text = _subtitle;
        _levelName.WordWrap = false;
        _levelName.Sized(AvailableWidth, 92).AutoFit(36, _nameFontSize);
        var needsTwoLines = _levelName.Measure().X > AvailableWidth;
        _levelName.WordWrap = needsTwoLines;
        if (needsTwoLines)
        {
            _levelName.Text = BreakNameIntoTwoLines();
            _levelName.Centred(621, 174).AutoFit(28, 38);
            _levelLabel.Centred(621, 86, AvailableWidth, 124).AutoFit(40, 92);
        }
        else
        {
            _levelName.Centred(621, 186).AutoFit(28, _nameFontSize);
            _levelLabel.Centred(621, 103, AvailableWidth, 124).AutoFit(40, 104);
        }
    }

    /// <summary>
    /// Breaks a name like "KOI POND – LIBRARY" into two lines. The chapter gets a line of its own, and the dash or comma after it is removed.
    /// </summary>
    private string BreakNameIntoTwoLines()
    {
        if (_chapter.Length == 0)
            return _subtitle;
        if (_subtitle.StartsWith(_chapter, StringComparison.Ordinal))
        {
            var rest = _subtitle[_chapter.Length..].TrimStart(' ', ',', '–', '·');
            return $"{_chapter}\n{rest}";
        }
        if (_subtitle.EndsWith(_chapter, StringComparison.Ordinal))
        {
            var rest = _subtitle[..^_chapter.Length].TrimEnd();
            return $"{rest}\n{_chapter}";
        }
        return _subtitle;
    }

    /// <summary>Hides the title while a word of praise takes its place.</summary>
    public void HideTemporarily(float seconds)
    {
        App.Tweens.Kill(_canvasGroup);
        App.Tweens.CreateSequence().SetTarget(_canvasGroup)
            .Append(_canvasGroup.FadeTo(0, 0.1f))
            .AppendInterval(seconds - 0.1f + SecondsHiddenAfterPraise)
            .Append(_canvasGroup.FadeTo(1, 0.2f));
    }
}
