/*
 * Checks which cells a scrolling list shows, where it places them, and how its offset reacts to
 * jumps, drags, the wheel, page keys and a scroll bar. Many tests use the list from
 * AddThousandRows and change the returned items directly; the view follows after Reload or
 * Refresh. MixedSource and FailingSource implement the list source themselves, for cells of
 * different sizes and for exceptions. Animations and momentum advance only while a test runs
 * frames, so a test that expects a final offset must first run the app for long enough.
 */
using System.Numerics;

namespace Morvane.Engine.Tests;

public class ListTests
{
    /// <summary>
    /// The list creates a few rows and reuses them for other items. OnCreated therefore builds only
    /// what is common to all items, and Show sets what depends on the item.
    /// </summary>
    private sealed class Row : ListRow<string>
    {
        /// <summary>
        /// Assigned in OnCreated, so Text, Button and Show work only once the row has been added to
        /// an object.
        /// </summary>
        private Label _label = null!;
        private Button _button = null!;
        public string Text => _label.Text;
        public Button Button => _button;
        /// <summary>
        /// Static because the list creates the rows itself. The value outlives a test, so a test
        /// that expects no tap must set it to null first.
        /// </summary>
        public static string? LastTapped { get; set; }

        protected override void OnCreated()
        {
            _label = Rect.AddLabel("").Centred(300, 50);
            // The handler reads Text when it is tapped and not when it is created, so a reused row
            // reports the item that it shows at that moment.
            _button = Rect.AddButton(ButtonTests.Plate, () => LastTapped = Text).At(800, 0).Pin(Side.Right);
        }

        public override void Show(string item) => _label.Text = item;
    }

    /// <summary>
    /// Rows are 100 high and the list 1000, so exactly ten fit at offset 0. The returned items are
    /// the ones that the list reads, not a snapshot.
    /// </summary>
    private static (ListView, List<string>) AddThousandRows(App app)
    {
        var items = Enumerable.Range(0, 1000).Select(i => $"Row {i}").ToList();
        return (app.AddPage().AddList<string, Row>(items, 100).At(40, 200, 1162, 1000), items);
    }

    /// <summary>
    /// Gives the texts from top to bottom. The cast restricts it to lists whose cells are all of
    /// type Row.
    /// </summary>
    private static string[] GetTexts(ListView list) => [.. list.VisibleCells.Select(cell => ((Row)cell).Text)];

    [Fact]
    public void A_long_list_shows_the_right_rows_after_a_jump_and_reuses_its_cells()
    {
        using var app = TestApp.Start();
        var (list, items) = AddThousandRows(app);
        Assert.Equal(Enumerable.Range(0, 10).Select(i => $"Row {i}"), GetTexts(list));
        // The buttons are pinned to the right side of their rows; a single distinct X means that
        // every visible row has got the same width.
        Assert.Single(list.VisibleCells.Select(cell => MathF.Round(((Row)cell).Button.GetPixel().X)).Distinct());
        list.ScrollToCell(700);
        Assert.Equal("Row 700", GetTexts(list)[0]);
        Assert.Equal(list.Rect.WorldBounds.Max.Y, list.VisibleCells[0].Rect.WorldBounds.Max.Y, 3);
        // The 0.5 after the index aligns the centre of the row with the centre of the list. The
        // run of 0.6 seconds outlasts the animation of 0.5.
        list.ScrollToCell(500, 0.5f, seconds: 0.5f);
        app.Run(0.6f);
        Assert.Equal(list.Rect.WorldBounds.Centre.Y, list.VisibleCells.Single(cell => cell.CellIndex == 500).Rect.WorldBounds.Centre.Y, 3);
        // Row 500 is centred at 50,050, so the list shows 49,550 to 50,550: rows 495 to 505, which
        // are 11 cells. Without reuse, the jumps would have left many more children.
        Assert.InRange(list.Content.Children.Count, 10, 12);
        // Reused cells must also be in the right order among their siblings, and cells that are
        // not needed must be inactive.
        Assert.Equal(list.VisibleCells, list.Content.Children.Where(row => row.Active).Select(row => row.GetBehaviour<ListCell>()!));
        list.Progress = 1;
        Assert.Equal("Row 999", GetTexts(list)[^1]);

        // Five rows are 500 high and fit into the list, so Reload has to bring the offset back
        // from the far end to 0.
        items.RemoveRange(5, 995);
        list.Reload();
        Assert.Equal(["Row 0", "Row 1", "Row 2", "Row 3", "Row 4"], GetTexts(list));
        Assert.Equal(0, list.Offset);
        items[2] = "New";
        // The number of items is unchanged, so Refresh is enough to show the replaced one.
        list.Refresh();
        Assert.Equal("New", GetTexts(list)[2]);
    }

