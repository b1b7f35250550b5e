using System.Net;
using System.Net.Sockets;
using System.Text;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Game.Tests;

public class LocalizationTests
{
    [Theory]
    [InlineData("bg-BG", E_GameLanguage.Bulgarian)]
    [InlineData("zh-Hant-TW", E_GameLanguage.Chinese)]
    [InlineData("zh-CN", E_GameLanguage.Chinese)]
    [InlineData("nb-NO", E_GameLanguage.Norwegian)]
    [InlineData("nn", E_GameLanguage.Norwegian)]
    [InlineData("hr-HR", E_GameLanguage.SerboCroatian)]
    [InlineData("bs-Latn-BA", E_GameLanguage.SerboCroatian)]
    [InlineData("sr-Cyrl-RS", E_GameLanguage.SerboCroatian)]
    [InlineData("pt-BR", E_GameLanguage.Portuguese)]
    [InlineData("vi-VN", E_GameLanguage.English)]
    [InlineData("", E_GameLanguage.English)]
    public void A_new_player_gets_the_language_of_the_device(string culture, E_GameLanguage language)
    {
        using var pilot = TestGame.StartWithEmptyPage(culture: culture);
        Assert.Equal(language, LocalizationManager.currentLanguageType);
        Assert.NotEqual("{play_upper}", Text("play_upper"));
    }

    [Fact]
    public void Text_lookups_return_the_translation_or_the_key_if_there_is_none()
    {
        using var pilot = TestGame.StartPart(_ => { });
        Assert.Equal("OK", Text("ok_upper"));
        Assert.Equal("{no_such_text}", Text("no_such_text"));
        Assert.Equal("JANUARY", LocalizationManager.GetMonthTranslation(0, uppercase: true));
        Assert.Equal("December", LocalizationManager.GetMonthTranslation(13, uppercase: false));
        Assert.Equal("May", LocalizationManager.GetShortMonthTranslation(5));
        Assert.Equal("2", LocalizationManager.GetClubsJoinTypeTranslation((E_ClubJoinType)2, uppercase: true));
        Assert.Equal("{subchapter_name_127_1}", Text("subchapter_name_127_1"));
    }

    [Theory]
    [InlineData("en-GB", "DECEMBER 20, 2026", "December 2026")]
    [InlineData("es-ES", "20 DE DICIEMBRE DE 2026", "Diciembre de 2026")]
    [InlineData("ru-RU", "20 ДЕКАБРЯ 2026", "Декабрь 2026")]
    [InlineData("cs-CZ", "20. PROSINCE 2026", "Prosinec 2026")]
    [InlineData("el-GR", "20 ΔΕΚΕΜΒΡΙΟΥ 2026", "Δεκέμβριος 2026")]
    [InlineData("fi-FI", "20. JOULUKUUTA 2026", "Joulukuu 2026")]
    [InlineData("lt-LT", "2026 M. GRUODŽIO 20 D.", "2026 m. gruodis")]
    [InlineData("zh-CN", "2026年12月20日", "2026年12月")]
    public void Dates_are_formatted_as_usual_in_each_language(string culture, string date, string month)
    {
        using var pilot = TestGame.StartWithEmptyPage(culture: culture);
        Assert.Equal(date, DateTexts.FormatDate(new(2026, 12, 20)));
        Assert.Equal(month, DateTexts.FormatMonthAndYear(new(2026, 12, 1)));
    }

    [Theory]
    [InlineData("French", E_GameLanguage.French)]
    [InlineData("Klingon", E_GameLanguage.English)]
    [InlineData("8", E_GameLanguage.English)]
    [InlineData("", E_GameLanguage.German)]
    public void A_selected_language_overrides_that_of_the_device(string savedLanguage, E_GameLanguage language)
    {
        using var pilot = TestGame.StartWithEmptyPage(culture: "de-AT");
        Settings.language = savedLanguage;
        pilot.App.Tasks.Run(LocalizationManager.LoadLanguageData());
        Assert.Equal(language, LocalizationManager.currentLanguageType);
        Assert.Equal("AT", LocalizationManager.GetPlayerCountryCode());
        Assert.Equal("Österreich", LocalizationManager.GetPlayerCountryTranslatedName());
    }

