namespace Morvane.Game;

/// <summary>Lets players change their name and portrait. The button at the bottom saves the changes. Closing the screen discards them.</summary>
public sealed class EditPlayerProfileScreenController : ScreenBase
{
    internal const int AvatarsPerRow = 4;
    private const int FirstLevelWithPremiumAvatars = 81;

    private readonly List<int[]> _avatarNumberRows = [];
    private InputField _inputField = null!;
    private InputFieldHelper _nameInputHelper = null!;
    private ListView _avatarList = null!;
    private RollingBalance _silverBalance = null!;

    internal int SelectedAvatarNumber { get; private set; }

    /// <summary>Adds an opaque background, otherwise the page behind this screen would be visible around the panel.</summary>
    protected override Visual BuildUnderlay(UIRect canvas) => canvas.AddRect("Underlay").Fill().Add(new Backdrop(BackgroundTint));

    protected override float UnderlayOpacity => 1;

    protected override void Build(UIRect page)
    {
        var panel = page.AddPanel().At(44, 214, 1154, 2446).Pin(Side.TopAndBottom);
        _inputField = panel.AddInputField(Text("you")).At(52, 128, 1050, 146);
        _inputField.Label.FontSize = 64;
        _inputField.Label.Weight = FontWeight.Black;
        _nameInputHelper = _inputField.Object.Add(new InputFieldHelper(InputFieldHelper.MaxNameLength));
        _inputField.AddPicture(Picture.edit_pencil).Centred(970, 70, 76, 76).KeepsAspectRatio = true;
        var ground = panel.AddPicture(Picture.card_sand).At(40, 308, 1074, 1848).Pin(Side.TopAndBottom);
        _avatarList = ground.AddList<int[], PortraitGridCellView>(_avatarNumberRows, 250).Fill(new Edges(12, 4, 28, 12));
        _avatarList.FadeLength = 60;
        ground.AddScrollBar(_avatarList).At(1038, 40, 12, 1768).Pin(Side.TopAndBottom);
        panel.AddButton(Theme.Jade, Text("confirm_upper"), ConfirmButtonClicked, fontSize: 80).Centred(577, 2290, 640, 192).Pin(Side.Bottom);
        page.AddRibbon(Text("edit_profile_upper")).At(241, 140, 760);
        page.AddCornerContainer(Side.Left).AddRoundButton(Picture.back, CloseScreen).Centred(108, 112);
        var silver = page.AddCornerContainer(Side.Right).AddCounter(Picture.zen_silver, "");
        // In narrow windows, the counter is higher than the back button, otherwise it would cover the title.
        page.AddWindowLayout(() => silver.At(914, WideLayout.IsActive(App) ? 66 : 24));
        _silverBalance = silver.Rect.Add(new RollingBalance(silver, static () => Inventory.ZenSilver, "PortraitsSilver"));
    }

    protected override void OnEnabled() => Listen(PlayerInventorySO.PlayerZenSilverUpdated, _silverBalance.AnimateChange);

    protected override void OnVisibilityChanged(bool open)
    {
        if (open)
            InitScreen();
    }

    private void InitScreen()
    {
        var profile = Profile.selfPlayerProfileData;
        SelectedAvatarNumber = profile.PlayerAvatarIndex;
        _nameInputHelper.InitCachedstring(Profiles.HasPlayerChosenName ? profile.playerName : "");
        ShowAvatars();
        _silverBalance.Object.Active = HasPremiumAvatars;
        _silverBalance.Refresh();
        // Let players without a name start typing right away.
        if (!Profiles.HasPlayerChosenName)
            App.Tasks.RunDelayed(SCREEN_ANIM_TIME, () => _inputField.Focus(), Object);
    }

    /// <summary>Fills the list of portraits, and scrolls it so that the selected one is in view.</summary>
    private void ShowAvatars()
    {
        _avatarNumberRows.Clear();
        _avatarNumberRows.AddRange(SelectableAvatarNumbers.Chunk(AvatarsPerRow));
        var selectedRow = Math.Max(0, _avatarNumberRows.FindIndex(row => row.Contains(SelectedAvatarNumber)));
        var lastRow = Math.Max(1.0, _avatarNumberRows.Count - 1);
        _avatarList.Reload(selectedRow / lastRow);
    }

    /// <summary>
    /// Free portraits, and those won in events. Advanced players also see the portraits that are sold for zen silver, one of the game's currencies.
    /// </summary>
    private static IEnumerable<int> SelectableAvatarNumbers
    {
        get
        {
            var numbers = Avatars.FreeAvatarNumbers.Concat(Avatars.WonAvatarNumbers);
            return HasPremiumAvatars ? numbers.Concat(Avatars.PremiumAvatarNumbers) : numbers;
        }
    }

    private static bool HasPremiumAvatars => Progress.LastAvailableLevel >= FirstLevelWithPremiumAvatars;

    public void AvatarWasSelected(int avatarNumber)
    {
        SelectedAvatarNumber = avatarNumber;
        _avatarList.Refresh();
    }

    public void ConfirmButtonClicked()
    {
        var enteredText = InputFieldHelper.EraseEmojis(_inputField.Text);
        var name = World.TextCleaner.Clean(enteredText, InputFieldHelper.MaxNameLength);
        if (name.Length > 0)
            Profile.selfPlayerProfileData.playerNameHasBeenSetLocalyAlready = true;
        Profile.UpdateUsernameAndAvatar(SelectedAvatarNumber, name, sendToAPI: true, trackObjective: true);
        CloseScreen();
    }
}
