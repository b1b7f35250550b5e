using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Cat that offers to shuffle the board when the player has been inactive for a while. It appears from
/// behind the shuffle button, at most twice per level, and not again soon after an accepted offer.
/// </summary>
public sealed class ShuffleCat(GameFunctionButtonManager gameFunctionButtonManager) : Behaviour, ILateUpdate
{
    private const string PromptCountKey = "PromptsInLevel", LastAcceptedTimeKey = "LastShuffleCatPressedTime", AnimationId = "ShuffleCatAnimation";
    private const int MaxPrompts = 2;

    /// <summary>Minimum seconds between an accepted offer and the next one.</summary>
    private const double CoolDownSeconds = 240;

    /// <summary>Distance that the cat moves up when it appears from behind the button.</summary>
    private const float RiseDistance = 166;

    /// <summary>Height of the cat's centre above the button's centre, once the cat has appeared.</summary>
    private const float HeightAboveButton = 156;

    /// <summary>Distance from the upper edge of the button up to the upper edge of the speech bubble, if the cat appears above the button.</summary>
    private const float ButtonToBubbleTopDistance = 156;

    private UIRect _catMask = null!, _cat = null!, _paw = null!, _bubble = null!;

    /// <summary>Backgrounds of the speech bubble, with a tail that points left or down. Only one of them is visible.</summary>
    private Image _bubbleWithLeftTail = null!, _bubbleWithDownTail = null!;

    /// <summary>Tail of <see cref="_bubbleWithDownTail"/>. It is a separate picture, because its horizontal position depends on the layout.</summary>
    private UIRect _bubbleTail = null!;
    private CanvasGroup _catChatBoxCanvasGroup = null!;
    private Button _catAdButton = null!;
    private TaskSlot _timerTaskHandle = null!;
    private int _timeWithoutInput, _catPrompts;

    /// <summary>Surroundings for which the cat was last placed.</summary>
    private Surroundings _lastSurroundings;

    /// <summary>Height of the cat's centre above the lower edge of its mask, once the cat has appeared.</summary>
    private float _catY;

    /// <summary>Values that determine the cat's position. If one of them changes, the cat has to be placed again.</summary>
    private readonly record struct Surroundings(Vector2 WindowSize, bool IsQueueBarOnTop, bool IsBannerVisible);

    /// <summary>True from the moment the cat begins to appear until it begins to hide.</summary>
    public bool IsVisible { get; private set; }

    private static Preferences Preferences => MorvaneGame.App.Preferences;
    private static int SecondsUntilPrompt => PlayerABTestSO.GetCatShuffleTime();
    private static bool IsBannerVisible => AdsMediatorManager.Instance is { bannersController.BannerIsActuallyDisplayed: true };
    private Surroundings CurrentSurroundings => new(App.Camera.CanvasSize, Settings.queueBarOnTop, IsBannerVisible);

    protected override void OnCreated()
    {
        _timerTaskHandle = new TaskSlot(App);
        AddCat();
        AddSpeechBubble();
        HideInstantly();
    }

    private void AddCat()
    {
        // This mask hides the part of the cat that is below the button's centre, or below the lower edge of the window if the cat
        // appears there. If the cat leans out to the side, it rotates around the button's centre.
        _catMask = Rect.AddRect("CatBehind").Sized(320, 420).Centred();
        _catMask.Pivot = new Vector2(0.5f, 0);
        _catMask.Add(new Mask());
        _catMask.SiblingIndex = 0;
        _cat = AddPartOfCat(_catMask, Picture.cat_behind).Pin(Side.Bottom);
        _paw = AddPartOfCat(Rect, Picture.cat_paw);
        _cat.GetBehaviour<Image>()!.MakeButton(CatButtonPressed);
    }

    private static UIRect AddPartOfCat(UIRect parent, Picture picture)
    {
        var part = parent.AddPicture(picture, 240).Centred().Rect;
        part.AnchoredPosition = new Vector2(-2, 0);
        return part;
    }

    private void AddSpeechBubble()
    {
        _bubble = Rect.AddRect("CatBubble").Sized(204, 132);
        _bubbleWithLeftTail = _bubble.AddPicture(Picture.hint_bubble).Fill();
        _bubbleWithDownTail = _bubble.AddPicture(Picture.tutorial_bubble).Fill();
        _bubbleWithDownTail.BorderScale = 0.75f;
        _bubbleTail = _bubbleWithDownTail.AddPicture(Picture.tutorial_bubble_tail).Centred(102, 150, 45, 39).Pin(Side.Bottom).Rect;
        _bubble.AddLabel(Text("shuffle_cat_hint"), Theme.StyleText).AutoFit(24, 40).At(14, 10, 176, 108);
        _bubbleWithLeftTail.MakeSilentButton(OnBubblePressed, Cursor.Hand);
        _bubbleWithDownTail.MakeSilentButton(OnBubblePressed, Cursor.Hand);
        _catAdButton = _bubble.AddButton(Theme.Jade, "", CatAdButtonPressed, Picture.ad, 36).At(18, 118, 168, 92).Named("CatAd");
        _catChatBoxCanvasGroup = _bubble.Add(new CanvasGroup());
    }