    [Fact]
    public void A_taller_window_shows_more_rows_at_once()
    {
        using var app = TestApp.Start();
        var (list, _) = AddThousandRows(app);
        list.Pin(Side.All);
        Assert.Equal(10, list.VisibleCells.Count);
        // The list is pinned to all sides and grows with the window. Here 100 pixels are 200
        // units, which makes room for two more rows, without a call of Reload.
        app.Camera.ScreenSize += new Vector2(0, 100);
        Assert.Equal(12, list.VisibleCells.Count);
    }

    [Fact]
    public void A_list_can_be_resized_between_a_change_of_its_items_and_the_reload()
    {
        using var app = TestApp.Start();
        var errors = new List<Exception>();
        app.Failed += errors.Add;
        var (list, items) = AddThousandRows(app);
        list.Pin(Side.All);
        Assert.Equal(10, list.VisibleCells.Count);
        app.Camera.ScreenSize += new Vector2(0, 100);
        items.RemoveRange(3, 997);
        // Between the change and the reload, the list has room for more rows than there are items.
        // Reading its height in this state must not make it ask for a row that no longer exists.
        Assert.NotEqual(0, list.Rect.Height);
        list.Reload();
        Assert.Equal(["Row 0", "Row 1", "Row 2"], GetTexts(list));
        Assert.Empty(errors);
    }

    /// <summary>
    /// Source of a list in which every tenth cell has another type and height. Whenever the list reads <see cref="CellCount"/>, the source records which
    /// cells are visible.
    /// </summary>
    private sealed class MixedSource : IListSource
    {
        private sealed class Head : ListCell;
        private sealed class Item : ListCell;

        /// <summary>
        /// Still null when AddList reads the count for the first time, as the property is set only
        /// after that call returns. CellCount allows for this.
        /// </summary>
        public ListView? List { get; set; }
        public int RowCount { get; set; } = 90_000;
        /// <summary>
        /// Grows with each read of CellCount while cells are visible, so a test must clear it just
        /// before the call that it examines.
        /// </summary>
        public List<int> VisibleIndices { get; } = [];
        public int CellCount
        {
            get
            {
                VisibleIndices.AddRange(List?.VisibleCells.Select(cell => cell.CellIndex) ?? []);
                return RowCount;
            }
        }

        /// <summary>
        /// Cells 0, 10, 20 and so on are 300 long, the others 862. In a horizontal list, this is
        /// the width.
        /// </summary>
        public float GetCellSize(int index) => index % 10 == 0 ? 300 : 862;
        public ListCell GetCell(int index, ListView list) => index % 10 == 0 ? list.GetCell<Head>() : list.GetCell<Item>();
    }

    [Fact]
    public void Rows_are_placed_exactly_even_far_down_a_very_long_list()
    {
        using var app = TestApp.Start();
        var source = new MixedSource();
        var list = source.List = app.AddPage().AddList(source, spacing: 10).At(0, 0, 1242, 2688);
        // Ten cells with their spacing take 300 + 9 × 862 + 10 × 10 = 8158, so this cell begins at
        // 8998 × 8158 + 310 = 73,405,994. A float can only hold multiples of 8 there, so positions
        // simply summed up as floats would miss the distance of 872 checked below.
        list.ScrollToCell(89_981);
        // Three cells with their spacing take 2616 of the 2688 units, so a fourth one is partly
        // visible.
        Assert.Equal([89_981, 89_982, 89_983, 89_984], list.VisibleCells.Select(cell => cell.CellIndex));
        foreach (var (above, below) in list.VisibleCells.Zip(list.VisibleCells.Skip(1)))
            Assert.Equal(872, above.Rect.AnchoredPosition.Y - below.Rect.AnchoredPosition.Y, 2);
        source.RowCount = 3;
        source.VisibleIndices.Clear();
        list.Reload();
        // The count was read while the four old cells were still visible, and only once: another
        // read before they were gone would have added their indices again.
        Assert.Equal([89_981, 89_982, 89_983, 89_984], source.VisibleIndices);
        Assert.Equal([0, 1, 2], list.VisibleCells.Select(cell => cell.CellIndex));
    }

