using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// The booster buttons, and the button that replaces them at the end of a level and picks the remaining tiles.
/// </summary>
public sealed class MainGameFunctionsManager : Behaviour
{
    private const float DimmedAlpha = 0.2f;
    private const string BoostersScaleTweenId = "BoosterCanvasScale";

    // Last level in which each booster is still locked. The player unlocks the booster by winning this level.
    private const int LastLevelWithoutUndo = 1, LastLevelWithoutShuffle = 2, LastLevelWithoutWand = 3;

    private readonly List<GameFunctionButtonManager> _buttons = [];
    private readonly List<UIElementAnimation> _buttonAnimations = [];
    private CanvasGroup _boostersCanvasGroup = null!;
    private AutoCompleteButton _autoCompleteButton = null!;
    private BoosterEffects _effects = null!;

    /// <summary>True from the moment when the auto-complete button replaces the boosters until these are enabled again.</summary>
    private bool _autoCompleteButtonActive;

    /// <summary>Raised when the player presses the button that lets the game pick the remaining tiles.</summary>
    public static Signal AutoCompleteButtonPressed { get; } = new();

    protected override void OnCreated()
    {
        var bar = Rect.AddRect("Bar").Fill();
        _boostersCanvasGroup = bar.Add(new CanvasGroup { Alpha = DimmedAlpha, ReceivesInput = false });
        AddBooster(bar, E_BoosterName.undo, Picture.booster_undo, Prices.Undo, LastLevelWithoutUndo);
        AddBooster(bar, E_BoosterName.magic_wand, Picture.booster_magic_wand, Prices.MagicWand, LastLevelWithoutWand);
        AddBooster(bar, E_BoosterName.shuffle, Picture.booster_shuffle, Prices.Shuffle, LastLevelWithoutShuffle);
        _autoCompleteButton = new AutoCompleteButton(Rect, AutoComplete);
        var shuffleParticles = Rect.AddRect("Sparkles").Add(new Particles { Settings = Emissions.Shuffle });
        _effects = new BoosterEffects(shuffleParticles);
    }

    private void AddBooster(UIRect bar, E_BoosterName booster, Picture picture, int price, int lastLevelWithoutBooster)
    {
        var place = bar.AddRect($"{booster}").Sized(196, 196);
        var isUnlocked = Progress.LastAvailableLevel > lastLevelWithoutBooster;
        place.Add(new LockedBoosterModeSelector(picture, levelToUnlock: lastLevelWithoutBooster + 1)).SetStatus(isUnlocked);
        var button = place.Add(new GameFunctionButtonManager(booster, price));
        _buttons.Add(button);
        if (booster == E_BoosterName.shuffle)
            place.Add(new ShuffleCat(button));
        _buttonAnimations.Add(place.AddAnimation(E_ElementAppearAnimationType.popUp));
    }

    protected override void OnEnabled()
    {
        Listen(LevelLoader.HasFinishedInitialization, EnableButtons);
        Listen(MorvaneBoardManager.DisableFunctionButtons, DisableButtons);
        Listen(MorvaneBoardManager.ShowAutoCompleteButton, ShowAutoCompleteButton);
        Listen(MorvaneTile.TilePreselected, _effects.OnTilePreselected);
        Listen(PlayerSettingsSO.AutoCompleteToggled, RestoreBoosterButtons);
    }

    /// <summary>
    /// Arranges the boosters in a row below the board, or in a column beside it. The column
    /// has the same position in all levels, so that players find the buttons without looking.
    /// </summary>
    internal void ArrangeButtons()
    {
        if (SideColumnLayout.HasSideColumn(App))
            ArrangeButtonsInColumn();
        else
            ArrangeButtonsInRow();
        // Let the boosters shrink towards the middle one. In a wide window, they would otherwise fly over the board.
        var bar = _boostersCanvasGroup.Rect;
        var middleButton = _buttons[1].Rect;
        bar.Pivot = middleButton.AnchorMin + middleButton.AnchoredPosition / bar.Size;
    }

    private void ArrangeButtonsInRow()
    {
        var y = TabletLayout.IsActive(App) ? 340 : 298;
        foreach (var (i, button) in _buttons.Index())
            button.Rect.Centred(621 + (i - 1) * 290, y);
        _autoCompleteButton.PlaceBelowBoard(y + 30);
    }

