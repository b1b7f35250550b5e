namespace Morvane.Game;

/// <summary>Shows a lock instead of a booster until the player reaches the level that unlocks the booster.</summary>
public sealed class LockedBoosterModeSelector(Picture picture, int levelToUnlock) : Behaviour
{
    private UIRect _lockedModeContainer = null!;
    private Label _levelToUnlockText = null!;

    public bool UnLocked { get; private set; }

    /// <summary>Content of the button while the booster is unlocked.</summary>
    public UIRect activeModeContainer { get; private set; } = null!;

    protected override void OnCreated()
    {
        activeModeContainer = Rect.AddPicture(picture).Fill().Rect;
        _lockedModeContainer = Rect.AddPicture(Picture.booster_locked).Fill().Rect;
        _lockedModeContainer.AddPicture(Picture.padlock).Centred(98, 86, 104, 104);
        var plate = _lockedModeContainer.AddBox(Theme.Paper, cornerRadius: 24).At(36, 148, 124, 48);
        _levelToUnlockText = plate.AddLabel("", Theme.StyleText);
        _levelToUnlockText.Weight = FontWeight.Black;
        _levelToUnlockText.AutoFit(20, 34).Fill(new Edges(10, 2));
        SetStatus(false);
    }

    public void SetStatus(bool isUnlocked)
    {
        UnLocked = isUnlocked;
        activeModeContainer.Active = isUnlocked;
        _lockedModeContainer.Active = !isUnlocked;
        _levelToUnlockText.Text = Text("lvl_upper", ("level_number", levelToUnlock));
    }
}