    protected override void OnEnabled()
    {
        if (SecondsUntilPrompt == 0)
            return;
        Listen(LevelLoader.HasFinishedInitialization, OnFinishedInitialization);
        Listen(GameFunctionButtonManager.BoosterButtonPressed, use => OnBoosterButtonPressed(use.Booster, use.Origin, use.Cost));
        Listen(QueueBarVisualController.Match3, Hide);
        Listen(MorvaneTile.TileSelected, OnTileSelected);
        Listen(MorvaneBoardManager.NoMoreMovesLeft, Hide);
        Listen(GameManager.GameStateChanged, OnGameStateChanged);
    }

    protected override void OnDisabled()
    {
        App.Tweens.Kill(AnimationId);
        _timerTaskHandle.Kill();
    }

    private void OnFinishedInitialization()
    {
        if (!Object.GetBehaviour<LockedBoosterModeSelector>()!.UnLocked)
            return;
        if (MorvaneBoardManager.Instance is not { levelLoader.IsResumed: true })
            Preferences.Delete(PromptCountKey);
        _catPrompts = Preferences.GetInt(PromptCountKey);
        _timerTaskHandle.Run(C_RunTimer, owner: Object);
    }

    /// <summary>Counts the seconds in which the player could pick a tile but doesn't, and shows the cat when there are enough of them.</summary>
    private IEnumerator<Wait> C_RunTimer()
    {
        _timeWithoutInput = 0;
        while (_catPrompts < MaxPrompts)
        {
            yield return Wait.Seconds(1);
            if (IsVisible || !CanPlayerPickTiles())
                continue;
            _timeWithoutInput++;
            if (_timeWithoutInput >= SecondsUntilPrompt && IsCoolDownOver() && gameFunctionButtonManager.InternalInteractable)
                Show();
        }
    }

    /// <summary>Whether the player can pick tiles, and no screen covers the board.</summary>
    private static bool CanPlayerPickTiles()
    {
        if (GameManager.CurrentGameState != E_CurrentGameState.game || MorvaneBoardManager.ArePicksBlocked)
            return false;
        var isScreenOpen = ScreensManager.Instance is { AreAllScreensClosed: false };
        var isDialogOpen = PopUpsManager.Instance is { simpleDialog.isScreenOpen: true };
        return !isScreenOpen && !isDialogOpen;
    }

    private static bool IsCoolDownOver() => (LocalTime.Now - LocalTime.ReadLastTime(LastAcceptedTimeKey)).TotalSeconds > CoolDownSeconds;

    private void OnTileSelected(MorvaneTile tile) => _timeWithoutInput = 0;
    private void OnGameStateChanged(E_CurrentGameState previous, E_CurrentGameState current) => _timeWithoutInput = 0;

    private void OnBoosterButtonPressed(E_BoosterName booster, E_BoosterOrigin origin, int cost)
    {
        _timeWithoutInput = 0;
        if (booster != E_BoosterName.shuffle)
            return;
        if (IsVisible)
            Preferences.Set(LastAcceptedTimeKey, LocalTime.Format(LocalTime.Now));
        Hide();
    }

    private void Show()
    {
        var needsAd = Inventory.GetBoosterAmount(E_BoosterName.shuffle) <= 0 && AdsMediatorManager.Instance.IsRewardedAdAvailable;
        _bubble.Sized(0, height: needsAd ? 226 : 132);
        _catAdButton.Object.Active = needsAd;
        IsVisible = true;
        _catMask.Active = true;
        _bubble.Active = true;
        _catPrompts++;
        Preferences.Set(PromptCountKey, _catPrompts);
        App.Tweens.Kill(AnimationId);
        UpdatePosition();
        App.Tweens.CreateSequence().SetId(AnimationId)
            .Append(_cat.MoveAnchoredYTo(_catY, 0.5f).From(_catY - RiseDistance).SetEase(Ease.OutBack))
            .Join(_paw.MoveAnchoredYTo(_catY, 0.5f).From(_catY - RiseDistance).SetEase(Ease.OutBack))
            .Append(_catChatBoxCanvasGroup.FadeTo(1, 0.25f))
            .OnComplete(() => _catChatBoxCanvasGroup.ReceivesInput = true);
    }

    private void Hide()
    {
        _timeWithoutInput = 0;
        if (!IsVisible)
            return;
        IsVisible = false;
        _catChatBoxCanvasGroup.ReceivesInput = false;
        App.Tweens.Kill(AnimationId);
        App.Tweens.CreateSequence().SetId(AnimationId)
            .Append(_catChatBoxCanvasGroup.FadeTo(0, 0.25f))
            .Append(_cat.MoveAnchoredYTo(-RiseDistance, 0.5f).SetRelative().SetEase(Ease.InBack))
            .Join(_paw.MoveAnchoredYTo(-RiseDistance, 0.5f).SetRelative().SetEase(Ease.InBack))
            .OnComplete(HideInstantly);
    }

