namespace Morvane.Game;

/// <summary>Page with a player's statistics. Below them is a button: to edit the player's own profile, or to remove another player from the club.</summary>
internal sealed class ProfileStatsPage
{
    private readonly UIRect _page;
    private readonly ProfileStats _stats;
    private readonly UIElementAnimation _editButtonAnimation, _kickButtonAnimation;

    public ProfileStatsPage(UIRect sheet, Action editProfile, Action kickPlayer)
    {
        _page = sheet.AddRect("Stats").Fill();
        var numbers = _page.AddRect("Numbers");
        // The numbers unfold from their upper edge.
        numbers.Pivot = new(0.5f, 1);
        _stats = numbers.Fill(new Edges(60, 36, 60, 280)).Add<ProfileStats>();

        var editButton = _page.AddButton(Theme.Jade, Text("edit_upper"), editProfile, Picture.edit_pencil, 84);
        editButton.Centred(621, 1435, 620, 190).Pin(Side.Bottom).Named("EditButton");
        _editButtonAnimation = editButton.AddAnimation(E_ElementAppearAnimationType.popUp);

        var kickButton = _page.AddButton(Theme.Stone, Text("kick_upper"), kickPlayer, Picture.door_exit, 58);
        kickButton.Label!.Color = Theme.Coral.EdgeColor;
        kickButton.Centred(621, 1435, 460, 146).Pin(Side.Bottom).Named("KickButton");
        _kickButtonAnimation = kickButton.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    public bool Active { set => _page.Active = value; }

    public void Show(PlayerProfileData player) => _stats.Show(player);

    /// <summary>Unfolds the statistics, and shows the button that applies to this profile.</summary>
    public IEnumerator<Wait> C_AnimateIn(bool canEdit, bool canKick)
    {
        _editButtonAnimation.Show(canEdit);
        _kickButtonAnimation.Show(canKick);
        yield return Wait.For(_stats.C_AnimateIn());
    }

    public void ShowKickButton(bool isVisible) => _kickButtonAnimation.Show(isVisible);

    /// <summary>Hides both buttons without an animation, so that the right one can appear when the next profile opens.</summary>
    public void ResetButtons()
    {
        _editButtonAnimation.SetToHiddenState();
        _kickButtonAnimation.SetToHiddenState();
    }
}