    [Fact]
    public void A_horizontal_list_places_its_cells_from_left_to_right()
    {
        using var app = TestApp.Start();
        var list = app.AddPage().AddList(new MixedSource { RowCount = 30 }, spacing: 10, isHorizontal: true).At(0, 0, 1242, 400);
        list.ScrollToCell(10);
        // The cells take 300 + 10 + 862 + 10 = 1182 of the 1242 units, which leaves 60 for a part
        // of cell 12.
        Assert.Equal([10, 11, 12], list.VisibleCells.Select(cell => cell.CellIndex));
        Assert.Equal(list.Rect.WorldBounds.Min, list.VisibleCells[0].Rect.WorldBounds.Min);
        Assert.Equal(new Vector2(300, 400), list.VisibleCells[0].Rect.Size);
    }

    [Fact]
    public void An_exception_in_a_list_source_is_reported_and_not_thrown()
    {
        using var app = TestApp.Start();
        var errors = new List<Exception>();
        app.Failed += errors.Add;
        var list = app.AddPage().AddList(new FailingSource()).At(0, 0, 1242, 400);
        // Reading the height may already make the list ask for its cells. The exception must not
        // reach the code that merely reads a size; it is reported through Failed, at the latest
        // during the step.
        Assert.Equal(400, list.Rect.Height);
        app.Step(0.1f);
        Assert.NotEmpty(errors);
    }

    /// <summary>
    /// Count and size work, so the list gets as far as asking for a cell, and only that fails.
    /// </summary>
    private sealed class FailingSource : IListSource
    {
        public int CellCount => 5;
        public float GetCellSize(int index) => 100;
        public ListCell GetCell(int index, ListView list) => throw new InvalidOperationException();
    }

    [Fact]
    public void A_list_can_be_resized_by_its_VisibleCellsChanged_handler()
    {
        using var app = TestApp.Start();
        var (list, _) = AddThousandRows(app);
        var changes = 0;
        // A ranking does this: while the player's own row is scrolled out of view, it is shown below the list, which gets shorter.
        list.VisibleCellsChanged += () =>
        {
            // Setting the height changes the visible cells and can call this handler again. It
            // settles because the height depends only on row 3: at row 100 the list becomes 800
            // high and shows 8 rows, back at the top 1000 with 10 rows. The upper limit of 6 calls
            // catches an endless exchange.
            changes++;
            list.Rect.Height = list.VisibleCells.Any(cell => cell.CellIndex == 3) ? 1000 : 800;
        };
        list.ScrollToCell(100);
        Assert.Equal(8, list.VisibleCells.Count);
        list.ScrollToCell(0);
        Assert.Equal(10, list.VisibleCells.Count);
        Assert.InRange(changes, 2, 6);
    }

    [Fact]
    public void A_drag_that_begins_on_a_button_scrolls_the_list_and_taps_nothing()
    {
        using var app = TestApp.Start();
        var (list, _) = AddThousandRows(app);
        Row.LastTapped = null;
        // The drag moves up by 150 pixels, which are about 300 units, as the range for the offset
        // below shows.
        app.Drag(((Row)list.VisibleCells[8]).Button.GetPixel(), new Vector2(0, -150), 0.5f);
        Assert.Null(Row.LastTapped);
        // After the release, the list keeps moving.
        Assert.InRange(list.Offset, 290, 310);
        var released = list.Offset;
        app.Run(0.1f);
        Assert.True(list.Offset > released + 20);
        // The first touch only stops the moving list, the next one taps.
        app.Tap(((Row)list.VisibleCells[5]).Button.GetPixel());
        Assert.Null(Row.LastTapped);
        var stopped = list.Offset;
        app.Run(0.2f);
        Assert.Equal(stopped, list.Offset);
        app.Tap(((Row)list.VisibleCells[5]).Button.GetPixel());
        // The list has moved, so the expected text is read from the row that is now at this
        // position.
        Assert.Equal(GetTexts(list)[5], Row.LastTapped);
    }

