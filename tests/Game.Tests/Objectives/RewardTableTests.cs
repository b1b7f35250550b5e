using Morvane.Rules;

namespace Morvane.Game.Tests.PlayerObjectives;

public class RewardTableTests
{
    [Theory]
    [InlineData(1, 3, "100 coin")]
    [InlineData(2, 1, "50 coin")]
    [InlineData(5, 5, "1 thunder")]
    [InlineData(126, 5, "100 coin")]
    [InlineData(127, 1, "75 coin")]
    [InlineData(127, 2, "2 undo")]
    [InlineData(127, 3, "")]
    [InlineData(1252, 1, "")]
    [InlineData(0, 1, "")]
    [InlineData(1, 4, "")]
    [InlineData(3, 1, "7 none")]
    public void Subchapter_rewards_are_found_for_regular_and_master_levels(int chapter, int subchapter, string reward)
    {
        using var pilot = TestGame.StartPart(_ => { });
        var rows = from c in Enumerable.Range(1, 126)
                   from s in Enumerable.Range(1, c == 1 ? 3 : 5)
                   let last = s == (c == 1 ? 3 : 5)
                   select last && c % 5 == 0 ? FormatRow(c, s, 1, "thunder") : c == 3 ? FormatRow(c, s, 7, "Coin") : FormatRow(c, s, last ? 100 : 50, "coin");
        var folder = Directory.CreateDirectory($"{pilot.App.Storage.Home}/tables").FullName;
        File.WriteAllText($"{folder}/SubChapterRewards.json", $"[{string.Join(',', rows)}]");
        // The first entry is level 10001.
        var master = Enumerable.Range(1, 32).Select(i => i switch
        {
            16 => """{"reward":{"coins":75}}""",
            32 => """{"reward":{"booster_hint":2}}""",
            _ => "{}",
        });
        File.WriteAllText($"{folder}/master-levels.json", $$"""{"levels":[{{string.Join(',', master)}}]}""");
        pilot.App.Content.Folders.Insert(0, folder);

        pilot.App.Tasks.Run(LevelsDatabase.LoadRewardInfoData());
        Assert.Equal(30, LevelsDatabase.subchaptersRewardList.Count);
        pilot.Wait(1);
        Assert.Equal(reward, LevelsDatabase.GetSubchapterReward(chapter, subchapter) is { } found ? $"{found.amount} {found.rewardType}" : "");

        static string FormatRow(int chapter, int subchapter, int amount, string reward) =>
            $$"""{"chapter":{{chapter}},"subchapter":{{subchapter}},"amount":{{amount}},"reward":"{{reward}}"}""";
    }

    [Fact]
    public void Every_reward_has_its_picture()
    {
        foreach (var reward in Enum.GetValues<E_RewardType>())
            Assert.Equal(reward != E_RewardType.none, RewardSprites.GetRewardSprite(reward) is not null);
        Assert.Equal((Picture.coin, Picture.undo, null), (RewardSprites.GetRewardSprite("coins"),
            RewardSprites.GetRewardSprite("booster_undo"), RewardSprites.GetRewardSprite("Coins")));
    }
}
