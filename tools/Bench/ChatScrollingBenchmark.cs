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
        pilot.Execute("size 621x1344", "wait for playing 20", "reach 60", "wait 1");
        foreach (var tutorial in TutorialTable.All)
            TutorialSO.MarkSeen(tutorial.Id);
        pilot.Execute("restart", "wait for dashboard 20", "wait 1", "tap ClubButton", "wait 1", "tap JoinClubButton",
            "wait 1", "tap JoinButton", "wait for clubOverview 5", "wait 2");
        var chats = Chat.Chats;
        for (var i = 0; i < MessageCount; i++)
            chats.Add(new ChatMessage
            {
                chat_id = $"{i}", chat_type = i % 9 == 0 ? "join" : i % 13 == 0 ? "help" : "text", user_id = $"{i % 30}",
                username = $"Lumi {i % 30}", avatar = 1 + i % 28,
                data = new() { data = string.Join(' ', Enumerable.Range(i, 1 + i * 7 % 30).Select(word => $"tile{word}")) + " :)" },
            });
        var app = pilot.App;
        var tab = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<ChatTabController>()[0];
        var openingMilliseconds = Report.MeasureMilliseconds(() =>
        {
            tab.Display();
            app.Step(1 / 60f);
        });

        using var noDrawCanvas = new SKNoDrawCanvas(621, 1344);
        var list = tab.Object.GetBehavioursInTree<ListView>()[0];
        List<double> restFrameTimes = [], scrollFrameTimes = [];
        for (var i = -60; i < ScrollingFrameCount; i++)
        {
            var frameMilliseconds = Report.MeasureMilliseconds(Draw);
            if (i < 0)
            {
                restFrameTimes.Add(frameMilliseconds);
                continue;
            }
            list.Progress = 1 - (i + 1.0) / ScrollingFrameCount;
            scrollFrameTimes.Add(Report.MeasureMilliseconds(Draw));
        }
        Report.WriteLine($"opening a chat with {chats.Count} messages", $"{openingMilliseconds:0} ms", "100 ms", "the height of each message is measured once");
        Report.WriteLine("a frame of scrolling through it, without any pixels", $"{Report.GetMedian(scrollFrameTimes):0.00} ms", "2 ms",
            $"{Report.GetMedian(restFrameTimes):0.00} ms at rest; one in a hundred took more than {scrollFrameTimes[^(ScrollingFrameCount / 100)]:0.0} ms");

        void Draw()
        {
            app.Step(1 / 60f);
            app.Draw(noDrawCanvas);
        }
    }
}
