using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// The booster buttons. This class also finds the tiles for an undo or a magic wand, and shuffles the board. <see
/// cref="MorvaneBoardManager"/> decides when a booster takes effect, updates the queue, and takes the payment.
/// </summary>
public sealed partial class MainGameFunctionsManager : Behaviour
{
    private const float ButtonsY = 298, ButtonsYOnTablet = 340, ButtonSpacing = 290, DimmedAlpha = 0.2f;

    // Last level in which each booster is still locked. The player unlocks the booster by winning this level.
    private const int LastLevelWithoutUndo = 1, LastLevelWithoutShuffle = 2, LastLevelWithoutWand = 3;

    private readonly List<GameFunctionButtonManager> _buttons = [];
    private readonly List<UIElementAnimation> _buttonAnimations = [];
    private CanvasGroup _boostersCanvasGroup = null!, _autoCompleteCanvasGroup = null!;
    private MorvaneTile? _tilePreselected;
    private UIRect _autoCompleteContainer = null!;
    private bool _autoCompleteButtonActive;
    private Particles _shuffleParticles = null!;

    /// <summary>Raised when the player presses the button that lets the game pick the remaining tiles.</summary>
    public static Signal AutoCompleteButtonPressed { get; } = new();

    private static LevelLoader Level => MorvaneBoardManager.Instance!.levelLoader;

    protected override void OnCreated()
    {
        var bar = Rect.AddRect("Bar").Fill();
        _boostersCanvasGroup = bar.Add(new CanvasGroup { Alpha = DimmedAlpha, ReceivesInput = false });
        AddBooster(bar, E_BoosterName.undo, Picture.booster_undo, Prices.Undo, LastLevelWithoutUndo);
        AddBooster(bar, E_BoosterName.magic_wand, Picture.booster_magic_wand, Prices.MagicWand, LastLevelWithoutWand);
        AddBooster(bar, E_BoosterName.shuffle, Picture.booster_shuffle, Prices.Shuffle, LastLevelWithoutShuffle);
        _autoCompleteContainer = Rect.AddRect("AutoCompletePlace").Sized(700, 200);
        var autoComplete = _autoCompleteContainer.AddButton(Theme.Jade, Text("auto_complete_upper"), AutoComplete, Picture.magic_wand_white, 72)
            .Fill().Named("AutoComplete");
        // The button is narrow in windows of some sizes. Let its text shrink further before the text wraps.
        autoComplete.Label!.Style = autoComplete.Label.Style with { MinSingleLineScale = 0.6f };
        _autoCompleteCanvasGroup = autoComplete.Object.Add(new CanvasGroup { Alpha = 0, ReceivesInput = false });
        _shuffleParticles = Rect.AddRect("Sparkles").Add(new Particles { Settings = Emissions.Shuffle });
    }

    /// <summary>
    /// Arranges the boosters in a row below the board, or in a column beside it. The column
    /// has the same position in all levels, so that players find the buttons without looking.
    /// </summary>
    internal void ArrangeButtons()
    {
        const float Top = -542, Step = 280, Margin = 24;
        var hasSideColumn = SideColumnLayout.HasSideColumn(App);
        var columnX = SideColumnLayout.GetColumnCentreX(App);
        var middle = MainGameUIController.Instance is { IsTablet: true } ? ButtonsYOnTablet : ButtonsY;
        for (var i = 0; i < _buttons.Count; i++)
            _buttons[i].Rect.Centred(hasSideColumn ? columnX : 621 + (i - 1) * ButtonSpacing, hasSideColumn ? Top + i * Step : middle);
        if (!hasSideColumn)
        {
            _autoCompleteContainer.Centred(621, middle + 30, 700).LocalScale = Vector2.One;
            return;
        }
        // The auto-complete button extends from the board to the window's edge. If that is too little space, scale the button down.
        var (left, right) = (columnX - SideColumnLayout.HalfColumnWidth, columnX + SideColumnLayout.GetColumnToEdgeDistance(App) - Margin);
        var availableWidth = MathF.Min(700, right - left);
        _autoCompleteContainer.Centred(left + availableWidth / 2, Top + Step, MathF.Max(availableWidth, 400))
            .LocalScale = new Vector2(MathF.Min(1, availableWidth / 400));
    }

