/*
 * Signs the visitors' book in a simulated app and holds its source against the readme, so that the
 * code readers copy is the code that is run here.
 */
namespace Morvane.Engine.Tests;

public class ReadmeTests
{
    [Fact]
    public void The_screen_of_the_readme_works()
    {
        using var app = TestApp.Start();
        VisitorsBook.Open(app.Scenes.Active!);
        var page = app.Scenes.Active!.Root;
        var field = page.GetBehavioursInTree<InputField>().Single();
        var list = page.GetBehavioursInTree<ListView>().Single();
        app.Run(0.1f);
        app.Tap(field.GetPixel());
        app.TextInput.Type("<b>Lumi");
        app.Tap(page.GetBehavioursInTree<Button>().Single().GetPixel());
        // The brackets survive in PlainText because the row escapes the name before it sets its
        // label.
        Assert.Equal(["Mossy", "Old Willow", "Saffron Fox", "<b>Lumi"],
            list.VisibleCells.Select(cell => cell.Object.GetBehavioursInTree<Label>().Single().PlainText));
        app.Run(0.4f);
        if (Environment.GetEnvironmentVariable("SHOT") is { } shot)
            app.RenderToImage().Save(shot);
        // The thanks take 0.3 + 1 + 0.3 = 1.6 s, so 0.4 + 2 s is enough for the label to be gone.
        app.Run(2);
        Assert.DoesNotContain(page.GetBehavioursInTree<Label>(), label => label.Text == "Thank you!");
    }

    [Fact]
    public void The_readme_shows_the_code_that_is_tested()
    {
        var readme = File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "Readme", "README.md")).ReplaceLineEndings("\n");
        var code = File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "Readme", "VisitorsBook.cs")).ReplaceLineEndings("\n");
        // The closing fence follows the code directly, so the source file has to end with a line
        // break.
        Assert.Contains($"```csharp\n{code}```\n", readme);
    }
}