    [Fact]
    public void A_list_scrolled_beyond_its_end_returns_smoothly()
    {
        using var app = TestApp.Start();
        var (list, _) = AddThousandRows(app);
        app.Pointer.Press(list.GetPixel());
        // 200 pixels are 400 units, but the list follows by at most 250: it resists being pulled
        // beyond its start.
        app.Pointer.Move(list.GetPixel() + new Vector2(0, 200));
        Assert.InRange(list.Offset, -250, -100);
        app.Pointer.Release(list.GetPixel() + new Vector2(0, 200));
        app.Run(0.1f);
        // Still negative after 0.1 seconds, so the list glides back and doesn't jump. Half a
        // second later it must be at exactly 0.
        Assert.InRange(list.Offset, -200, -10);
        app.Run(0.5f);
        Assert.Equal(0, list.Offset);

        app.Scroller.ScrollByWheel(list.GetPixel(), new Vector2(0, -1));
        app.Run(0.6f);
        Assert.Equal(list.WheelStep, list.Offset, 2);
    }

    [Fact]
    public void Wheel_and_page_keys_scroll_the_only_list_from_anywhere_unless_it_is_covered()
    {
        using var app = TestApp.Start();
        var (list, _) = AddThousandRows(app);
        // Lies outside the list, which begins 40 units from the left and 200 from the top.
        var beside = new Vector2(5, 5);
        app.Scroller.ScrollByWheel(beside, new Vector2(0, -1));
        app.Run(1);
        Assert.Equal(list.WheelStep, list.Offset, 2);
        app.Scroller.Scroll(PageKey.End);
        app.Run(0.5f);
        Assert.Equal(1, list.Progress);
        // Pressing the key twice scrolls by two pages, even during the animation.
        app.Scroller.Scroll(PageKey.Up);
        // A page is 800 units, 80% of the height of the list. The second press has to count from
        // the target of the first one; from the current offset, the two would end short of 1600.
        app.Scroller.Scroll(PageKey.Up);
        app.Run(0.5f);
        Assert.Equal(list.MaxOffset - 1600, list.Offset, 1);
        // A strip that shows all of its content doesn't take the keys.
        app.AddPage().AddScroll(isHorizontal: true).At(0, 0, 1242, 150);
        app.Scroller.Scroll(PageKey.End);
        app.Run(0.5f);
        Assert.Equal(1, list.Progress);
        // Moves the list away from its end again, so that a Home key or wheel step that got
        // through the cover below would change the offset.
        app.Scroller.Scroll(PageKey.Up);
        app.Scroller.Scroll(PageKey.Up);
        app.Run(0.5f);

        app.AddPage().AddBox(Color.White).Fill().ReceivesInput = true;
        app.Scroller.Scroll(PageKey.Home);
        app.Scroller.ScrollByWheel(beside, new Vector2(0, 1));
        app.Run(1);
        Assert.Equal(list.MaxOffset - 1600, list.Offset, 1);
    }

    [Fact]
    public void A_scroll_bar_can_be_dragged_and_has_a_minimum_height()
    {
        using var app = TestApp.Start();
        var (list, _) = AddThousandRows(app);
        var groove = app.AddPage().AddBox(Color.White).At(1210, 200, 12, 1000);
        list.Bar = groove.AddBox(Color.Black).Rect;
        groove.Rect.AddRect("Grip").Fill(new Edges(-20, 0)).Add(new ScrollBar(list));
        app.Run(0.1f);
        // In proportion, the bar would be only 10 high, as the list shows 1000 of 100,000 units
        // and the groove is 1000 high. The minimum makes it 90.
        Assert.Equal(90, list.Bar.Height, 1f);
        // With the centre of the bar on the centre of the groove, the list is halfway, whatever
        // the height of the bar.
        app.Drag(list.Bar.GetPixel(), new Vector2(0, groove.GetPixel().Y - list.Bar.GetPixel().Y), 0.2f);
        Assert.Equal(0.5, list.Progress, 0.02);
        // The groove reaches 500 units below its centre, so this taps just above its lower end,
        // where the list jumps to its own end.
        app.Tap(groove.GetPixel(up: -499));
        Assert.Equal(1, list.Progress);
    }

