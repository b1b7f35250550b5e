using Morvane.Engine;

namespace Morvane.Game.Tests;

public class PinnedRowTests
{
    private sealed class Row : ListRow<int>
    {
        private Label _place = null!;

        protected override void OnCreated()
        {
            Rect.AddPicture(Picture.card_mint).Fill();
            _place = Rect.AddLabel("", Look.Text).At(40, 50);
        }

        public override void Show(int item) => _place.Text = $"Place {item}";
    }

    [Fact]
    public void The_own_row_stays_in_sight()
    {
        ListView list = null!;
        using var pilot = Play.Part(page =>
        {
            list = page.AddList<int, Row>([.. Enumerable.Range(1, 50)], 148, 10).At(40, 400, 1162, 2000).Pin(Side.All);
            list.AddPinnedRow<int, Row>(168).Show(48, 47);
        });
        pilot.Do("wait 0.1");
        Assert.Single(pilot.Sight.All("Place 48"));
        list.JumpTo(47, 1);
        pilot.Do("wait 0.1", "wait for Place 48 0");
        Assert.Null(pilot.Sight.Find("Pinned"));
        list.Progress = 1;
        pilot.Do("wait 0.1", "wait for Place 50 0");
    }
}
