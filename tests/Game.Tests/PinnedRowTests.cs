namespace Morvane.Game.Tests;

public class PinnedRowTests
{
    private sealed class Row : ListRow<int>
    {
        private Label _placeLabel = null!;

        protected override void OnCreated()
        {
            Rect.AddPicture(Picture.card_mint).Fill();
            _placeLabel = Rect.AddLabel("", Theme.StyleText).At(40, 50);
        }

        public override void Show(int item) => _placeLabel.Text = $"Place {item}";
    }

    [Fact]
    public void The_row_of_the_player_is_pinned_while_it_is_out_of_view_in_the_list()
    {
        ListView list = null!;
        PinnedRow<int, Row> pinnedRow = null!;
        using var pilot = TestGame.StartPart(page =>
        {
            list = page.AddList<int, Row>([.. Enumerable.Range(1, 50)], 148, 10).At(40, 400, 1162, 2000).Pin(Side.All);
            pinnedRow = list.AddPinnedRow<int, Row>(168);
            pinnedRow.Show(48, 47);
        });
        pilot.Execute("wait 0.1");
        Assert.Single(pilot.Screen.FindAll("Place 48"));
        // Some rows save the scroll position of their list when they are tapped, so the pinned row must know the list, too.
        Assert.Same(list, pinnedRow.Object.GetBehavioursInTree<Row>()[0].List);
        list.ScrollToCell(47, 1);
        pilot.Execute("wait 0.1", "wait for Place 48 0");
        Assert.Null(pilot.Screen.Find("Pinned"));
        // A row counts as out of view as soon as a part of it is below the lower edge. Here it is half of the row.
        list.Offset -= 74;
        pilot.Execute("wait 0.1", "wait for Pinned 0");
        list.Progress = 1;
        pilot.Execute("wait 0.1", "wait for Place 50 0");
    }

    [Fact]
    public void A_visible_row_is_not_pinned_even_if_the_list_is_filled_while_its_page_opens()
    {
        UIRect page = null!;
        PinnedRow<int, Row> pinnedRow = null!;
        using var pilot = TestGame.StartPart(part =>
        {
            page = part.AddRect("Page").Fill();
            pinnedRow = page.AddList<int, Row>([.. Enumerable.Range(1, 50)], 148, 10).At(40, 400, 1162, 2000).Pin(Side.All).AddPinnedRow<int, Row>(168);
            page.LocalScale = default;
            pinnedRow.Show(2, 1);
        });
        pilot.Wait(0.1f);
        page.LocalScale = new(1);
        pilot.Wait(0.1f);
        Assert.Null(pilot.Screen.Find("Pinned"));
    }
}
