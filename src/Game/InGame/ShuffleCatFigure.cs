using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The cat behind the shuffle button, with its speech bubble. <see cref="ShuffleCat"/> decides when it appears.</summary>
internal sealed class ShuffleCatFigure
{
    private const string AnimationId = "ShuffleCatAnimation";

    /// <summary>Distance that the cat moves up when it appears from behind the button.</summary>
    private const float RiseDistance = 166;

    /// <summary>Height of the cat's centre above the button's centre, once the cat has appeared.</summary>
    private const float HeightAboveButton = 156;

    /// <summary>Distance from the upper edge of the button up to the upper edge of the speech bubble, if the cat appears above the button.</summary>
    private const float ButtonToBubbleTopDistance = 156;

    private readonly UIRect _button;
    private readonly Action _acceptOffer;
    private UIRect _catMask = null!, _cat = null!, _paw = null!, _bubble = null!;

    /// <summary>Backgrounds of the speech bubble, with a tail that points left or down. Only one of them is visible.</summary>
    private Image _bubbleWithLeftTail = null!, _bubbleWithDownTail = null!;

    /// <summary>Tail of <see cref="_bubbleWithDownTail"/>. It is a separate picture, because its horizontal position depends on the layout.</summary>
    private UIRect _bubbleTail = null!;
    private CanvasGroup _bubbleGroup = null!;
    private Button _adButton = null!;

    /// <summary>Price of the shuffle in the speech bubble. Only visible if the player has to pay with coins.</summary>
    private UIRect _price = null!;

    /// <summary>Surroundings for which the cat was last placed.</summary>
    private Surroundings _lastSurroundings;

    /// <summary>Height of the cat's centre above the lower edge of its mask, once the cat has appeared.</summary>
    private float _catY;

    /// <summary>Values that determine the cat's position. If one of them changes, the cat has to be placed again.</summary>
    private readonly record struct Surroundings(Vector2 WindowSize, bool IsQueueBarOnTop, bool IsBannerVisible);

    /// <summary>True from the moment the cat begins to appear until it begins to hide.</summary>
    public bool IsVisible { get; private set; }

    /// <summary>Whether the speech bubble has a button that shows an ad. The rest of the bubble can't be pressed then.</summary>
    public bool AsksForAd => _adButton.Object.Active;

    private App App => _button.App;
    private static bool IsBannerVisible => AdsMediatorManager.Instance is { bannersController.BannerIsActuallyDisplayed: true };
    private Surroundings CurrentSurroundings => new(App.Camera.CanvasSize, Settings.queueBarOnTop, IsBannerVisible);

    /// <param name="acceptOffer">Called when the player presses the cat or its speech bubble.</param>
    public ShuffleCatFigure(UIRect button, Action acceptOffer)
    {
        _button = button;
        _acceptOffer = acceptOffer;
        AddCat();
        AddSpeechBubble();
        HideInstantly();
    }

    private void AddCat()
    {
        // This mask hides the part of the cat that is below the button's centre, or below the lower edge of the window if the cat
        // appears there. If the cat leans out to the side, it rotates around the button's centre.
        _catMask = _button.AddRect("CatBehind").Sized(320, 420).Centred();
        _catMask.Pivot = new Vector2(0.5f, 0);
        _catMask.Add(new Mask());
        _catMask.SiblingIndex = 0;
        _cat = AddPartOfCat(_catMask, Picture.cat_behind).Pin(Side.Bottom);
        _paw = AddPartOfCat(_button, Picture.cat_paw);
        _cat.GetBehaviour<Image>()!.MakeButton(_acceptOffer);
    }

    private static UIRect AddPartOfCat(UIRect parent, Picture picture)
    {
        var part = parent.AddPicture(picture, 240).Centred().Rect;
        part.AnchoredPosition = new Vector2(-2, 0);
        return part;
    }

