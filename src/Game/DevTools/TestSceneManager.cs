namespace Morvane.Game.DevTools;

/// <summary>Test scene that downloads a chapter and shows its pictures. An indicator shows whether the server is connected.</summary>
public sealed class TestSceneManager : Behaviour
{
    private const int PictureCount = 3;

    private readonly List<Image> _backgroundsList = [];
    private InputField _chapterInput = null!;
    private Label _dlcStatusLabel = null!, _downloadStatusLabel = null!;
    private ProgressBar _downloadBar = null!;

    public static void Build(Scene scene)
    {
        scene.AddMasterCanvas();
        Garden.GetOrCreate(scene.App);
        scene.AddCanvas("Interface", "UI").AddPage().Add<TestSceneManager>();
    }

    protected override void OnCreated()
    {
        Rect.AddPanel().Fill(new Edges(30, 60));
        Rect.AddBox(Color.White, 30).At(1100, 100, 60, 60).Pin(Side.Top).Object.Add<TestConnectivityRealTime>();
        _chapterInput = Rect.AddInputField("Chapter", maxLength: 3).At(90, 110, 440, 146).Pin(Side.Top);
        AddButton("DOWNLOAD", 560, 110, DownloadButton).Sized(480, 146);
        var groove = Rect.AddBox(Color.FromHex("#E6CFA6"), 26).At(121, 300, 1000, 52).Pin(Side.Top);
        _downloadBar = groove.Object.Add(new ProgressBar(groove.AddPicture(Picture.filling_jade).Rect));
        _downloadStatusLabel = AddLabel(380);
        _dlcStatusLabel = AddLabel(460);
        for (var i = 0; i < PictureCount; i++)
            _backgroundsList.Add(Rect.AddImage(null).At(90 + i * 362, 720, 338, 600).Pin(Side.Top));
        AddButton("LOAD", 90, 1360, LoadButton);
        AddButton("RELEASE", 636, 1360, ReleaseMemoryButton);
        var text = Rect.AddLabel("", Theme.StyleText).At(90, 1560, 1062, 420).Pin(Side.Top).AutoFit(24, 46);
        AddButton("ANY TEXT", 90, 2010, () => text.Text = LoremIpsumGenerator.LoremIpsum(App.Random, 3, 8, 2, 5, 2));
        AddButton("NO MOVES", 636, 2010, static () => ScreensManager.Instance!.ShowScreen(E_ScreenName.NoMoreMoves));
    }

    private Button AddButton(string name, float x, float y, Action tapped) =>
        Rect.AddButton(Theme.Blue, name, tapped, fontSize: 52).At(x, y, 516, 150).Pin(Side.Top).Named(name);

    private Label AddLabel(float y) => Rect.AddLabel("", Theme.StyleText).At(90, y, 1062, 70).Pin(Side.Top);

    /// <summary>Chapter number in the input field; 0 if there is no such chapter.</summary>
    private int ChapterNumber
    {
        get
        {
            var isNumber = int.TryParse(_chapterInput.Text, out var chapter);
            return isNumber && chapter is > 0 and <= DataManager.MAX_GAME_CHAPTERS ? chapter : 0;
        }
    }

    private string ChapterName => Text($"chapter_name_{ChapterNumber}");

    private void DownloadButton()
    {
        var packs = ContentPacksManager.Instance;
        ModifyProgressBar(0);
        if (ChapterNumber == 0)
            _dlcStatusLabel.Text = "DLC chapter cannot be empty or 0";
        else if (packs.IsChapterDownloaded(ChapterNumber))
            _dlcStatusLabel.Text = $"DLC Chapter_{ChapterNumber} is already downloaded\n{ChapterName}";
        else
        {
            _dlcStatusLabel.Text = $"Downloading Chapter_{ChapterNumber}";
            packs.DownloadChapter(ChapterNumber, ModifyProgressBar, status =>
            {
                ModifyProgressBar(status == LoadStatus.Succeeded ? 1 : 0);
                _dlcStatusLabel.Text = $"DLC Chapter_{ChapterNumber} download status :: [{packs.IsChapterDownloaded(ChapterNumber)}]\n{ChapterName}";
            });
        }
    }

    private void ModifyProgressBar(float progress)
    {
        _downloadBar.Progress = progress;
        _downloadStatusLabel.Text = $"{100 * progress:0}%";
    }

    private void LoadButton()
    {
        if (ChapterNumber == 0 || !ContentPacksManager.Instance.IsChapterDownloaded(ChapterNumber))
        {
            _dlcStatusLabel.Text = $"DLC Chapter_{ChapterNumber} is not downloaded";
            return;
        }
        foreach (var (i, picture) in _backgroundsList.Index())
            ContentPacksManager.LoadBackgroundAsync(ChapterNumber, i + 1, picture);
    }

    private void ReleaseMemoryButton()
    {
        foreach (var picture in _backgroundsList)
            picture.Object.GetBehaviour<BackgroundLoader>()?.Address = null;
    }
}
