using Morvane.Engine;
using Morvane.Game;
using Morvane.Game.DevTools;
using SkiaSharp;

namespace Morvane.Bench;

/// <summary>
/// Measures how long it takes to open a club's chat with 500 messages of different lengths, and how long a frame takes while the player scrolls
/// through them quickly.
/// </summary>
internal static class ChatScrollingBenchmark
{
    private const int MessageCount = 500, ScrollingFrameCount = 400;

    public static void MeasureOpeningAndScrolling()
    {
        using var pilot = GamePilot.Start(GameStart.Options, disableAdsAndNews: true);
        OpenClub(pilot);
        for (var i = 0; i < MessageCount; i++)
            Chat.Chats.Add(CreateMessage(i));
        var chatTab = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<ChatTabController>()[0];
        var openingMilliseconds = Report.MeasureMilliseconds(() =>
        {
            chatTab.Display();
            pilot.App.Step(1 / 60f);
        });
        Report.WriteLine($"opening a chat with {Chat.Chats.Count} messages", $"{openingMilliseconds:0} ms", "100 ms",
            "the height of each message is measured once");
        MeasureScrolling(pilot.App, chatTab.Object.GetBehavioursInTree<ListView>()[0]);
    }

    private static void OpenClub(Pilot pilot)
    {
        pilot.Execute("size 621x1344", "wait for playing 20", "reach 60", "wait 1");
        foreach (var tutorial in TutorialTable.All)
            TutorialSO.MarkSeen(tutorial.Id);
        pilot.Execute("restart", "wait for dashboard 20", "wait 1", "tap ClubButton", "wait 1", "tap JoinClubButton",
            "wait 1", "tap JoinButton", "wait for clubOverview 5", "wait 2");
    }

    /// <summary>Creates a message. Some messages report a new member or a call for help. The others have between 1 and 30 words.</summary>
    private static ChatMessage CreateMessage(int index)
    {
        var type = "text";
        if (index % 9 == 0)
            type = "join";
        else if (index % 13 == 0)
            type = "help";
        var words = Enumerable.Range(index, 1 + index * 7 % 30).Select(number => $"tile{number}");
        return new ChatMessage
        {
            chat_id = $"{index}",
            chat_type = type,
            user_id = $"{index % 30}",
            username = $"Lumi {index % 30}",
            avatar = 1 + index % 28,
            data = new() { data = string.Join(' ', words) + " :)" },
        };
    }

    private static void MeasureScrolling(App app, ListView list)
    {
        using var noDrawCanvas = new SKNoDrawCanvas(621, 1344);
        List<double> restFrameTimes = [], scrollFrameTimes = [];
        for (var i = 0; i < 60; i++)
            restFrameTimes.Add(Report.MeasureMilliseconds(Draw));
        for (var i = 0; i < ScrollingFrameCount; i++)
        {
            Draw();
            list.Progress = 1 - (i + 1.0) / ScrollingFrameCount;
            scrollFrameTimes.Add(Report.MeasureMilliseconds(Draw));
        }
        var medianTime = Report.GetMedian(scrollFrameTimes);
        Report.WriteLine("a frame of scrolling through it, without any pixels", $"{medianTime:0.00} ms", "2 ms",
            $"{Report.GetMedian(restFrameTimes):0.00} ms at rest; one in a hundred took more than {scrollFrameTimes[^(ScrollingFrameCount / 100)]:0.0} ms");

        void Draw()
        {
            app.Step(1 / 60f);
            app.Draw(noDrawCanvas);
        }
    }
}