    [Theory]
    [InlineData("""{"play_upper":"JOUONS"}""", "JOUONS")]
    [InlineData("<html>Please log in to this network</html>", "JOUER")]
    [InlineData("{}", "JOUER")]
    [InlineData("""{"error":"No such table"}""", "JOUER")]
    [InlineData("""["play_upper"]""", "JOUER")]
    public async Task Downloaded_translations_replace_the_installed_ones_only_if_they_are_valid(string response, string expectedText)
    {
        using var pilot = TestGame.StartWithEmptyPage(culture: "fr");
        using var server = new TcpListener(IPAddress.Loopback, 0);
        server.Start();
        var received = AnswerRequest(server, response);
        MorvaneGame.Settings.TranslationsServer = $"http://{server.LocalEndpoint}/";
        Label? label = null;
        pilot.App.Scenes.Active!.AddCanvas("Test", "UI").AddLabel("").With(made => label = made).Localize("play_upper");

        LocalizationManager.UpdateMobileGameLanguageFile();
        LocalizationManager.currentLanguageType = E_GameLanguage.English;
        pilot.App.Tasks.Run(LocalizationManager.C_LoadLanguageJsonData());
        pilot.RunFrame();
        pilot.RunFrame();
        Assert.StartsWith("GET /json/morvane/fr ", await received);
        Assert.Equal("PLAY", Text("play_upper"));

        LocalizationManager.currentLanguageType = E_GameLanguage.French;
        pilot.App.Tasks.Run(LocalizationManager.C_LoadLanguageJsonData());
        Assert.Equal(expectedText, Text("play_upper"));
        Assert.Equal("JOUER", label!.Text);
        Assert.Equal(expectedText == "JOUONS", pilot.App.Files.List("Languages").Count > 0);
    }

    /// <summary>Servers of this game use the hash of a table as its ETag. Other servers have their own ETags, which the game must store.</summary>
    [Fact]
    public async Task Translations_are_requested_with_the_ETag_of_the_current_ones()
    {
        using var pilot = TestGame.StartWithEmptyPage(culture: "fr");
        using var server = new TcpListener(IPAddress.Loopback, 0);
        server.Start();
        MorvaneGame.Settings.TranslationsServer = $"http://{server.LocalEndpoint}/";
        var own = Sha1.ComputeHex(File.ReadAllText(pilot.App.Content.FindFile("Languages/French.json")!));
        foreach (var (response, etag, expectedETag) in new[]
        {
            ("""{"play_upper":"JOUONS"}""", "\"7\"", $"\"{own}\""), ("""{"play_upper":"JOU""", "\"8\"", "\"7\""), ("", "\"7\"", "\"7\""),
        })
        {
            var received = AnswerRequest(server, response, response.Length > 0 ? "200 OK" : "304 Not Modified", etag);
            LocalizationManager.UpdateMobileGameLanguageFile();
            pilot.Wait(0.5f);
            Assert.Contains($"If-None-Match: {expectedETag}\r\n", await received);
            pilot.App.Tasks.Run(LocalizationManager.C_LoadLanguageJsonData());
            Assert.Equal("JOUONS", Text("play_upper"));
        }
    }

    [Fact]
    public void The_installed_translations_are_used_if_downloaded_ones_are_damaged()
    {
        using var pilot = TestGame.StartPart(_ => { });
        SaveLoadManager.SaveFile("""{"ok_upper":"O""", "English.json", "Languages");
        pilot.App.Tasks.Run(LocalizationManager.C_LoadLanguageJsonData());
        Assert.Equal("OK", Text("ok_upper"));
    }

    /// <summary>Answers one request, and returns the text of the request.</summary>
    private static async Task<string> AnswerRequest(TcpListener server, string text, string status = "200 OK", string etag = "\"1\"")
    {
        using var client = await server.AcceptTcpClientAsync();
        var received = new byte[4096];
        var length = await client.GetStream().ReadAsync(received);
        var body = Encoding.UTF8.GetBytes(text);
        await client.GetStream().WriteAsync(Encoding.UTF8.GetBytes(
            $"HTTP/1.1 {status}\r\nETag: {etag}\r\nContent-Length: {body.Length}\r\nConnection: close\r\n\r\n"));
        await client.GetStream().WriteAsync(body);
        return Encoding.UTF8.GetString(received, 0, length);
    }

    [Fact]
    public void No_two_subchapters_have_the_same_name()
    {
        using var pilot = TestGame.StartPart(_ => { });
        var names = Enumerable.Range(1, 126).SelectMany(chapter => Enumerable.Range(1, chapter == 1 ? 3 : 5)
            .Select(subchapter => Text($"subchapter_name_{chapter}_{subchapter}"))).ToList();
        Assert.Equal(628, names.Distinct().Count());
        Assert.DoesNotContain(names, name => name.Contains('{'));
    }
}
