namespace Morvane.Game;

/// <summary>A day of the calendar. Its face tells whether it is won, begun, chosen or still to come.</summary>
public sealed class DailyChallengeDayElement : Behaviour
{
    private static readonly Color FutureDayColor = new(0.3137255f, 0.1333333f, 0.682353f);

    private Image _face = null!, _star = null!, _completedRing = null!;
    private UIRect _progressBar = null!;
    private Image _fillImage = null!;
    private Label _dayNumberLabel = null!;
    private Action<DateTime>? _clickedAction;
    private DateTime _currentDate;

    protected override void OnCreated()
    {
        _face = Rect.AddPicture(Picture.day).Fill();
        _dayNumberLabel = _face.AddLabel("", Look.Heading).With(label => label.Size = 66).Centred(73, 70);
        _progressBar = _face.AddBox(Color.Hex("#BF9C70"), 11).At(23, 102, 100, 22).Rect;
        _fillImage = _progressBar.AddBox(Look.Jade, 11).At(0, 0, 100, 22);
        _star = _face.AddPicture(Picture.day_star).Centred(73, 72, 134, 134);
        _completedRing = _face.AddPicture(Picture.ring).Centred(73, 72, 186, 186);
        _face.OnTap(DayClicked);
    }

    /// <param name="progress">How much of its board is cleared, from 0 to 1.</param>
    /// <param name="clicked">Hears of a tap; a day that is still to come takes none.</param>
    public void SetDayStatus(DateTime date, bool selected, bool won, float progress, bool future, Action<DateTime>? clicked)
    {
        (_currentDate, _clickedAction) = (date, clicked);
        _dayNumberLabel.Text = won ? "" : $"{date.Day}";
        _dayNumberLabel.Color = selected ? Color.White : future ? FutureDayColor : Color.Black;
        _face.Show(future ? Picture.day_later : selected && !won ? Picture.day_chosen : Picture.day).TakesTouch = !future && clicked is not null;
        (_star.Object.Active, _completedRing.Object.Active) = (won, won && selected);
        _progressBar.Active = progress is > 0 and < 1;
        // With both round ends, however little there is.
        _fillImage.Sized(22 + 78 * progress);
        // The chosen day is jade itself.
        _fillImage.Color = selected ? Color.White : Look.Jade;
        _dayNumberLabel.Rect.Centred(73, _progressBar.Active ? 56 : 70);
    }

    public void DayClicked() => _clickedAction?.Invoke(_currentDate);
}
