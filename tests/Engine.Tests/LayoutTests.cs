/*
 * Checks the positions and sizes that rows, columns, grids and content fitting give to rectangles.
 * No test steps the app: a change only marks a layout as outdated, and reading a size or position
 * straight afterwards must already give the arranged value. AddFrame builds rectangles of a fixed
 * size, and GetTopLeft turns their positions into coordinates that are easy to work out by hand.
 */
using System.Numerics;

namespace Morvane.Engine.Tests;

public class LayoutTests
{
    private static UICanvas AddCanvas(App app) => app.Scenes.Active!.AddCanvas("canvas", "UI");

    private static UIRect AddFrame(UIRect parent, float width, float height)
    {
        var rect = parent.AddRect("frame");
        rect.SizeDelta = new Vector2(width, height);
        return rect;
    }

    /// <summary>Returns the upper left corner of a child, relative to the upper left corner of its parent and with y pointing down.</summary>
    private static Vector2 GetTopLeft(SceneObject child)
    {
        var rect = (UIRect)child;
        var parent = (UIRect)rect.Parent!;
        // Bounds are relative to the rectangle's own origin, so adding the local position gives
        // the corner in the space of the parent, where y points up. The next line measures from
        // the parent's upper left corner and flips y.
        var corner = new Vector2(rect.Bounds.Min.X, rect.Bounds.Max.Y) + rect.LocalPosition;
        return new Vector2(corner.X - parent.Bounds.Min.X, parent.Bounds.Max.Y - corner.Y);
    }

    [Fact]
    public void A_row_gives_its_free_space_to_children_with_a_layout_weight()
    {
        using var app = TestApp.Start();
        var frame = AddFrame(AddCanvas(app), 500, 100);
        frame.Add(new Row { Spacing = 10, Padding = 20 });
        var icon = AddFrame(frame, 60, 60);
        var text = AddFrame(frame, 0, 40);
        text.LayoutWeight = 1;
        var hidden = AddFrame(frame, 1000, 10);
        hidden.Active = false;
        var button = AddFrame(frame, 100, 80);
        // The free width is 500 - 2 * 20 padding - 2 * 10 spacing - 60 - 100 = 280 and goes to the
        // text. It starts at 20 + 60 + 10 = 90 and the button at 90 + 280 + 10 = 380. The inactive
        // child takes neither width nor spacing. Vertically each child is centred, for example
        // (100 - 60) / 2 = 20.
        Assert.Equal([new(20, 20), new(90, 30), new(380, 10)], new[] { icon, text, button }.Select(GetTopLeft));
        Assert.Equal(280, text.Width);

        frame.Width = 600;
        Assert.Equal(new Vector2(480, 10), GetTopLeft(button));
        // The third child alone is wider than the frame, so no free space is left. The weighted
        // child must then shrink to zero and not to a negative width.
        hidden.Active = true;
        Assert.Equal(0, text.Width);
    }

    [Fact]
    public void A_box_around_a_row_grows_with_the_text_in_it()
    {
        using var app = TestApp.Start();
        var frame = AddCanvas(app).AddBox(Color.White);
        var label = frame.AddRow().Fill(new Edges(20, 0)).AddLabel("");
        frame.SizeToContent();
        // An empty text leaves just the 20 units of margin on either side.
        Assert.Equal(40, frame.Rect.Width, 1f);
        label.Text = "30 days, 15 hours left";
        Assert.Equal(40 + label.Measure().X, frame.Rect.Width, 1f);
    }

    [Fact]
    public void A_disabled_row_does_not_move_its_children()
    {
        using var app = TestApp.Start();
        var frame = AddFrame(AddCanvas(app), 500, 100);
        var row = frame.Add(new Row { Align = Align.Left });
        var child = AddFrame(frame, 60, 60);
        Assert.Equal(0, GetTopLeft(child).X);
        row.Enabled = false;
        child.AnchoredPosition += new Vector2(5, 0);
        // The new width would make an enabled row arrange its children again and undo the move by
        // 5.
        frame.Width = 400;
        Assert.Equal(5, GetTopLeft(child).X);
        row.Enabled = true;
        Assert.Equal(0, GetTopLeft(child).X);
    }

    [Fact]
    public void An_incomplete_last_row_of_a_grid_is_centred()
    {
        using var app = TestApp.Start();
        var frame = AddFrame(AddCanvas(app), 320, 500);
        frame.Add(new Grid { CellSize = new(100), Spacing = new(10), Align = Align.Top });
        var cells = Enumerable.Range(0, 5).Select(_ => AddFrame(frame, 80, 80)).ToArray();
        // Three cells and two gaps fill the width exactly: 3 * 100 + 2 * 10 = 320. The two
        // remaining cells take 210, so their row starts at (320 - 210) / 2 = 55. Each child keeps
        // its size of 80 and sits in the middle of its cell, which adds 10: 55 + 10 = 65.
        Assert.Equal([new(10, 10), new(120, 10), new(230, 10), new(65, 120), new(175, 120)], cells.Select(GetTopLeft));
    }

