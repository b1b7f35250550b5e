/*
 * Builds a scene in which each effect can be set off by hand. Build loads the texts and the master
 * canvas, then adds the page whose OnCreated lays out a coin counter, a stage with a sample tile,
 * and a grid of buttons. The Add methods each put their samples on the stage or in the scene and
 * wire them to buttons. Most effects start from the tile or act on it, and the flying items head
 * for the counter's coin.
 */
using Morvane.Rules;

namespace Morvane.Game.DevTools;

/// <summary>Test scene with a button for each animation and effect.</summary>
public sealed class EffectsDemo : Behaviour
{
    /// <summary>
    /// Both are set in OnCreated before the Add methods run, because those place their samples and
    /// buttons in them.
    /// </summary>
    private UIRect _buttonGrid = null!, _demoArea = null!;
    private Counter _coins = null!;
    private Image _tile = null!;

    public static void Build(Scene scene)
    {
        // The texts aren't loaded yet if the program has only just started.
        scene.App.Tasks.Run(LocalizationManager.LoadLanguageData());
        // Has to exist before the page is created, because AddFlyingItems reads
        // MasterCanvasManager.Instance at once and keeps it for its buttons.
        scene.AddMasterCanvas();
        var canvas = scene.AddCanvas("Interface", "UI");
        canvas.AddPicture(Picture.sky).Fill();
        canvas.AddPage().Add<EffectsDemo>();
    }

    protected override void OnCreated()
    {
        _coins = Rect.AddCounter(Picture.coin, "0").At(914, 66).Pin(Side.TopRight);
        _demoArea = Rect.AddRect("Stage").At(0, 200, 1242, 1300).Pin(Side.Top);
        _tile = _demoArea.AddPicture(Picture.tile_silhouette).Sized(208, 230).Centred(621, 760);
        _tile.AddPicture(Picture.lotus).Sized(140, 140).Centred(104, 98);
        // Holds 20 buttons of 268 x 120: four across take 4 * 268 + 3 * 24 = 1144 of 1146, and
        // five rows take 5 * 120 + 4 * 24 = 696 of 720. A sixth row would not fit.
        _buttonGrid = Rect.AddGrid(columns: 4, spacing: 24).At(48, 1920, 1146, 720).Pin(Side.Bottom).Named("Buttons").Rect;
        AddFlyingItems();
        AddParticles();
        AddLoadingAnimations();
        AddElementAnimations();
        AddLevelControls();
        AddGiftBox();
    }

    /// <summary>Adds samples of the controls that levels use, such as the pause button.</summary>
    private void AddLevelControls()
    {
        var row = Rect.AddRow(spacing: 60).At(48, 1690, 1146, 200).Pin(Side.Bottom).Named("Widgets").Rect;
        var skip = row.AddRect("Skip").Sized(196, 196);
        var lockedMode = skip.Add(new LockedBoosterModeSelector(Picture.round_coral, 1));
        lockedMode.activeModeContainer.AddPicture(Picture.flag_checkered).Sized(120, 120).Centred();
        lockedMode.SetStatus(true);
        skip.Add(new SkipFunctionManager());

        var streak = row.AddRect("Streak").Sized(200, 96);
        streak.Add<Streak>();
        streak.Add(new TouchArea()).MakeButton(Progress.OnStreakTriggered);

        var pause = row.AddPicture(Picture.round_stone).Sized(150, 150).Named("Pause");
        var face = pause.Object.Add<PauseButton>();
        // The button's closure keeps this flag between taps; each tap flips it and passes it to
        // the icon.
        var paused = false;
        pause.MakeButton(() =>
        {
            paused = !paused;
            face.SetStatus(paused);
        });

        var pops = _demoArea.AddRect("Pops").Add<ScorepopLabelsController>();
        // The upper bound is exclusive, so scores run from 1 to 99.
        AddButton("SCORE", () => pops.ShowLabel(App.Random.Range(1, 100), _tile.Object.Position));
        var word = _demoArea.AddRect("Word").Add<MotivationalWordController>();
        // Stands in the row of controls, as the other buttons already fill the grid's 20 places.
        row.AddButton(Theme.Blue, "WORD", () => word.ShowMotivationalWord(_tile.Object.Position), fontSize: 36).Sized(268, 120).Named("WORD");
    }

    private void AddButton(string name, Action tapped) =>
        _buttonGrid.AddButton(Theme.Blue, name, tapped, fontSize: 36).Sized(268, 120).Named(name);

    private void AddFlyingItems()
    {
        var canvas = MasterCanvasManager.Instance!;
        // The picture inside the counter, found by its name, serves as the target of the flying
        // items.
        var coin = _coins.Rect.Find(Picture.coin.Name);
        // Each call of onIconArrived adds 10 to the counter. GOLD and BOW pass no such callback,
        // so they leave the amount as it is.
        AddButton("COINS", () => canvas.ShowFlyingItems(E_RewardType.coin, 8, _tile.Object, coin,
            onIconArrived: () => _coins.Amount += 10));
        AddButton("GOLD", () => canvas.ShowFlyingItems(E_RewardType.golden_tile, 1, _tile.Object, coin));
        AddButton("BOW", () => canvas.ShowFlyingItems(E_RewardType.flower, 1, _tile.Object, coin,
            flyingItemAnimationType: FlyingItemAnimationType.UpperCurve));
        var thunders = App.Scenes.Active!.AddObject("Thunders").Add<ThunderAnimationController>();
        AddButton("BOLT", () => thunders.ShowThunder(_tile.Object));
    }