    private void AddSpeechBubble()
    {
        _bubble = _button.AddRect("CatBubble").Sized(204, 132);
        _bubbleWithLeftTail = _bubble.AddPicture(Picture.hint_bubble).Fill();
        _bubbleWithDownTail = _bubble.AddPicture(Picture.tutorial_bubble).Fill();
        _bubbleWithDownTail.BorderScale = 0.75f;
        _bubbleTail = _bubbleWithDownTail.AddPicture(Picture.tutorial_bubble_tail).Centred(102, 150, 45, 39).Pin(Side.Bottom).Rect;
        _bubble.AddLabel(Text("shuffle_cat_hint"), Theme.StyleText).AutoFit(24, 40).At(14, 10, 176, 108);
        _bubbleWithLeftTail.MakeSilentButton(OnBubblePressed, Cursor.Hand);
        _bubbleWithDownTail.MakeSilentButton(OnBubblePressed, Cursor.Hand);
        _adButton = _bubble.AddButton(Theme.Jade, "", _acceptOffer, Picture.ad, 36).At(18, 118, 168, 92).Named("CatAd");
        _price = _bubble.AddPill(Notation.SpacedNumber(Prices.Shuffle), Picture.coin, isDark: true).Centred(102, 160).Named("CatPrice").Rect;
        _price.LocalScale = new Vector2(0.9f);
        _bubbleGroup = _bubble.Add(new CanvasGroup());
    }

    private void OnBubblePressed()
    {
        if (!AsksForAd)
            _acceptOffer();
    }

    /// <param name="payment">How the player would pay for the shuffle.</param>
    public void Show(E_BoosterOrigin payment)
    {
        ShowPayment(payment);
        IsVisible = true;
        _catMask.Active = true;
        _bubble.Active = true;
        App.Tweens.Kill(AnimationId);
        UpdatePosition();
        App.Tweens.CreateSequence().SetId(AnimationId)
            .Append(_cat.MoveAnchoredYTo(_catY, 0.5f).From(_catY - RiseDistance).SetEase(Ease.OutBack))
            .Join(_paw.MoveAnchoredYTo(_catY, 0.5f).From(_catY - RiseDistance).SetEase(Ease.OutBack))
            .Append(_bubbleGroup.FadeTo(1, 0.25f))
            .OnComplete(() => _bubbleGroup.ReceivesInput = true);
    }

    /// <summary>Shows the button for an ad or the price in the speech bubble, and adapts the size of the bubble.</summary>
    public void ShowPayment(E_BoosterOrigin payment)
    {
        _bubble.Sized(0, height: payment == E_BoosterOrigin.inventory ? 132 : 226);
        _adButton.Object.Active = payment == E_BoosterOrigin.ad;
        _price.Active = payment == E_BoosterOrigin.coins;
    }

    public void Hide()
    {
        if (!IsVisible)
            return;
        IsVisible = false;
        _bubbleGroup.ReceivesInput = false;
        App.Tweens.Kill(AnimationId);
        App.Tweens.CreateSequence().SetId(AnimationId)
            .Append(_bubbleGroup.FadeTo(0, 0.25f))
            .Append(_cat.MoveAnchoredYTo(-RiseDistance, 0.5f).SetRelative().SetEase(Ease.InBack))
            .Join(_paw.MoveAnchoredYTo(-RiseDistance, 0.5f).SetRelative().SetEase(Ease.InBack))
            .OnComplete(HideInstantly);
    }

    public void StopAnimation() => App.Tweens.Kill(AnimationId);

    private void HideInstantly()
    {
        _catMask.Active = false;
        _paw.Active = false;
        _bubble.Active = false;
        _bubbleGroup.Alpha = 0;
        _bubbleGroup.ReceivesInput = false;
    }

    /// <summary>Places the cat again if its surroundings have changed.</summary>
    public void FollowSurroundings()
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
        var bubbleTop = _button.WorldBounds.Max.Y + ButtonToBubbleTopDistance * App.Camera.ViewSize.X / App.Camera.CanvasSize.X;
        return !board.levelLoader.AllTiles.Exists(tile => tile.Active && GetLowerEdge(tile) < bubbleTop);

        static float GetLowerEdge(MorvaneTile tile) => tile.Object.Position.Y - tile.Object.Scale.Y * MorvaneTile.Size.Y / 2;
    }

    private void PlaceAtLowerEdge()
    {
        // Lower the cat by this distance to hide its chest. If the cat appears above the button, the button covers the chest.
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
        var windowEdge = _button.WorldToLocal(App.Camera.ViewBounds.Min).Y;
        var isAdBelowButton = IsBannerVisible && !SideColumnLayout.HasSideColumn(App);
        return isAdBelowButton ? windowEdge + AdBanner.GetReservedHeight(App) : windowEdge;
    }
}