    [Fact]
    public void A_column_grows_with_the_text_in_it_and_moves_the_elements_below()
    {
        using var app = TestApp.Start();
        var page = AddFrame(AddCanvas(app), 600, 2000);
        page.Add(new Column { Align = Align.Top, Spacing = 10 });
        var bubble = AddFrame(page, 600, 10);
        bubble.Add(new Column { Stretch = true, Padding = 30 });
        // The width comes from the page and only the height follows the content. The text below
        // does the same, so its width comes from the stretching column.
        bubble.Add(new FitToContent { FitsWidth = false });
        var text = AddFrame(bubble, 10, 10);
        text.Add(new FitToContent { FitsWidth = false });
        var label = text.Add(new Label { Text = "One line" });
        var below = AddFrame(page, 600, 50);

        var line = label.Measure().Y;
        // Stretching replaces the initial width of 10 by 600 - 2 * 30 = 540.
        Assert.Equal(540, text.Width);
        Assert.Equal(line + 60, bubble.Height, 2);
        Assert.Equal(line + 70, GetTopLeft(below).Y, 2);
        // One change of text has to pass through three levels: the text grows, then the bubble,
        // and then the page moves the frame below. The range allows for line spacing that is not
        // exactly twice the measured height of one line.
        label.Text = "Two\nlines";
        Assert.InRange(GetTopLeft(below).Y, 1.9f * line + 70, 2.1f * line + 70);
    }

    [Fact]
    public void A_box_fitted_to_its_text_keeps_the_chosen_edge_in_place()
    {
        using var app = TestApp.Start();
        var plate = AddFrame(AddCanvas(app), 300, 76);
        plate.Add(new FitToContent { FitsHeight = false, MinSize = new(120, 0) });
        // An x of 1 keeps the right edge in place, so the plate grows and shrinks to the left.
        plate.ResizePivot = new Vector2(1, 0.5f);
        var text = plate.AddRect("text");
        text.Stretch(left: 20, right: 30);
        var label = text.Add(new Label { Text = "9 860", WordWrap = false });
        var right = plate.WorldBounds.Max.X;
        // The 50 units are the margins of 20 and 30 beside the stretched text.
        Assert.Equal(label.Measure().X + 50, plate.Width, 2);
        label.Text = "1 209 860";
        Assert.Equal(label.Measure().X + 50, plate.Width, 2);
        Assert.Equal(right, plate.WorldBounds.Max.X, 3);
        label.Text = "1";
        Assert.Equal(120, plate.Width);
        Assert.Equal(76, plate.Height);
    }

    /// <summary>Layout that changes another rectangle whenever it is applied. Two rectangles that change each other like this never settle.</summary>
    private sealed class EndlessLayout(UIRect other) : ILayout
    {
        /// <summary>
        /// Each call outdates the other rectangle, whose layout then outdates this one again, so
        /// arranging would go on without end unless the engine stops it.
        /// </summary>
        public void Arrange()
        {
            other.Width += 1;
            other.InvalidateLayout();
        }
    }

    [Fact]
    public void Layouts_that_never_settle_are_stopped_and_do_not_affect_others()
    {
        using var app = TestApp.Start();
        var canvas = AddCanvas(app);
        var left = AddFrame(canvas, 100, 100);
        var right = AddFrame(canvas, 100, 100);
        left.Layout = new EndlessLayout(right);
        right.Layout = new EndlessLayout(left);
        var row = AddFrame(canvas, 500, 100);
        row.Add(new Row { Align = Align.Left });
        var child = AddFrame(row, 60, 60);
        left.InvalidateLayout();
        Assert.Equal(0, GetTopLeft(child).X);
        // The row must still respond to changes after the endless pair was stopped, not only in
        // the same pass.
        row.Width = 600;
        Assert.Equal(0, GetTopLeft(child).X);
    }

    [Fact]
    public void The_limit_for_endless_layouts_does_not_stop_thousands_of_rows()
    {
        using var app = TestApp.Start();
        var canvas = AddCanvas(app);
        var last = canvas.AddRect("first");
        // All these rows wait to be arranged when the last one is read. A limit on the total
        // number of arrangements, rather than on repeated ones, could leave the last row undone.
        for (var i = 0; i < 12_000; i++)
        {
            last = AddFrame(canvas, 500, 100);
            last.Add(new Row { Align = Align.Left });
            AddFrame(last, 60, 60);
        }
        Assert.Equal(0, GetTopLeft(last.Children[0]).X);
    }
}
