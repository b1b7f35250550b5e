namespace Morvane.Player;

// The player's group in each test, and what it changes in the game.
public sealed partial class PlayerABTestSO
{
    public string AudioEncouragementABTestGroup => GetGroup(E_ABTest.audio_encouragement);
    public bool AudioEncouragementEfficiency => AudioEncouragementABTestGroup is "B" or "C" or "D" or "E";
    public bool AudioEncouragementSpeed => AudioEncouragementABTestGroup is "F" or "G" or "H" or "I";
    public bool AudioEncouragementIsActive => AudioEncouragementEfficiency || AudioEncouragementSpeed;

    public string QuestionMarkTilesABTestGroup => GetGroup(E_ABTest.question_mark_tiles);
    public bool ShouldUseQuestionMarkTiles => QuestionMarkTilesABTestGroup is "B";

    public string NoticeWhenFaillingABTestGroup => GetGroup(E_ABTest.notice_when_failing);
    public bool ShouldShowRedRibbonWhenNoMoreMoves => NoticeWhenFaillingABTestGroup is "B";

    public string SmallerShopABTestGroup => GetGroup(E_ABTest.smaller_shop);

    public string ResultsScreenProgressMessagingABTestGroup => GetGroup(E_ABTest.results_screen_progress_messaging);
    public bool ShouldShowLevelsToGoLabel => ResultsScreenProgressMessagingABTestGroup is "B" or "C" or "E";
    public bool ShouldShowSubchapterNameOnLevelsToGo => ResultsScreenProgressMessagingABTestGroup is "C";
    public bool ShouldUsseSegmentedProgressBar => ResultsScreenProgressMessagingABTestGroup is "D" or "E";

    public string DarkenTheBackgroundImageABTestGroup => GetGroup(E_ABTest.darken_the_background_image);
    public bool ShouldDarkenBackround => DarkenTheBackgroundImageABTestGroup is not "A";

    public string FillInTheGapsBetweenTileCornersABTestGroup => GetGroup(E_ABTest.fill_in_the_gaps_between_tile_corners);
    public bool ShouldFillGapsBetweenTiles => FillInTheGapsBetweenTileCornersABTestGroup is "B";

    public string AlternativeMusicABTestGroup => GetGroup(E_ABTest.alternative_music);
    public bool ShouldUseAlternativeMusic => AlternativeMusicABTestGroup is not "A";

    public string SkipAnimationsOnResultScreenByTappingABTestGroup => GetGroup(E_ABTest.skip_animations_on_result_screen_by_tapping);
    public bool ShouldSkipAnimationsOnResultScreenByTapping => SkipAnimationsOnResultScreenByTappingABTestGroup is "B";

    public string LevelButtonColorStyleABTestGroup => GetGroup(E_ABTest.level_button_color_style);

    public string UseCMPValueOfPreviousSessionABTestGroup => GetGroup(E_ABTest.use_cmp_value_of_previous_session);
    public bool ShouldUseCMPValueOfPreviousSession => UseCMPValueOfPreviousSessionABTestGroup is "B";

    public string BidFloorBannersABTestGroup => GetGroup(E_ABTest.bidfloor_banners);
    public bool ShouldBidFloorBanners => BidFloorBannersABTestGroup is not "A";

    private string GetGroup(E_ABTest test) => abTestsManager.GetABTestGroup(test);
}
