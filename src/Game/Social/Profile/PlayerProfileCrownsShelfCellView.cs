/*
 * Fills one row of the crown list, using places that are built once and refilled whenever the row
 * gets other crowns. Show hides every place and requests a sprite for each crown, and a place
 * becomes visible in ShowCrown only once its sprite has arrived. Since that can happen after the
 * row has been refilled, the callback first checks the shared _crowns array. A newly earned crown
 * also pops up with particles, and the rays turn while the row is enabled.
 */
namespace Morvane.Game;

/// <summary>A shelf with up to three crowns.</summary>
public sealed class PlayerProfileCrownsShelfCellView : ListRow<GoldenTileTournamentCrownData[]>
{
    /// <summary>
    /// Rays sits under the alcove and not under Container, so hiding Container doesn't hide it.
    /// Switch both together.
    /// </summary>
    private sealed record Slot(UIRect Container, Image Crown, Image Rays, Label RankLabel, Label SeasonLabel);

    private readonly List<Slot> _slots = [];
    private GoldenTileTournamentCrownData[] _crowns = [];

    protected override void OnCreated()
    {
        var alcove = Rect.AddRect("Alcove").At(62, 12, 976, 296);
        alcove.Add(new Mask { CornerRadius = 36 });
        alcove.AddBox(Color.White).Fill().Gradient = new Gradient(Color.FromHex("#B79FDA"), Color.FromHex("#FFEFD8"));
        Rect.AddPicture(Picture.shelf).At(0, 296);
        // Rays and crown must share a centre. The alcove starts at x 62, so the first rays lie at
        // 62 + 172 = 234, and the first crown lies at 76 + 158 = 234.
        for (var i = 0; i < PlayerProfilePrizesController.CrownsPerShelf; i++)
        {
            // The rays belong to the alcove, which clips them at its edges.
            var rays = alcove.AddPicture(Picture.sun_rays).Centred(172 + 316 * i, 166, 460, 460);
            var container = Rect.AddRect("Crown").At(76 + 316 * i, 0, 316, 486);
            _slots.Add(AddSlot(container, rays));
        }
    }

    private static Slot AddSlot(UIRect container, Image rays)
    {
        var crown = container.AddImage(null).Centred(158, 178, 268, 240);
        crown.HidesWithoutSprite = true;
        crown.KeepsAspectRatio = true;
        var plate = container.AddBox(Theme.Paper, 18).At(60, 324, 196, 58);
        plate.Shadow = new Shadow(Color.FromHex("#A8713F"), new(0, -5));
        var rankLabel = plate.AddLabel("", Theme.StyleText).AutoFit(24, 40).Fill(new Edges(14, 0));
        rankLabel.Weight = FontWeight.Black;
        var seasonLabel = container.AddLabel("", Theme.StyleFootnote).AutoFit(26, 33).At(12, 390, 292, 60);
        return new Slot(container, crown, rays, rankLabel, seasonLabel);
    }

    public override void Show(GoldenTileTournamentCrownData[] crowns)
    {
        _crowns = crowns;
        for (var i = 0; i < _slots.Count; i++)
        {
            var slot = _slots[i];
            App.Tweens.Kill(slot.Crown);
            App.Tweens.Kill(slot.Container);
            // Places beyond the end of the array stay hidden: with two crowns, the third place
            // remains empty.
            slot.Container.Active = false;
            slot.Rays.Object.Active = false;
            if (i < crowns.Length)
                SetCrownData(crowns[i], slot);
        }
    }

    private void SetCrownData(GoldenTileTournamentCrownData data, Slot slot)
    {
        slot.SeasonLabel.Text = Text("name_season", ("season_name", Text($"{data.season}_capital")));
        slot.RankLabel.Text = Text("crown_rank", ("number", data.level));
        URLSpritesDatabase.Instance.LoadSeasonSprite(data.season, $"{data.level}", picture =>
        {
            // The shelf may show other crowns by now.
            if (this.IsAlive() && _crowns.Contains(data))
                ShowCrown(data, slot, picture);
        });
    }

    private void ShowCrown(GoldenTileTournamentCrownData data, Slot slot, Sprite picture)
    {
        slot.Container.Active = true;
        slot.Rays.Object.Active = true;
        slot.Crown.Sprite = picture;
        slot.Crown.IsGrey = !data.visible;
        slot.Crown.FadeTo(1, 0.4f).From(0);
        slot.Container.LocalScale = new(1);
        if (data.mustBeAnimated)
            TriggerCrownAppear(data, slot);
    }

    /// <summary>Animates a newly earned crown.</summary>
    private void TriggerCrownAppear(GoldenTileTournamentCrownData data, Slot slot)
    {
        // Clearing both flags makes the animation play once. The first would repeat it when the
        // row is refilled, the second would make DisplayCrowns mark the first crown again.
        data.mustBeAnimated = false;
        Profile.shouldTriggerSeasonEndCrownEarnedAnimation = false;
        slot.Crown.Object.ScaleTo(1, 0.5f).From(0).SetDelay(0.5f).SetEase(Ease.OutBack);
        // The crown starts to grow after 0.5 s, so the particles burst 0.1 s into its growth.
        App.Tasks.RunDelayed(0.6f, () => VfxGeneralPruposeController.Instance?.TriggerExplosionParticles(slot.Crown.Rect), Object);
    }

    protected override void OnEnabled()
    {
        // Each loop adds another -10 degrees in one second, so a full turn takes 36 seconds. The
        // common target lets OnDisabled stop all rotations with one call.
        foreach (var slot in _slots)
            slot.Rays.Object.RotateTo(-10, 1).SetRelative().SetEase(Ease.Linear).SetLoops(-1, LoopMode.Increment).SetTarget(this);
    }

    protected override void OnDisabled() => App.Tweens.Kill(this);
}