    private void ArrangeButtonsInColumn()
    {
        const float FirstButtonY = -542, ButtonDistance = 280;
        var x = SideColumnLayout.GetColumnCentreX(App);
        foreach (var (i, button) in _buttons.Index())
            button.Rect.Centred(x, FirstButtonY + i * ButtonDistance);
        _autoCompleteButton.PlaceBesideBoard(x, FirstButtonY + ButtonDistance);
    }

    public void ShowButtons(bool show, float delay) => _buttonAnimations.ForEach(button => button.Show(show, delay));

    /// <summary>Returns the button of a booster; null if the booster has none.</summary>
    public UIRect? FindButton(E_BoosterName booster) => _buttons.Find(button => button.BoosterType == booster)?.Rect;

    public void UpdateButtonsStatus() => _buttons.ForEach(static button => button.UpdateButtonStatus());

    public void EnableButtons()
    {
        EnableBoosterButtons(true);
        UpdateButtonsStatus();
    }

    /// <summary>Enables the boosters, or disables and dims them.</summary>
    public void EnableBoosterButtons(bool enable)
    {
        _boostersCanvasGroup.ReceivesInput = enable;
        App.Tweens.Kill(_boostersCanvasGroup);
        var alpha = enable ? 1 : DimmedAlpha;
        var duration = enable ? 0.2f : 0.45f;
        _boostersCanvasGroup.FadeTo(alpha, duration).SetId("BoosterCanvasFade");
        if (!enable)
            return;
        _autoCompleteButtonActive = false;
        // The boosters may still be shrinking to make room for the auto-complete button. Stop that animation, otherwise they would be invisible at its
        // end.
        App.Tweens.Kill(BoostersScaleTweenId);
        _boostersCanvasGroup.Object.LocalScale = Vector2.One;
    }

    public void DisableButtons()
    {
        if (_autoCompleteButtonActive)
        {
            _autoCompleteButton.Hide();
            return;
        }
        EnableBoosterButtons(false);
        _buttons.ForEach(static button => button.DisableButton());
    }

    /// <inheritdoc cref="BoosterEffects.Undo"/>
    public MorvaneTile? UndoBooster() => _effects.Undo();

    /// <inheritdoc cref="BoosterEffects.FindMagicWandTiles"/>
    public List<MorvaneTile> MagicWandBooster() => _effects.FindMagicWandTiles();

    /// <summary>Shuffles the tiles on the board. The boosters are disabled until the new tiles are visible.</summary>
    public IEnumerator<Wait> C_Shuffle()
    {
        DisableButtons();
        yield return Wait.For(_effects.C_Shuffle());
        EnableButtons();
    }

    /// <summary>Replaces the boosters with a button that finishes the level. Called when only a few tiles are left, and none of them is covered.</summary>
    private void ShowAutoCompleteButton()
    {
        if (_autoCompleteButtonActive)
            return;
        _autoCompleteButtonActive = true;
        _boostersCanvasGroup.ReceivesInput = false;
        // Stop the fade-in of boosters that have only just been enabled. Otherwise, they would flash up before they shrink.
        App.Tweens.Kill(_boostersCanvasGroup);
        _boostersCanvasGroup.Object.ScaleTo(0, 0.5f).SetEase(Ease.InBack).SetId(BoostersScaleTweenId).OnComplete(() =>
        {
            // Keep the boosters hidden at their normal scale, because they appear again by fading in.
            _boostersCanvasGroup.Alpha = 0;
            _boostersCanvasGroup.Object.LocalScale = Vector2.One;
        });
        _autoCompleteButton.Show();
    }

    /// <summary>Shows the boosters again if the player has disabled auto-complete in the settings.</summary>
    private void RestoreBoosterButtons()
    {
        if (Settings.autoComplete || !_autoCompleteButtonActive)
            return;
        _autoCompleteButton.Hide();
        EnableButtons();
    }

    private void AutoComplete()
    {
        AutoCompleteButtonPressed.Raise();
        _autoCompleteButton.Hide();
    }
}
