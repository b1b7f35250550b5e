namespace Morvane.Game;

/// <summary>
/// Full-screen ad for another game by the same makers. The game is paused meanwhile, so the ad measures the time itself and has no animations.
/// </summary>
public sealed class AdCard(HouseAd ad, bool pays) : Behaviour
{
    /// <summary>Seconds before an interstitial can be closed, and before it closes by itself.</summary>
    public const float Shortest = 3, Longest = 12;

    /// <summary>Seconds before a rewarded ad grants its reward and closes.</summary>
    public const float RewardTime = 5;

    private float _time;
    private bool _shows;
    private Label _countdown = null!;
    private UIRect _question = null!;
    private Button _close = null!;
    private CanvasGroup _all = null!;

    /// <summary>Raised when the ad closes. True if the player has earned the reward.</summary>
    public event Action<bool>? Closed;

    /// <summary>True once all pictures have loaded.</summary>
    public bool Ready => Object.GetAll<ShownPicture>().TrueForAll(static picture => picture.Ready);

    protected override void OnCreated()
    {
        // Invisible until the pictures have loaded, but already blocks input to the game.
        _all = Object.Add(new CanvasGroup());
        _all.Alpha = 0;
        Rect.AddBox(Color.Black).Fill().TakesTouch = true;
        var page = ((UICanvas)Object).AddPage("Panel");
        AddLand(page, Picture.Find($"poster_{ad.Game}")!);
        page.AddPill(Text("ad_card_desc"), dark: true).Centred(621, 130).Pin(Side.Top);
        page.AddLabel(Text($"{ad.Game}_capital"), Look.Title).Centred(621, 2110, 1100, 190).AutoFit(90, 170).With(Rim).Pin(Side.Bottom);
        page.AddLabel(Text($"{ad.Game}_desc"), Look.Text).With(label => label.Size = 52).Balance(1000).Centred(621, 2290).With(Rim).Pin(Side.Bottom);
        _countdown = page.AddLabel("", Look.Text).Centred(621, 2480, 980, 70).AutoFit(32, 46).With(Rim).Pin(Side.Bottom);
        _close = page.AddClose(Close).Centred(1130, 130).Pin(Side.Top);
        _close.Object.Active = false;
        BuildQuestion(page);
        Tell();
    }

    /// <summary>
    /// Adds the poster. In landscape windows, mirrored copies continue the picture at both sides. In very tall windows, the poster is enlarged.
    /// </summary>
    private void AddLand(UIRect page, Picture poster)
    {
        var land = page.AddRect("Land").At(0, 0, poster.Width, poster.Height).Pin(Side.Bottom);
        foreach (var place in (ReadOnlySpan<int>)[-3, 3, -2, 2, -1, 1, 0])
            land.AddPicture(poster).At(place * (poster.Width - 2), 0).With(picture =>
            {
                picture.Rect.LocalScale = new(place % 2 == 0 ? 1 : -1, 1);
                picture.Color = place == 0 ? Color.White : new Color(0.5f, 0.5f, 0.5f);
            });
        land.Pivot = new(0.5f, 0);
        land.At(0, 0).Pin(Side.Bottom);
        land.FitBy(() => land.LocalScale = new(MathF.Max(1, App.Camera.CanvasSize.Y / poster.Height)));
    }

    private void Rim(Label label) => label.With(ad.Letters);

    private void BuildQuestion(UIRect page)
    {
        _question = page.AddPicture(Picture.plate).Sized(1000, 580).Centred().Rect;
        _question.AddWell(Text("ad_card_leave")).At(36, 36, 928, 282);
        _question.AddPebble(Look.Lavender, Text("yes_upper"), () => End(false)).At(70, 352, 410, 162).Named("LeaveAd");
        _question.AddPebble(Look.Jade, Text("no_upper"), () => _question.Active = false).At(520, 352, 410, 162);
        _question.Active = false;
    }

    protected override void OnDestroyed() => Stop();

    /// <summary>Shows the ad and pauses the game.</summary>
    public void Begin()
    {
        _shows = App.Paused = true;
        _all.Alpha = 1;
        App.PausedStep += Go;
        App.TakeBack(Close);
        Tell();
    }

    private void Stop()
    {
        if (!_shows)
            return;
        _shows = App.Paused = false;
        App.PausedStep -= Go;
        App.LeaveBack(Close);
    }

    private void Go(float seconds)
    {
        if (_question.Active)
            return;
        _time += seconds;
        Tell();
        if (_time >= (pays ? RewardTime : Longest))
            End(pays);
    }

    private void Tell()
    {
        var left = (pays ? RewardTime : Shortest) - _time;
        _countdown.Text = left <= 0 ? "" : Text(pays ? "ad_card_reward" : "ad_card_closes", ("num", $"{MathF.Ceiling(left):0}"));
        if ((pays || left <= 0) && _shows && !_close.Object.Active)
            _close.Object.Active = true;
    }

    private void Close()
    {
        if (_question.Active)
            _question.Active = false;
        else if (pays)
            _question.Active = true;
        else if (_time >= Shortest)
            End(false);
    }

    private void End(bool earned)
    {
        if (!_shows)
            return;
        Stop();
        Closed?.Invoke(earned);
    }
}
