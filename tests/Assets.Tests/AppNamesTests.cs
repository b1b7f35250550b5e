namespace Morvane.Assets.Tests;

public class AppNamesTests
{
    [Fact]
    public void App_names_for_Android_and_iOS_are_written_in_every_available_language()
    {
        var home = Directory.CreateTempSubdirectory("names-").FullName;
        File.WriteAllText($"{home}/German.json", """{"morvane_capital":"Steine & \"Ruhe\"","att_desc":"Für passendere Anzeigen."}""");
        File.WriteAllText($"{home}/French.json", """{"morvane_capital":"L'île"}""");
        var warnings = new List<string>();
        AppNames.Write(home, $"{home}/out", warnings.Add);

        Assert.Contains("""<string name="app_name">Steine &amp; \&quot;Ruhe\&quot;</string>""",
            File.ReadAllText($"{home}/out/android/res/values-de/strings.xml"));
        Assert.Equal("""
            "CFBundleDisplayName" = "Steine & \"Ruhe\"";
            "NSUserTrackingUsageDescription" = "Für passendere Anzeigen.";

            """.ReplaceLineEndings("\n"), File.ReadAllText($"{home}/out/ios/de.lproj/InfoPlist.strings"));
        Assert.Contains("French has no \"att_desc\"", warnings);
        Assert.Equal(2, Directory.GetDirectories($"{home}/out/ios").Length);
        Directory.Delete(home, recursive: true);
    }
}