    private void HideInstantly()
    {
        _catMask.Active = false;
        _paw.Active = false;
        _bubble.Active = false;
        _catChatBoxCanvasGroup.Alpha = 0;
        _catChatBoxCanvasGroup.ReceivesInput = false;
    }

    /// <summary>
    /// Places the cat again if its surroundings have changed. This happens late in the frame, after the buttons and the board have moved.
    /// </summary>
    public void LateUpdate()
    {
        if (!IsVisible || _lastSurroundings == CurrentSurroundings)
            return;
        App.Tweens.Kill(AnimationId, complete: true);
        UpdatePosition();
        var position = _cat.AnchoredPosition with { Y = _catY };
        _cat.AnchoredPosition = position;
        _paw.AnchoredPosition = position;
    }

    /// <summary>
    /// Places the cat. In wide windows, it leans out to the side. In other windows, it appears
    /// above the button, or at the lower edge of the window if there is no space above the button.
    /// </summary>
    private void UpdatePosition()
    {
        _lastSurroundings = CurrentSurroundings;
        var leansOut = WideLayout.IsActive(App);
        var isAboveButton = !leansOut && HasSpaceAboveButton();
        var isAtLowerEdge = !leansOut && !isAboveButton;
        _paw.Active = isAboveButton;
        _bubbleWithLeftTail.Object.Active = !isAtLowerEdge;
        _bubbleWithDownTail.Object.Active = isAtLowerEdge;
        if (isAtLowerEdge)
        {
            PlaceAtLowerEdge();
            return;
        }
        _catY = HeightAboveButton;
        _catMask.AnchoredPosition = Vector2.Zero;
        _catMask.LocalRotation = leansOut ? -60 : 0;
        if (leansOut)
            _bubble.At(MathF.Min(350, SideColumnLayout.GetColumnToEdgeDistance(App) - 126), -60);
        else
            _bubble.At(213, -ButtonToBubbleTopDistance);
    }

    /// <summary>Whether the cat and its speech bubble fit above the button without covering another button, the queue bar, or a tile.</summary>
    private bool HasSpaceAboveButton()
    {
        if (SideColumnLayout.HasSideColumn(App) || !Settings.queueBarOnTop)
            return false;
        if (MorvaneBoardManager.Instance is not { } board)
            return true;
        // Convert the distance from design units to the units of the board.
        var bubbleTop = Rect.WorldBounds.Max.Y + ButtonToBubbleTopDistance * App.Camera.ViewSize.X / App.Camera.CanvasSize.X;
        return !board.levelLoader.AllTiles.Exists(tile => tile.Active && GetLowerEdge(tile) < bubbleTop);

        static float GetLowerEdge(MorvaneTile tile) => tile.Object.Position.Y - tile.Object.Scale.Y * MorvaneTile.Size.Y / 2;
    }

    private void PlaceAtLowerEdge()
    {
        // Hide the cat's chest, which the button covers otherwise.
        const float Drop = 76;
        // If the button is closer to the edge than this, lower the cat further, so that its ears stay below the button's centre.
        const float MinButtonToEdgeDistance = 240;
        var edgeY = GetLowerEdgeY();
        _catY = HeightAboveButton - (Drop + MathF.Max(0, MinButtonToEdgeDistance + edgeY));
        _catMask.AnchoredPosition = new Vector2(0, edgeY);
        _catMask.LocalRotation = 0;

        var hasSideColumn = SideColumnLayout.HasSideColumn(App);
        if (hasSideColumn)
            _bubble.At(-4, 216);
        else
            _bubble.At(213, 14);
        _bubbleTail.AnchoredPosition = _bubbleTail.AnchoredPosition with { X = hasSideColumn ? 0 : -60 };
    }

    /// <summary>
    /// Returns the vertical position of the window's lower edge, relative to the button. If there is an ad below the
    /// button, this is the upper edge of the ad. If the boosters are in a column, there is no ad below them.
    /// </summary>
    private float GetLowerEdgeY()
    {
        var windowEdge = Rect.WorldToLocal(App.Camera.ViewBounds.Min).Y;
        var isAdBelowButton = IsBannerVisible && !SideColumnLayout.HasSideColumn(App);
        return isAdBelowButton ? windowEdge + AdBanner.GetReservedHeight(App) : windowEdge;
    }

    /// <summary>
    /// Accepts the offer. If the speech bubble has a button for an ad, this shows the ad.
    /// Otherwise, it has the same effect as the shuffle button. The shuffle then hides the cat.
    /// </summary>
    private void CatButtonPressed()
    {
        if (!IsVisible)
            return;
        if (_catAdButton.Object.Active)
            CatAdButtonPressed();
        else
            gameFunctionButtonManager.UseBoosterButton();
    }

    /// <summary>Accepts the offer, unless the speech bubble has a button of its own for that.</summary>
    private void OnBubblePressed()
    {
        if (!_catAdButton.Object.Active)
            CatButtonPressed();
    }

    private void CatAdButtonPressed() => gameFunctionButtonManager.UseBoosterButtonWithAd();
}
