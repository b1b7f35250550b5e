using System.Numerics;

namespace Morvane.Game;

/// <summary>A player's portrait in a ring, with the crown of the current season above it.</summary>
/// <param name="size">Diameter of the portrait without its ring.</param>
/// <param name="shrinksForCrown">Whether to shrink the portrait and move it down if there is a crown, so that both fit into the same space.</param>
public sealed class ProfileAvatarSetter(float size, bool shrinksForCrown) : Behaviour
{
    /// <summary>Size of the ring's picture relative to the portrait.</summary>
    private const float RingScale = 228 / 196f;

    private UIRect _face = null!;
    private Image _ring = null!;
    private AvatarData? _data;

    /// <summary>Name of the crown that was requested last. Pictures of other crowns that finish loading later are ignored.</summary>
    private string _requestedCrown = "";

    public Image avatarImage { get; private set; } = null!;
    public Image avatarCrown { get; private set; } = null!;

    protected override void OnCreated()
    {
        _face = Rect.AddRect("Face").Fill();
        _ring = _face.AddPicture(Picture.ring_white).Sized(RingScale * size, RingScale * size).Centred();
        avatarImage = _face.AddPicture(Picture.avatar_unknown).Sized(size, size).Centred();
        avatarCrown = _face.AddImage(null).Centred(size / 2, -0.06f * size, 0.72f * size, 0.72f * size);
        (avatarCrown.HidesWithoutSprite, avatarCrown.KeepsAspectRatio) = (true, true);
        ShowCrown(false);
    }

    public void SetAvatar(bool isSelf, int avatar, string userId, string avatarUrl, int crown) =>
        SetAvatar(new AvatarData(isSelf, avatar, userId, avatarUrl, crown));

    public void SetAvatar(AvatarData data)
    {
        _data = data;
        SetCrown(data.crown);
        Show(data.isSelf ? Profile.selfPlayerProfileData.PlayerAvatarIndex : data.avatar);
    }

    /// <summary>Changes the ring, e.g. to mark the selected portrait.</summary>
    public void SetRing(Picture ring) => _ring.Show(ring);

    private void Show(int avatar)
    {
        avatarImage.Color = Color.White;
        if (avatar < Avatars.FirstPortrait)
        {
            avatarImage.Show(Picture.Find($"avatar_{avatar}") ?? Picture.avatar_unknown);
            return;
        }
        avatarImage.Show(Picture.avatar_unknown);
        Avatars.GetPortrait(avatar, portrait =>
        {
            if (!this.IsAlive() || (_data is { isSelf: false } data && data.avatar != avatar))
                return;
            avatarImage.Show(null);
            avatarImage.Sprite = portrait;
        });
    }

    /// <summary>Shows a placeholder for an unknown player.</summary>
    public void SetDummyAvatar()
    {
        _data = null;
        SetCrown(0);
        avatarImage.Show(Picture.avatar_unknown).Color = new Color(0.5f, 0.5f, 0.5f);
    }

    /// <param name="level">Level of the crown, from 1 to 15. Any other value shows no crown.</param>
    public void SetCrown(int level)
    {
        ShowCrown(false);
        _requestedCrown = "";
        if (level is < 1 or > GoldenTileTournamentSO.TOTAL_CROWNS_PER_SEASON)
            return;
        var season = GoldenTileTournament.CurrentSeason;
        var name = _requestedCrown = $"{season}_{level}";
        URLSpritesDatabase.Instance.GetSeasonSpriteAsync(season, $"{level}", crown =>
        {
            if (!this.IsAlive() || _requestedCrown != name)
                return;
            avatarCrown.Sprite = crown;
            ShowCrown(true);
        });
    }

    public void ShowCrown(bool shown)
    {
        avatarCrown.Object.Active = shown;
        if (shrinksForCrown)
            (_face.LocalScale, _face.AnchoredPosition) = (new Vector2(shown ? 0.9f : 1), new Vector2(0, shown ? -0.1f * size : 0));
    }
}
