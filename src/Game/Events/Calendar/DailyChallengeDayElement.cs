namespace Morvane.Game;

/// <summary>Day of the calendar. Its appearance shows whether the day's challenge is won, started, selected or in the future.</summary>
public sealed class DailyChallengeDayElement : Behaviour
{
    private static readonly Color FutureDayColor = new(0.3137255f, 0.1333333f, 0.682353f);

    private Image _background = null!, _star = null!, _completedRing = null!;
    private UIRect _progressBar = null!;
    private Image _fillImage = null!;
    private Label _dayNumberLabel = null!;
    private Action<DateTime>? _clickedAction;

    /// <summary>Date of this day in the calendar.</summary>
    private DateTime _currentDate;

    protected override void OnCreated()
    {
        _background = Rect.AddPicture(Picture.day).Fill();
        _dayNumberLabel = _background.AddLabel("", Theme.StyleHeading).With(label => label.FontSize = 66).Centred(73, 70);
        _progressBar = _background.AddBox(Color.FromHex("#BF9C70"), 11).At(23, 102, 100, 22).Rect;
        _fillImage = _progressBar.AddBox(Theme.Jade, 11).At(0, 0, 100, 22);
        _star = _background.AddPicture(Picture.day_star).Centred(73, 72, 134, 134);
        _completedRing = _background.AddPicture(Picture.ring).Centred(73, 72, 186, 186);
        _background.MakeButton(DayClicked);
    }

    /// <param name="progress">Fraction of the day's board that is cleared, from 0 to 1.</param>
    /// <param name="onClicked">Called when the day is tapped. Future days can't be tapped.</param>
    public void SetDayStatus(DateTime date, bool isSelected, bool isWon, float progress, bool isFuture, Action<DateTime>? onClicked)
    {
        _currentDate = date;
        _clickedAction = onClicked;
        _dayNumberLabel.Text = isWon ? "" : $"{date.Day}";
        _dayNumberLabel.Color = GetNumberColor(isSelected, isFuture);
        _background.Show(GetBackgroundPicture(isSelected, isWon, isFuture));
        _background.ReceivesInput = !isFuture && onClicked is not null;
        _star.Object.Active = isWon;
        _completedRing.Object.Active = isWon && isSelected;

        // A won day can be played again, but still shows only its star.
        var isStarted = !isWon && progress is > 0 and < 1;
        _progressBar.Active = isStarted;
        // Make the bar wide enough for its two rounded ends, even if there is little progress.
        _fillImage.Sized(22 + 78 * progress);
        // The selected day is jade, so its progress bar is white.
        _fillImage.Color = isSelected ? Color.White : Theme.Jade;
        _dayNumberLabel.Rect.Centred(73, isStarted ? 56 : 70);
    }

    private static Color GetNumberColor(bool isSelected, bool isFuture)
    {
        if (isSelected)
            return Color.White;
        return isFuture ? FutureDayColor : Color.Black;
    }

    private static Picture GetBackgroundPicture(bool isSelected, bool isWon, bool isFuture)
    {
        if (isFuture)
            return Picture.day_later;
        // A selected day that is won has a ring around its star instead.
        return isSelected && !isWon ? Picture.day_chosen : Picture.day;
    }

    public void DayClicked() => _clickedAction?.Invoke(_currentDate);
}
