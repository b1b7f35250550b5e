namespace Morvane.Game;

/// <summary>Lets the player change name and portrait. The button at the bottom saves the changes. Closing the screen discards them.</summary>
public sealed class EditPlayerProfileScreenController : ScreenBase
{
    private const int FirstLevelWithPremiumAvatars = 81, Columns = 4;

    private readonly List<int[]> _rows = [];
    private InputField _inputField = null!;
    private InputFieldHelper _name = null!;
    private ListView _avatars = null!;
    private RollingBalance _silver = null!;

    internal int ChosenAvatar { get; private set; }

    /// <summary>Opaque, otherwise the page behind this screen would be visible around the panel.</summary>
    protected override Visual BuildUnderlay(UIRect canvas) => canvas.AddRect("Underlay").Fill().Add(new Backdrop(Ground));

    protected override float Cover => 1;

    protected override void Build(UIRect page)
    {
        var panel = page.AddPanel().At(44, 214, 1154, 2446).Pin(Side.TopAndBottom);
        _inputField = panel.AddField(Text("you")).At(52, 128, 1050, 146);
        (_inputField.Label.Size, _inputField.Label.Weight) = (64, Weight.Black);
        _name = _inputField.Object.Add(new InputFieldHelper(InputFieldHelper.NameLimit));
        _inputField.AddPicture(Picture.edit_pencil).Centred(970, 70, 76, 76).KeepAspect = true;
        var ground = panel.AddPicture(Picture.card_sand).At(40, 308, 1074, 1848).Pin(Side.TopAndBottom);
        _avatars = ground.AddList<int[], PortraitGridCellView>(_rows, 250).Fill(new Edges(12, 4, 28, 12));
        _avatars.Fade = 60;
        ground.AddScrollBar(_avatars).At(1038, 40, 12, 1768).Pin(Side.TopAndBottom);
        panel.AddPebble(Look.Jade, Text("confirm_upper"), ConfirmButtonClicked, size: 80).Centred(577, 2290, 640, 192).Pin(Side.Bottom);
        page.AddRibbon(Text("edit_profile_upper")).At(241, 140, 760);
        page.AddCorner(Side.Left).AddRoundButton(Picture.back, CloseScreen).Centred(108, 112);
        var silver = page.AddCorner(Side.Right).AddCounter(Picture.zen_silver, "").At(914, 24);
        _silver = silver.Rect.Add(new RollingBalance(silver, static () => Inventory.ZenSilver, "PortraitsSilver"));
    }

    protected override void OnEnabled() => Hear(PlayerInventorySO.PlayerZenSilverUpdated, _silver.Roll);

    public override void ShowScreen(bool open)
    {
        if (open == isScreenOpen)
            return;
        if (open)
            InitScreen();
        base.ShowScreen(open);
    }

    private void InitScreen()
    {
        var own = Profile.selfPlayerProfileData;
        ChosenAvatar = own.PlayerAvatarIndex;
        _name.InitCachedstring(own.playerNameHasBeenSetLocalyAlready ? own.playerName : "");
        _rows.Clear();
        _rows.AddRange(AvatarsToChooseFrom.Chunk(Columns));
        _avatars.Reload(Math.Max(0, _rows.FindIndex(row => row.Contains(ChosenAvatar))) / Math.Max(_rows.Count - 1.0, 1));
        _silver.Object.Active = HasPremiumAvatars;
        _silver.Refresh();
        // Let players without a name start typing right away.
        if (!own.playerNameHasBeenSetLocalyAlready)
            App.Tasks.Call(SCREEN_ANIM_TIME, () => _inputField.Focus(), Object);
    }

    /// <summary>
    /// Free portraits, and those won in events. Advanced players also see the portraits that are sold for zen silver, one of the game's currencies.
    /// </summary>
    private static IEnumerable<int> AvatarsToChooseFrom => Enumerable.Range(1, Avatars.LastFree).Concat(Avatars.Won)
        .Concat(Enumerable.Range(Avatars.LastFree + 1, HasPremiumAvatars ? Avatars.LastPremium - Avatars.LastFree : 0));

    private static bool HasPremiumAvatars => Progress.LastAvailableLevel >= FirstLevelWithPremiumAvatars;

    public void AvatarWasSelected(int avatar)
    {
        ChosenAvatar = avatar;
        _avatars.Refresh();
    }

    public void ConfirmButtonClicked()
    {
        var name = World.Texts.Cleaned(InputFieldHelper.EraseEmojis(_inputField.Text), InputFieldHelper.NameLimit);
        if (name.Length > 0)
            Profile.selfPlayerProfileData.playerNameHasBeenSetLocalyAlready = true;
        Profile.UpdateUsernameAndAvatar(ChosenAvatar, name, sendToAPI: true, trackObjective: true);
        CloseScreen();
    }
}
