using System.Numerics;

namespace Morvane.Game;

/// <summary>Asks advanced players for a rating. Those who give five stars are sent to the store page, where they can publish their rating.</summary>
public sealed class AskForReviewScreenController : ScreenBase
{
    private const int MaxStars = 5;
    private const string StarTweenId = "ReviewStars";

    private readonly List<Image> _fillStarList = [];
    private Button _rateUsButton = null!;
    private int _rateValue;
    private bool _hasRated;

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("rate_game_upper"), 1070, 1020, CloseScreen);
        window.AddSunburstPanel(Color.FromHex("#BFE3F0"), Color.FromHex("#FBE8CF"), 50).At(44, 44, 982, 436);
        AddCat(window);
        for (var number = 1; number <= MaxStars; number++)
            AddStar(window, number);
        _rateUsButton = window.AddButton(Theme.Jade, Text("rate_upper"), RateUsButton, fontSize: 92).At(215, 740, 640, 190).Named("Rate");
    }

    /// <summary>Adds the picture of a cat that seems to look over the lower edge of the panel, with one paw in front.</summary>
    private static void AddCat(UIRect window)
    {
        const float Width = 400, PanelBottom = 480;
        // Distance from the top of the original picture to the part that lies on the panel's lower edge.
        const float EdgeInPicture = 252;
        var scale = Width / Picture.cat.Width;
        window.AddPicture(Picture.cat).At(335, PanelBottom - EdgeInPicture * scale, Width, Picture.cat.Height * scale);
    }

    private void AddStar(UIRect window, int number)
    {
        var emptyStar = window.AddPicture(Picture.big_star_empty).Sized(178, 178).Centred(535 + 190 * (number - 3), 594);
        emptyStar.Named($"Star{number}").MakeButton(() => StarButton(number));
        _fillStarList.Add(emptyStar.AddPicture(Picture.big_star).Fill());
    }

    public override void ShowScreen(bool open)
    {
        if (open)
            InitScreen();
        else if (isScreenOpen && !_hasRated)
            // The player has closed the screen without a rating. Ask again after a week at the earliest.
            AskForReviewManager.Instance.CloseAskForReviewAction();
        base.ShowScreen(open);
    }

    private void InitScreen()
    {
        _hasRated = false;
        ShowStars(0);
        _rateUsButton.SetLocked(true);
    }

    private void StarButton(int starNumber)
    {
        ShowStars(starNumber);
        _rateUsButton.SetLocked(false);
        for (var i = 0; i < starNumber; i++)
            _fillStarList[i].Object.ScaleTo(1, 0.25f).From(0.7f).SetEase(Ease.OutBack).SetDelay(0.04f * i).SetId(StarTweenId);
    }

    private void ShowStars(int starCount)
    {
        App.Tweens.Kill(StarTweenId);
        _rateValue = starCount;
        for (var i = 0; i < MaxStars; i++)
        {
            var star = _fillStarList[i].Object;
            star.Active = i < starCount;
            star.LocalScale = Vector2.One;
        }
    }

    private void RateUsButton()
    {
        _hasRated = true;
        CloseScreen();
        AskForReviewManager.Instance.SetAskForReviewViewed();
        if (_rateValue == MaxStars)
            WebPages.Open("store", MorvaneGame.Settings.StorePage);
        else
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.ask_for_review);
    }
}