    private void AddParticles()
    {
        AddButton("ATTRACT", () => VfxGeneralPruposeController.Instance!.TriggerAttractorParticles(_tile.Rect));
        AddButton("EXPLODE", () => VfxGeneralPruposeController.Instance!.TriggerExplosionParticles(_tile.Rect));
        AddSwitch("TWINKLE", _tile.AddEffect(Emissions.Twinkle));
        AddSwitch("CONFETTI", Rect.AddRect("Confetti").At(0, -40, 1242, 20).Pin(Side.Top).AddEffect(Emissions.Confetti));

        var pools = App.Scenes.Active!.AddObject("Pools").Add<ParticleSystemsManager>();
        // One object is taken from each pool while the scene is built, and is kept. Later taps
        // replay these same particles, at the place the tile had at that moment.
        var held = pools.selectedParticlesPool.GetObject();
        var question = pools.questionMarkExplotionPool.GetObject();
        held.Object.Position = _tile.Object.Position;
        question.Object.Position = _tile.Object.Position;
        AddSwitch("HOLD", held);
        AddButton("QUESTION", question.Play);

        // Asks the particles themselves whether they are playing instead of keeping a flag, so the
        // switch stays right when an effect has ended on its own.
        void AddSwitch(string name, Particles particles) => AddButton(name, () =>
        {
            if (particles.IsPlaying)
                particles.Stop();
            else
                particles.Play();
        });
    }

    private void AddLoadingAnimations()
    {
        var loader = _demoArea.AddLoader().Centred(621, 1000);
        var isLoading = false;
        AddButton("LOADER", () =>
        {
            isLoading = !isLoading;
            if (isLoading)
                loader.StartLoader();
            else
                loader.StopLoader();
        });
        _demoArea.AddPicture(Picture.spinner).Centred(232, 760).Object.Add<LoadingIconRotation>();

        var bar = _demoArea.AddPicture(Picture.bar).Sized(712, 64).Centred(621, 1180).Object.Add<SegmentedProgressBar>();
        var step = 0;
        bar.InitializeBar(0, 5);
        AddButton("STEP", () =>
        {
            // Runs through 1 to 5 and starts over: 0 gives 1, 4 gives 5, and 5 gives 1 again. The
            // empty bar is seen only before the first tap.
            step = step % 5 + 1;
            bar.AnimateBarSize(step, 5);
        });

        // The keyboard gets a canvas of its own with the sort order of popups, apart from the page
        // with the buttons.
        var keyboard = App.Scenes.Active!.AddCanvas("Keyboard", "UI", SortOrders.Popups).AddPage().Add<TouchKeyboardController>();
        AddButton("WRITE", () =>
        {
            // Escaping makes typed markup characters appear as plain text in the label.
            keyboard.onTouchKeyboardFinishEdit += text => _coins.Label.Text = Markup.Escape(text);
            keyboard.OpenKeyboard();
        });
    }

    private void AddElementAnimations()
    {
        var animation = _tile.AddAnimation(E_ElementAppearAnimationType.popUp);
        animation.Show(true, 0.2f);
        // Reads IsShown at each tap, so the button hides a visible tile and brings back a hidden
        // one.
        AddButton("POP UP", () => animation.Show(!animation.IsShown));
        AddButton("BOUNCE", () => animation.Bounce());
        AddButton("TREMBLE", () => animation.ElasticBounce(delay: 0));
        AddButton("JUMP", () => animation.Jump());
        AddButton("SWELL", animation.ContinuousBounce);

        var stones = _demoArea.AddPicture(Picture.logo_stones).At(321, 20);
        var name = _demoArea.AddPicture(Picture.logo).At(31, 226);
        var logo = Rect.AddRect("Logo").Add(new MorvaneLogoAnimations(stones, name));
        AddButton("LOGO", () => App.Tasks.Run(logo.C_StartAnimations(), logo.Object));

        var ribbon = _demoArea.AddPicture(Picture.sale_ribbon).Centred(1010, 760);
        ribbon.AddLabel("SALE", Theme.StyleText).Centred().Color = Color.White;
        ribbon.Object.Add<SaleRibbonAnimationController>();
    }

    /// <summary>Adds a gift box that opens when it is tapped, and closes again after a while.</summary>
    private void AddGiftBox()
    {
        const int coins = 25;
        var place = _demoArea.AddRect("GiftPlace").Centred(440, 1340);
        // The half size is set on the parent, so an animation that scales the gift itself works
        // relative to it.
        place.LocalScale = new(0.5f);
        var gift = place.AddRect("Gift").Centred().Add<TimerChallengeGiftRewardController>();
        gift.Rect.Add(new TouchArea()).MakeButton(() => gift.CollectGift(DoubleReward));
        ShowClosedBox();

        // Start and end of the cycle: a tap collects the gift, DoubleReward counts up, and a
        // second later the box is set up anew with 25 coins.
        void ShowClosedBox()
        {
            gift.InitializeReward(E_RewardType.coin, coins);
            gift.StartIdleGiftAnimation();
        }

        // Counts the badge from 25 to 50, and only then bumps it and schedules the closed box. The
        // delayed task is given the gift as its owner.
        void DoubleReward() => gift.Badge.AnimateNumber(coins, 2 * coins, 1, () =>
        {
            gift.Badge.SetRewardAmountAndBump(2 * coins, bump: true);
            App.Tasks.RunDelayed(1, ShowClosedBox, gift.Object);
        });
    }
}