    [Fact]
    public void A_horizontal_strip_in_a_list_takes_only_horizontal_scrolling()
    {
        using var app = TestApp.Start();
        var page = app.AddPage().AddScroll().Fill();
        page.Content.SizeDelta = new Vector2(0, 5000);
        var strip = page.Content.AddScroll(isHorizontal: true).At(0, 400, 1242, 300);
        strip.Content.SizeDelta = new Vector2(2000, 0);
        var middle = strip.GetPixel();

        // The larger part of the movement decides who gets the drag: (-100, 20) scrolls the strip,
        // (20, -100) the page around it. The other one must not move at all.
        app.Drag(middle, new Vector2(-100, 20), 0.2f);
        app.Run(3);
        Assert.True(strip.Offset > 170 && page.Offset == 0);
        strip.Offset = 0;
        app.Drag(middle, new Vector2(20, -100), 0.2f);
        app.Run(3);
        Assert.True(strip.Offset == 0 && page.Offset > 170);

        page.Offset = 0;
        // The wheel is turned over the strip, but a vertical step goes past it to the page, which
        // can scroll that way.
        app.Scroller.ScrollByWheel(middle, new Vector2(0, -1));
        app.Run(1);
        Assert.True(strip.Offset == 0 && page.Offset > 0);
        app.Scroller.Scroll(PageKey.End);
        app.Run(1);
        Assert.True(strip.Offset == 0 && page.Progress == 1);
        // If nothing can be scrolled vertically, the wheel scrolls the strip.
        page.Content.SizeDelta = Vector2.Zero;
        app.Scroller.ScrollByWheel(middle, new Vector2(0, -1));
        app.Run(1);
        Assert.Equal(strip.WheelStep, strip.Offset, 2);
    }

    [Fact]
    public void Scrolling_can_be_animated_and_is_stopped_by_a_touch()
    {
        using var app = TestApp.Start();
        var strip = app.AddPage().AddScroll(isHorizontal: true).At(0, 400, 1242, 300);
        strip.Content.SizeDelta = new Vector2(3242, 0);
        // The content is 2000 units wider than the strip, so moving it to -1000 is a progress of
        // 0.5. The strip has to notice that its content was moved directly.
        strip.Content.MoveAnchoredXTo(-1000, 0.2f);
        app.Run(0.3f);
        Assert.Equal(0.5, strip.Progress, 4);
        strip.ScrollTo(2000, 1);
        app.Run(0.2f);
        // Touches the strip after 0.2 of 1 second, on the way from 1000 to 2000. The range below
        // shows that the animation had begun and was not finished.
        app.Tap(strip.GetPixel());
        var stoppedOffset = strip.Offset;
        app.Run(1);
        Assert.InRange(stoppedOffset, 1100, 1900);
        Assert.Equal(stoppedOffset, strip.Offset);
    }

    [Fact]
    public void A_list_fades_only_at_edges_beyond_which_it_continues()
    {
        using var app = TestApp.Start(1242, 2688);
        var page = app.AddPage();
        var scroll = page.AddScroll().At(0, 1000, 1242, 1000);
        scroll.Content.SizeDelta = new Vector2(0, 3000);
        scroll.Content.AddBox(Color.White).Fill();
        scroll.FadeLength = 100;
        // Lies below the list and must keep its full brightness, whatever the list does at its
        // edges.
        page.AddBox(Color.White).At(0, 2100, 1242, 100);

        Assert.Equal([4, 4, 2, 0, 4], MeasureBrightness());
        scroll.Offset = 1000;
        Assert.Equal([2, 4, 2, 0, 4], MeasureBrightness());
        scroll.Progress = 1;
        Assert.Equal([2, 4, 4, 0, 4], MeasureBrightness());
        scroll.FadeLength = 0;
        Assert.Equal([4, 4, 4, 0, 4], MeasureBrightness());

        // Measures five heights: the middle of the upper fade, the middle of the list, the middle
        // of the lower fade, the gap below the list, and the box. Brightness is rounded to steps
        // of 64, which tolerates small differences: white 255 gives 4, half 128 gives 2 and black
        // 0. The gap stays 0 only if the content is cut off at the edge of the list.
        int[] MeasureBrightness()
        {
            using var picture = SkiaSharp.SKBitmap.FromImage(app.RenderToImage());
            return [.. new[] { 1050, 1500, 1950, 2050, 2150 }.Select(y => (picture.GetPixel(600, y).Red + 32) / 64)];
        }
    }
}