    private void AddBooster(UIRect bar, E_BoosterName booster, Picture picture, int price, int lastLevelWithoutBooster)
    {
        var place = bar.AddRect($"{booster}").Sized(196, 196);
        place.Add(new LockedBoosterModeSelector(picture, lastLevelWithoutBooster + 1)).SetStatus(Progress.LastAvailableLevel > lastLevelWithoutBooster);
        _buttons.Add(place.Add(new GameFunctionButtonManager(booster, price)));
        if (booster == E_BoosterName.shuffle)
            place.Add(new ShuffleCat(_buttons[^1]));
        _buttonAnimations.Add(place.AddAnimation(E_ElementAppearAnimationType.popUp));
    }

    protected override void OnEnabled()
    {
        Listen(LevelLoader.HasFinishedInitialization, EnableButtons);
        Listen(MorvaneBoardManager.DisableFunctionButtons, DisableButtons);
        Listen(MorvaneBoardManager.ShowAutoCompleteButton, ShowAutoCompleteButton);
        Listen(MorvaneTile.TilePreselected, OnTilePreselected);
        Listen(PlayerSettingsSO.AutoCompleteToggled, RestoreBoosterButtons);
    }

    private void OnTilePreselected(MorvaneTile tile) => _tilePreselected = tile;

    public void ShowButtons(bool show, float delay) => _buttonAnimations.ForEach(button => button.Show(show, delay));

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
        _boostersCanvasGroup.FadeTo(enable ? 1 : DimmedAlpha, enable ? 0.2f : 0.45f).SetId("BoosterCanvasFade");
        if (enable)
            _autoCompleteButtonActive = false;
    }

    public void DisableButtons()
    {
        if (_autoCompleteButtonActive)
        {
            HideAutoCompleteButton();
            return;
        }
        EnableBoosterButtons(false);
        _buttons.ForEach(static button => button.DisableButton());
    }

    /// <summary>Replaces the boosters with a button that finishes the level. Called when only a few tiles are left, and none of them is covered.</summary>
    private void ShowAutoCompleteButton()
    {
        if (_autoCompleteButtonActive)
            return;
        _autoCompleteButtonActive = true;
        _boostersCanvasGroup.ReceivesInput = false;
        _boostersCanvasGroup.Object.ScaleTo(0, 0.5f).SetEase(Ease.InBack).SetId("BoosterCanvasScale").OnComplete(() =>
            (_boostersCanvasGroup.Alpha, _boostersCanvasGroup.Object.LocalScale) = (0, Vector2.One));
        _autoCompleteCanvasGroup.ReceivesInput = true;
        _autoCompleteCanvasGroup.Alpha = 1;
        _autoCompleteCanvasGroup.Object.LocalScale = Vector2.Zero;
        _autoCompleteCanvasGroup.Object.ScaleTo(1, 0.5f).SetEase(Ease.OutBack).SetDelay(0.5f).SetId("AutoCompleteScale");
    }

    /// <summary>Shows the boosters again if the player has disabled auto-complete in the settings.</summary>
    private void RestoreBoosterButtons()
    {
        if (Settings.autoComplete || !_autoCompleteButtonActive)
            return;
        App.Tweens.Kill("BoosterCanvasScale");
        _boostersCanvasGroup.Object.LocalScale = Vector2.One;
        HideAutoCompleteButton();
        EnableButtons();
    }

    private void AutoComplete()
    {
        AutoCompleteButtonPressed.Raise();
        HideAutoCompleteButton();
    }

    private void HideAutoCompleteButton()
    {
        _autoCompleteCanvasGroup.ReceivesInput = false;
        _autoCompleteCanvasGroup.FadeTo(0, 0.5f).SetId("AutoCompleteFade");
    }
}
