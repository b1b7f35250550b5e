/*
 * Lays out one objective cell with every objective type in every language and measures whether its
 * title stays clear of the button. The same cell is reused, so its animations are completed before
 * each measurement.
 */
using Morvane.Game.DevTools;
using Morvane.Rules;

namespace Morvane.Game.Tests.PlayerObjectives;

public class ObjectiveCellTests
{
    [Fact]
    public void Objective_titles_do_not_overlap_the_button_in_any_language()
    {
        ObjectiveCellview cell = null!;
        using var pilot = TestGame.StartPart(page => cell = page.AddRect("Cell").Centred(621, 800).Add(new ObjectiveCellview(static (_, _, _) => { })));
        var overlappingTitles = new List<string>();
        foreach (var language in Enum.GetValues<E_GameLanguage>())
        {
            DialogSheet.SetLanguage(language);
            pilot.Wait(0.1f);
            foreach (var type in Enum.GetValues<E_ObjectiveType>().Where(static type => type > 0))
            {
                var objective = new ObjectiveData { objectiveType = type, goal = 14400, progress = 14400, part = 1, completed = true };
                cell.SetCellView(objective, E_ObjectiveTemporality.alltime);
                pilot.App.Tweens.Kill(cell, complete: true);
                var title = cell.Object.GetBehavioursInTree<Label>().First();
                var button = cell.Object.GetBehavioursInTree<Button>().Single();
                // The free width runs from the title's left edge to the button's left edge. With
                // centres at -50 and 250 and widths of 300 and 100, the edges are -200 and 200,
                // which leaves 400.
                var availableWidth = X(button.Rect) - button.Rect.Width / 2 - (X(title.Rect) - title.Rect.Width / 2);
                // A word wider than the label would be split.
                var longest = title.Text.Split(' ').Where(static word => word[0] < 0x3000)
                    .Select(word => pilot.App.Fonts.Measure(word, title.Style).X).Append(0).Max();
                // A title can also fail by wrapping to more lines than the cell is high. Words
                // that begin at U+3000 or above, such as Japanese ones, can be split and don't
                // count towards the longest.
                if (MathF.Max(title.Measure().X, longest) > availableWidth || title.Measure().Y > cell.Rect.Height)
                    overlappingTitles.Add($"{language}: {title.Text}");
            }
        }
        // The list is checked only at the end, so one run reports all titles that are too long.
        Assert.Empty(overlappingTitles);

        float X(UIRect part) => cell.Rect.WorldToLocal(part.Position).X;
    }
}
