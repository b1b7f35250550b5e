using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Explains and demonstrates the game at the start of the first level. Behind this screen, the first two tiles
/// of the level are picked automatically. A hand on the board then points at a third tile until the player picks one.
/// </summary>
public sealed class FTUETutorialScreen : ScreenBase
{
    private const string HandTweenId = "TutorialHandMove";

    /// <summary>Offset from the tile that the hand points at to the centre of the hand, in board units.</summary>
    private static readonly Vector2 _handOffset = new(0.33f, -0.53f);

    /// <summary>In board units.</summary>
    private static readonly Vector2 _handSize = new(1.35f, 1.62f);

    private ChapterView _chapterView = null!;
    private UIElementAnimation _okButton = null!;

    /// <summary>Hand that points at a tile on the board, behind this screen.</summary>
    private SpriteView? _handOnLevel;

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("how_to_play_upper"), 1070, 1772);
        _chapterView = window.AddRect("Picture").At(50, 128, 970, 1150).Add(new ChapterView(centreY: 0.66f));
        _chapterView.ForegroundRect.AddRect("Demonstration").Fill().Add<TutorialDemonstration>();
        window.AddLabel(Text("how_to_play_desc"), Theme.StyleText).With(label => label.AutoFit(38, 54)).Centred(535, 1388, 920, 150);
        _okButton = window.AddButton(Theme.Jade, Text("ok_upper"), CloseScreen, fontSize: 84).At(255, 1498, 560, 190).Named("OK")
            .AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        RemoveListeners();
    }

    protected override void OnVisibilityChanged(bool open)
    {
        if (!open)
            StartHandAnimation();
        else if (MorvaneBoardManager.Instance is { } board)
            App.Tasks.Run(C_InitScreen(board), board.Object);
    }

    private IEnumerator<Wait> C_InitScreen(MorvaneBoardManager board)
    {
        _chapterView.Refresh();
        _okButton.SetToHiddenState();
        LockButtons();
        yield return Wait.Seconds(0.3f);
        if (board.levelLoader.matchableControl.GetAllBoardTiles() is [var first, var second, var third, ..])
        {
            board.TileSelected(first);
            board.TileSelected(second);
            // Don't save the level before the player has picked a tile. Players who leave earlier will then see the tutorial again.
            board.levelLoader.changesWereMade = false;
            SetHandOverTile(third);
        }
        yield return Wait.Seconds(0.2f);
        _okButton.Show(true);
        UnlockButtons();
    }

    private void SetHandOverTile(MorvaneTile tile)
    {
        var hand = new SpriteView { Size = _handSize, SortingLayer = "UI", SortingOrder = MorvaneTile.SortOrderInFlight + 10 };
        // Make the hand a part of the board, so that it moves with the tiles when the window is resized.
        _handOnLevel = tile.LayerObject.AddChild("TutorialHand").Add(hand).Show(Picture.hand);
        _handOnLevel.Object.LocalPosition = tile.Home + _handOffset;
        Listen(SidebarTopController.BackButtonPressed, EndTutorial);
        Listen(GameFunctionButtonManager.BoosterButtonPressed, GameFunctionButtonPressedEvent);
    }

    /// <summary>Animates the hand on the board until the player picks a tile. Called when this screen closes, because the screen has hidden the hand.</summary>
    private void StartHandAnimation()
    {
        if (!_handOnLevel.IsAlive())
            return;
        Listen(MorvaneTile.TileSelected, TileWasSelected);
        _handOnLevel.Object.ScaleTo(1.08f, 0.7f).SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo).SetId(HandTweenId);
    }

    private void TileWasSelected(MorvaneTile tile) => EndTutorial();

    private void GameFunctionButtonPressedEvent((E_BoosterName Booster, E_BoosterOrigin Origin, int Cost) use)
    {
        if (use.Booster != E_BoosterName.undo)
            EndTutorial();
    }

    private void EndTutorial()
    {
        RemoveListeners();
        if (!_handOnLevel.IsAlive())
            return;
        App.Tweens.Kill(HandTweenId);
        var hand = _handOnLevel.Object;
        _handOnLevel.FadeTo(0, 0.45f).SetId("TutorialHandFadeOut").OnComplete(hand.Destroy);
    }

    private void RemoveListeners()
    {
        MorvaneTile.TileSelected.Remove(TileWasSelected);
        SidebarTopController.BackButtonPressed.Remove(EndTutorial);
        GameFunctionButtonManager.BoosterButtonPressed.Remove(GameFunctionButtonPressedEvent);
    }
}
