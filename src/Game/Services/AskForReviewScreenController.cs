using System.Numerics;

namespace Morvane.Game;

/// <summary>Asks advanced players for a rating. Those who give five stars are sent to the store page, to publish their rating.</summary>
public sealed class AskForReviewScreenController : ScreenBase
{
    private const int Stars = 5;
    private const string Bounce = "ReviewStars";

    private readonly List<Image> _fillStarList = [];
    private Button _rateUsButton = null!;
    private int _rateValue;
    private bool _rated;

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("rate_game_upper"), 1070, 1020, CloseScreen);
        window.AddStage(Color.Hex("#BFE3F0"), Color.Hex("#FBE8CF"), 50).At(44, 44, 982, 436);
        // Place the cat so that it seems to look over the lower edge of the panel, with one paw in front.
        const float CatWidth = 400, Edge = 252;
        var scale = CatWidth / Picture.cat.Width;
        window.AddPicture(Picture.cat).At(335, 480 - Edge * scale, CatWidth, Picture.cat.Height * scale);
        for (var star = 1; star <= Stars; star++)
        {
            var (number, place) = (star, window.AddPicture(Picture.big_star_empty).Sized(178, 178).Centred(535 + 190 * (star - 3), 594));
            place.Named($"Star{star}").OnTap(() => StarButton(number));
            _fillStarList.Add(place.AddPicture(Picture.big_star).Fill());
        }
        _rateUsButton = window.AddPebble(Look.Jade, Text("rate_upper"), RateUsButton, size: 92).At(215, 740, 640, 190).Named("Rate");
    }

    public override void ShowScreen(bool open)
    {
        if (open)
            InitScreen();
        else if (isScreenOpen && !_rated)
            // The player has closed the screen without a rating: ask again, but not for at least a week.
            AskForReviewManager.Instance.CloseAskForReviewAction();
        base.ShowScreen(open);
    }

    private void InitScreen()
    {
        _rated = false;
        Fill(0);
        _rateUsButton.Lock(true);
    }

    private void StarButton(int star)
    {
        Fill(star);
        _rateUsButton.Lock(false);
        for (var i = 0; i < star; i++)
            _fillStarList[i].Object.ScaleTo(1, 0.25f).From(0.7f).Ease(Ease.OutBack).Delay(0.04f * i).Id(Bounce);
    }

    private void Fill(int stars)
    {
        App.Tweens.Kill(Bounce);
        _rateValue = stars;
        foreach (var (i, star) in _fillStarList.Index())
            (star.Object.Active, star.Object.LocalScale) = (i < stars, Vector2.One);
    }

    private void RateUsButton()
    {
        _rated = true;
        CloseScreen();
        AskForReviewManager.Instance.SetAskForReviewViewed();
        if (_rateValue == Stars)
            WebPages.Open("store", MorvaneGame.Settings.StorePage);
        else
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.ask_for_review);
    }
}
