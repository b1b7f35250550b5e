namespace Morvane.Game;

/// <summary>Presents a tileset that was just bought. A tap anywhere, Enter or Space closes the screen after the animation.</summary>
public sealed class NewTilesetPurchasedScreen : ScreenBase
{
    /// <summary>Centres of the sparkles around the preview, on the page.</summary>
    private static readonly (float X, float Y, float Size)[] _sparklePositions =
        [(140, 960, 84), (430, 900, 56), (1100, 920, 108), (214, 1640, 76), (850, 1720, 56), (1046, 1620, 88)];

    private UIRect _rays = null!;
    private UIRect _header = null!;
    private UIRect _preview = null!;
    private Image _picture = null!;
    private Particles _twinkle = null!;
    private Particles _confetti = null!;
    private UIRect _continueHint = null!;

    private TaskSlot _animationTask = null!;

    /// <summary>True at the end of the animation.</summary>
    private bool _canCloseNewTilesetPurchaseScreen;

    /// <summary>Higher than usual, so that the tiles in the list behind this screen don't distract from the new tileset.</summary>
    protected override float UnderlayOpacity => 0.93f;

    protected override void Build(UIRect page)
    {
        _animationTask = new TaskSlot(App);
        darkUnderlayImage!.MakeSilentButton(CloseNewTilesetPurchaseScreen).IsMain = true;
        AddRays(page);
        _header = page.AddRect("Header").Centred(621, 750, 10, 10);
        _header.AddRibbon(Text("new_tileset_upper")).Sized(800, 166).Centred(5, 5);
        AddPreview(page);
        _confetti = page.AddRect("Confetti").Add<Particles>();
        page.AddWindowLayout(FitConfetti);
        AddContinueHint(page);
    }

    private void AddRays(UIRect page)
    {
        _rays = page.AddRect("Light").Centred(621, 1300, 10, 10);
        _rays.AddPicture(Picture.glow).Sized(2200, 2200).Centred(5, 5).Color = Color.FromHex("#C9A2F0");
        _rays.AddSunRays(new(5, 5), 2300, Color.FromHex("#E9D6FF"));
    }

    private void AddPreview(UIRect page)
    {
        _preview = page.AddRect("Preview").Centred(621, 1300, 10, 10);
        _picture = _preview.AddImage(null).Sized(1200, 400).Centred(5, 5);
        _picture.HidesWithoutSprite = true;
        foreach (var (x, y, size) in _sparklePositions)
            _preview.AddPicture(Picture.spark).Sized(size, size).Centred(x - 616, y - 1295);
        _twinkle = _preview.AddRect("Twinkle").Centred(5, 5, 1240, 700).AddEffect(Emissions.Twinkle);
    }

    /// <summary>Lets the confetti fall from the upper edge of the window, over its whole width.</summary>
    private void FitConfetti()
    {
        // Begin a little outside of the window, because the confetti also drifts sideways.
        var width = App.Camera.CanvasSize.X + 400;
        _confetti.Rect.At(621 - width / 2, -40, width, 20).Pin(Side.Top);
        _confetti.Settings = Emissions.CreateConfetti(width);
    }

    private void AddContinueHint(UIRect page)
    {
        _continueHint = page.AddRect("Continue").Centred(621, 2006, 10, 10);
        var label = _continueHint.AddLabel(Text("press_to_continue"), Theme.StyleHeading).Centred(5, 5);
        label.Color = Theme.Paper;
        label.FontSize = 66;
    }

    public override void ShowScreen(bool open)
    {
        _animationTask.Kill();
        _confetti.Stop();
        _twinkle.Stop();
        if (open)
        {
            _picture.Sprite = null;
            Tilesets.GetTilesetPreview(Tilesets.TilesetToPurchaseName, preview => _picture.Sprite = preview);
            _canCloseNewTilesetPurchaseScreen = false;
            // Hide all parts until the animation shows them.
            foreach (var part in new[] { _header, _rays, _preview, _continueHint })
                part.LocalScale = default;
            AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_collect_reward);
            _animationTask.Run(C_AnimateTileset, owner: Object);
        }
        base.ShowScreen(open);
    }

    private IEnumerator<Wait> C_AnimateTileset()
    {
        _rays.ScaleTo(1, 0.25f).SetEase(Ease.OutBack);
        yield return Wait.For(_header.ScaleTo(1, 0.25f).SetEase(Ease.OutBack));
        _confetti.Play();
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_confetti);
        yield return Wait.For(_preview.ScaleTo(1, 0.5f).SetEase(Ease.OutBack));
        VfxGeneralPruposeController.Instance?.TriggerExplosionParticles(_preview);
        _twinkle.Play();
        yield return Wait.For(_continueHint.ScaleTo(1, 0.2f).SetEase(Ease.OutBack));
        _canCloseNewTilesetPurchaseScreen = true;
        yield return Wait.Seconds(1.5f);
        _confetti.Stop();
    }

    private void CloseNewTilesetPurchaseScreen()
    {
        if (_canCloseNewTilesetPurchaseScreen)
            CloseScreen();
    }
}
