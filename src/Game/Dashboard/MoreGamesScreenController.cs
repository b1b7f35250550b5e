namespace Morvane.Game;

/// <summary>Window with three other games by the same maker. Each row opens the web page of its game.</summary>
public sealed class MoreGamesScreenController : ScreenBase
{
    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("more_games_upper"), 1030, 1483, CloseScreen);
        window.AddLabel(Text("more_games_desc"), Theme.StyleText).With(label => label.FontSize = 52).Centred(515, 188).WrapEvenly(880);
        var games = window.AddColumn(spacing: 22).At(44, 301, 942, 1094);
        AddGame("vostrand", "#DFF1D6", "#A9D8A0", "#5FA36A", InstallVostrandButton);
        AddGame("tessivar", "#EBDFFA", "#BFA2E6", "#7B5DAE", InstallTessivarButton);
        AddGame("orrindel", "#FFE6D2", "#F6B48E", "#C97A4E", InstallOrrindelButton);

        void AddGame(string name, string topColor, string bottomColor, string edgeColor, Action openPage)
        {
            var row = games.AddBox(Color.FromHex(edgeColor), 56).Sized(942, 350).Named(name);
            row.AddBox(Color.White, 56).At(0, 0, 942, 338);
            row.AddSunburstPanel(Color.FromHex(topColor), Color.FromHex(bottomColor), 50).At(7, 7, 928, 324);
            row.AddPicture(Picture.Find($"game_{name}")!).Centred(174, 169, 286, 286);
            row.AddLabel(Text($"{name}_capital"), Theme.StyleTitle).At(348, 110, 400, 118).AutoFit(50, 88).Align = Align.Left;
            row.AddRoundIcon(Picture.download_white, 74, Theme.Jade).Centred(834, 164);
            row.MakeButton(openPage);
        }
    }

    public void InstallVostrandButton() => OpenGamePage("vostrand", MorvaneGame.Settings.VostrandPage);
    public void InstallTessivarButton() => OpenGamePage("tessivar", MorvaneGame.Settings.TessivarPage);
    public void InstallOrrindelButton() => OpenGamePage("orrindel", MorvaneGame.Settings.OrrindelPage);

    private static void OpenGamePage(string gameName, string pageAddress)
    {
        Settings.LastOpenedPromotedGame = gameName;
        WebPages.Open($"games/{gameName}", pageAddress);
    }
}
