using Morvane.Game.DevTools;
using Morvane.Rules;

namespace Morvane.Game.Tests.Social;

/// <summary>Tests of texts that are much longer in some languages than in English.</summary>
public class LongTextTests
{
    [Fact]
    public void The_confirmation_of_a_help_request_fits_between_progress_bar_and_edge_in_every_language()
    {
        HelpRequestCellView cell = null!;
        using var pilot = TestGame.StartPart(page => cell = page.AddRect("Request").Centred(621, 500, 1242, HelpRequestCellView.Height)
            .Add(new HelpRequestCellView(null!, static _ => { }, static () => { })));
        var progressBar = cell.Object.GetBehavioursInTree<ProgressBar>().Single().Rect;
        var card = (UIRect)progressBar.Parent!;
        foreach (var language in Enum.GetValues<E_GameLanguage>())
            foreach (var isOwnRequest in (bool[])[true, false])
            {
                DialogSheet.SetLanguage(language);
                cell.SetData(new ChatMessage { chat_type = "help", self = isOwnRequest }, isDone: true);
                var checkMark = cell.Object.GetBehavioursInTree<Image>().Single(static image => image.Object.Name == "check").Rect;
                var text = ((UIRect)checkMark.Parent!).GetBehavioursInTree<Label>().Single();
                var fits = checkMark.WorldBounds.Min.X > progressBar.WorldBounds.Max.X && text.Rect.WorldBounds.Max.X < card.WorldBounds.Max.X;
                Assert.True(fits, $"{language}: {text.Text}");
            }
    }

    [Fact]
    public void A_long_name_of_a_country_leaves_room_for_the_flag_and_the_online_status_in_every_language()
    {
        ProfileHeader header = null!;
        using var pilot = TestGame.StartPart(page => header = page.AddRect("Header").Fill().Add(new ProfileHeader(static () => { }, static () => { })));
        pilot.App.Tasks.Run(header.C_ShowParts());
        pilot.Wait(1);
        var pills = header.Object.GetBehavioursInTree<Image>().Where(static image => image.Object.Name == "pill").ToList();
        Assert.Equal(2, pills.Count);
        foreach (var language in Enum.GetValues<E_GameLanguage>())
            foreach (var isOnline in (bool[])[true, false])
            {
                DialogSheet.SetLanguage(language);
                // South Georgia and the South Sandwich Islands
                header.Show(new PlayerProfileData { playerCountryCode = "GS", onlineStatus = isOnline }, isSelf: false);
                var view = pilot.App.Camera.ViewBounds;
                Assert.All(pills, pill => Assert.True(view.Contains(pill.Rect.WorldBounds.Min) && view.Contains(pill.Rect.WorldBounds.Max), $"{language}"));
            }
    }
}
