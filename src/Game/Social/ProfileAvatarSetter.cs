using System.Numerics;

namespace Morvane.Game;

/// <summary>A player's portrait in a ring, with the crown of the current season above it.</summary>
/// <param name="size">Diameter of the portrait without its ring.</param>
/// <param name="makesRoomForCrown">Whether to shrink the portrait and move it down if there is a crown, so that both fit into the same space.</param>
public sealed class ProfileAvatarSetter(float size, bool makesRoomForCrown) : Behaviour
{
    /// <summary>Size of the ring's picture relative to the portrait.</summary>
    private const float RingScale = 228 / 196f;

    private UIRect _container = null!;
    private Image _ring = null!;

    /// <summary>Number of the avatar that is shown. Null for a placeholder.</summary>
    private int? _avatarNumber;

    /// <summary>Name of the crown that was requested last. Pictures of other crowns that finish loading later are ignored.</summary>
    private string _requestedCrownName = "";

    public Image avatarImage { get; private set; } = null!;
    public Image avatarCrown { get; private set; } = null!;

    protected override void OnCreated()
    {
        _container = Rect.AddRect("Face").Fill();
        _ring = _container.AddPicture(Picture.ring_white).Sized(RingScale * size, RingScale * size).Centred();
        avatarImage = _container.AddPicture(Picture.avatar_unknown).Sized(size, size).Centred();
        avatarCrown = _container.AddImage(null).Centred(size / 2, -0.06f * size, 0.72f * size, 0.72f * size);
        avatarCrown.HidesWithoutSprite = true;
        avatarCrown.KeepsAspectRatio = true;
        ShowCrown(false);
    }

    /// <summary>Shows an avatar without a crown, such as one that is for sale.</summary>
    public void SetAvatar(int avatarNumber)
    {
        SetCrown(0);
        ShowPicture(avatarNumber);
    }

    /// <summary>Shows a player's avatar and crown.</summary>
    /// <param name="avatarNumber">Number of another player's avatar. Ignored for the player's own portrait, which always shows the current avatar.</param>
    public void SetAvatar(bool isSelf, int avatarNumber, int crownLevel)
    {
        SetCrown(crownLevel);
        ShowPicture(isSelf ? Profile.selfPlayerProfileData.PlayerAvatarIndex : avatarNumber);
    }

    /// <summary>Changes the ring, e.g. to mark the selected portrait.</summary>
    public void SetRing(Picture ring) => _ring.Show(ring);

    private void ShowPicture(int avatarNumber)
    {
        _avatarNumber = avatarNumber;
        avatarImage.Color = Color.White;
        if (avatarNumber < Avatars.FirstWonAvatarNumber)
            avatarImage.Show(Picture.Find($"avatar_{avatarNumber}") ?? Picture.avatar_unknown);
        else
        {
            avatarImage.Show(Picture.avatar_unknown);
            LoadWonAvatar(avatarNumber);
        }
    }

    private void LoadWonAvatar(int avatarNumber) => Avatars.LoadWonAvatar(avatarNumber, portrait =>
    {
        // The portrait may show another avatar by now.
        if (!this.IsAlive() || _avatarNumber != avatarNumber)
            return;
        avatarImage.Show(null);
        avatarImage.Sprite = portrait;
    });

    /// <summary>Shows a placeholder for an unknown player.</summary>
    public void SetDummyAvatar()
    {
        _avatarNumber = null;
        SetCrown(0);
        avatarImage.Show(Picture.avatar_unknown).Color = new Color(0.5f, 0.5f, 0.5f);
    }

    /// <param name="crownLevel">Level of the crown, from 1 to 15. Any other value shows no crown.</param>
    public void SetCrown(int crownLevel)
    {
        ShowCrown(false);
        _requestedCrownName = "";
        if (crownLevel is < 1 or > GoldenTileTournamentSO.TOTAL_CROWNS_PER_SEASON)
            return;
        var season = GoldenTileTournament.CurrentSeason;
        var crownName = $"{season}_{crownLevel}";
        _requestedCrownName = crownName;
        URLSpritesDatabase.Instance.LoadSeasonSprite(season, $"{crownLevel}", crown =>
        {
            if (!this.IsAlive() || _requestedCrownName != crownName)
                return;
            avatarCrown.Sprite = crown;
            ShowCrown(true);
        });
    }

    public void ShowCrown(bool isVisible)
    {
        avatarCrown.Object.Active = isVisible;
        if (!makesRoomForCrown)
            return;
        _container.LocalScale = new Vector2(isVisible ? 0.9f : 1);
        _container.AnchoredPosition = new Vector2(0, isVisible ? -0.1f * size : 0);
    }
}
