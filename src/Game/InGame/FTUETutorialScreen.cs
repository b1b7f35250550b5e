using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Explains the game before the first level, by playing. The first two tiles of the level are taken for the player, and a hand points at
/// the third until one is taken.
/// </summary>
public sealed class FTUETutorialScreen : ScreenBase
{
    /// <summary>From the tile at which it points to the middle of the hand, in units of the board.</summary>
    private static readonly Vector2 _handFromTile = new(0.33f, -0.53f), _handSize = new(1.35f, 1.62f);

    private ChapterView _meadow = null!;
    private UIElementAnimation _okButton = null!;
    private SpriteView? _handOnLevel;

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("how_to_play_upper"), 1070, 1772);
        _meadow = window.AddRect("Picture").At(50, 128, 970, 1150).Add(new ChapterView(middle: 0.66f));
        _meadow.Front.AddRect("Demonstration").Fill().Add<TutorialDemonstration>();
        window.AddLabel(Text("how_to_play_desc"), Look.Text).With(label => label.AutoFit(38, 54)).Centred(535, 1388, 920, 150);
        _okButton = window.AddPebble(Look.Jade, Text("ok_upper"), CloseScreen, size: 84).At(255, 1498, 560, 190).Named("OK")
            .AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    protected override void OnShown(bool open)
    {
        if (!open)
            LetHandWait();
        else if (MorvaneBoardManager.Instance is { } board)
            App.Tasks.Run(C_InitScreen(board), board.Object);
    }

    private IEnumerator<Wait> C_InitScreen(MorvaneBoardManager board)
    {
        _meadow.Refresh();
        _okButton.SetToHiddenState();
        TakeButtons();
        yield return Wait.Seconds(0.3f);
        if (board.levelLoader.matchableControl.GetAllBoardTiles() is [var first, var second, var third, ..])
        {
            board.TileSelected(first);
            board.TileSelected(second);
            // Nothing is kept of it until the player has taken a tile: whoever leaves before that is explained the game again.
            board.levelLoader.changesWereMade = false;
            SetHandOverTile(third);
        }
        yield return Wait.Seconds(0.2f);
        _okButton.Show(true);
        GiveButtonsBack();
    }

    /// <summary>It hangs on the board, and goes with it when the window changes.</summary>
    private void SetHandOverTile(MorvaneTile tile)
    {
        _handOnLevel = tile.Layer.AddChild("TutorialHand").Add(new SpriteView { Size = _handSize, Layer = "UI", Order = MorvaneTile.InTheAir + 10 })
            .Show(Picture.hand);
        _handOnLevel.Object.LocalPosition = tile.Home + _handFromTile;
        Hear(SidebarTopController.BackButtonPressed, EndTutorial);
        Hear(GameFunctionButtonManager.BoosterButtonPressed, GameFunctionButtonPressedEvent);
    }

    /// <summary>However the screen was closed, the hand stays only until the player has begun.</summary>
    private void LetHandWait()
    {
        if (!_handOnLevel.IsAlive())
            return;
        Hear(MorvaneTile.TileSelected, TileWasSelected);
        _handOnLevel.Object.ScaleTo(1.08f, 0.7f).Ease(Ease.InOutSine).Loops(-1, Loop.YoYo).Id("TutorialHandMove");
    }

    private void TileWasSelected(MorvaneTile tile) => EndTutorial();

    private void GameFunctionButtonPressedEvent((E_BoosterName Booster, E_BoosterOrigin Origin, int Cost) use)
    {
        if (use.Booster != E_BoosterName.undo)
            EndTutorial();
    }

    private void EndTutorial()
    {
        StopWatching();
        if (!_handOnLevel.IsAlive())
            return;
        App.Tweens.Kill("TutorialHandMove");
        var hand = _handOnLevel.Object;
        _handOnLevel.FadeTo(0, 0.45f).Id("TutorialHandFadeOut").OnComplete(hand.Destroy);
    }

    private void StopWatching()
    {
        MorvaneTile.TileSelected.Remove(TileWasSelected);
        SidebarTopController.BackButtonPressed.Remove(EndTutorial);
        GameFunctionButtonManager.BoosterButtonPressed.Remove(GameFunctionButtonPressedEvent);
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        StopWatching();
    }
}
