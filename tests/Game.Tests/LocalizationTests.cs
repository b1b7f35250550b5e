using System.Globalization;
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
    public void A_new_player_reads_the_language_of_the_device(string culture, E_GameLanguage language)
    {
        using var pilot = Play.Game(culture: culture);
        Assert.Equal(language, LocalizationManager.currentLanguageType);
        Assert.NotEqual("{play_upper}", LocalizationManager.GetKeyValue("play_upper"));
    }

    [Fact]
    public void A_text_is_found_by_its_key_or_by_what_it_names()
    {
        using var pilot = Play.Game();
        Assert.Equal("OK", LocalizationManager.GetKeyValue("ok_upper"));
        Assert.Equal("{no_such_text}", LocalizationManager.GetKeyValue("no_such_text"));
        Assert.Equal("JANUARY", LocalizationManager.GetMonthTranslation(0, uppercase: true));
        Assert.Equal("December", LocalizationManager.GetMonthTranslation(13, uppercase: false));
        Assert.Equal("May", LocalizationManager.GetShortMonthTranslation(5));
        Assert.Equal("{subchapter_name_127_1}", LocalizationManager.GetKeyValue("subchapter_name_127_1"));
    }

    [Fact]
    public void No_two_subchapters_have_the_same_name()
    {
        using var pilot = Play.Game();
        var names = Enumerable.Range(1, 126).SelectMany(chapter => Enumerable.Range(1, chapter == 1 ? 3 : 5)
            .Select(subchapter => LocalizationManager.GetKeyValue($"subchapter_name_{chapter}_{subchapter}"))).ToList();
        Assert.Equal(628, names.Distinct().Count());
        Assert.DoesNotContain(names, name => name.Contains('{'));
    }
}
