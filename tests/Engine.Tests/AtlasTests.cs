using SkiaSharp;

namespace Morvane.Engine.Tests;

public class AtlasTests
{
    private static byte[] CreateAtlasFile(IEnumerable<Sprite> sprites)
    {
        var writer = new AtlasWriter(pageSize: 256);
        foreach (var sprite in sprites)
            writer.Add(sprite);
        using var file = new MemoryStream();
        writer.Save(file);
        return file.ToArray();
    }

    [Fact]
    public void Packed_sprites_keep_their_properties_and_no_neighbour_bleeds_into_them()
    {
        var sprites = new List<Sprite>();
        for (var i = 0; i < 120; i++)
            using (var surface = SKSurface.Create(new SKImageInfo(5 + i * 7 % 50, 5 + i * 13 % 40)))
            {
                surface.Canvas.Clear(GetColor(i));
                sprites.Add(Sprite.Create($"sprite {i}", surface.Snapshot(), 2) with { SliceBorders = new Edges(1, 2, 3, 4), Overhang = new Edges(i) });
            }
        var file = CreateAtlasFile(sprites);
        Assert.Equal(file, CreateAtlasFile(sprites.AsEnumerable().Reverse()));

        using var atlas = Atlas.Load(new MemoryStream(file));
        Assert.Null(atlas["Sprite 1"]);
        Assert.InRange(atlas.Sprites.Select(sprite => sprite.Texture).Distinct().Count(), 2, 6);
        foreach (var sprite in sprites)
        {
            var packed = atlas[sprite.Name]!;
            Assert.Equal((sprite.Source.Size, 2f, sprite.SliceBorders, sprite.Overhang),
                (packed.Source.Size, packed.PixelsPerUnit, packed.SliceBorders, packed.Overhang));
        }
        // At any scale, every pixel of a single-coloured sprite has its colour, even at the edges.
        foreach (var scale in new[] { 3, 1, 0.5f, 0.3f, 0.125f, 0.04f })
            for (var i = 0; i < sprites.Count; i++)
            {
                var sprite = atlas[$"sprite {i}"]!;
                var source = sprite.Source;
                var image = sprite.Texture.GetImage(scale, ref source, isSprite: true)!;
                var size = new SKSizeI((int)MathF.Ceiling(sprite.Source.Width * scale), (int)MathF.Ceiling(sprite.Source.Height * scale));
                using var surface = SKSurface.Create(new SKImageInfo(size.Width, size.Height));
                surface.Canvas.DrawImage(image, source, SKRect.Create(size), Painter.SmoothSampling);
                using var drawn = SKBitmap.FromImage(surface.Snapshot());
                Assert.All(drawn.Pixels, pixel => Assert.Equal(GetColor(i), pixel));
            }
    }

    [Fact]
    public void A_sprite_drawn_at_a_fraction_of_its_size_is_averaged_without_aliasing()
    {
        using var stripes = SKSurface.Create(new SKImageInfo(192, 192));
        using var white = new SKPaint { Color = SKColors.White };
        for (var x = 0; x < 192; x += 16)
            stripes.Canvas.DrawRect(x, 0, 4, 192, white);
        using var atlas = Atlas.Load(new MemoryStream(CreateAtlasFile([Sprite.Create("stripes", stripes.Snapshot())])));
        var sprite = atlas["stripes"]!;
        var source = atlas["stripes"]!.Source;
        using var drawn = SKSurface.Create(new SKImageInfo(12, 12));
        drawn.Canvas.DrawImage(sprite.Texture.GetImage(1 / 16f, ref source, isSprite: true), source, SKRect.Create(12, 12), Painter.SmoothSampling);
        // Each pixel covers a stripe and a gap of three times its width, so a quarter of it is white.
        Assert.All(SKBitmap.FromImage(drawn.Snapshot()).Pixels, static pixel => Assert.InRange(pixel.Alpha, 54, 74));
    }

    private static SKColor GetColor(int i) => new((byte)(i * 37), (byte)(i * 91), (byte)(i * 53));

    [Fact]
    public void Atlas_pages_drawn_small_release_their_full_size_image_until_it_is_needed()
    {
        using var atlas = Atlas.Load(new MemoryStream(CreateAtlasFile([PictureTests.CreateSprite(SKColors.Red, 100)])));
        var sprite = atlas.Sprites.Single();
        var whole = GetWidth(sprite, 1);
        var half = GetWidth(sprite, 0.5f);
        atlas.FreeUnusedPages();
        Assert.Equal(whole, GetWidth(sprite, 1));
        atlas.FreeUnusedPages();
        atlas.FreeUnusedPages();
        Assert.Equal(half, GetWidth(sprite, 0.5f));
        // The full size is loaded on another thread, which may already be done.
        Assert.Contains(GetWidth(sprite, 1), new[] { half, whole });
        Assert.True(SpinWait.SpinUntil(() => GetWidth(sprite, 1) == whole, 10_000));
    }

    [Fact]
    public void Downloaded_pictures_drawn_small_release_their_full_size_image_until_it_is_needed()
    {
        using var app = TestApp.Start();
        var sprite = PictureTests.CreateSprite(SKColors.Red, 100);
        app.Files.Write("red.png", sprite.Image.Encode().ToArray());
        app.Content.FreeWhenUnused(sprite.Texture, "red.png");
        Assert.Equal(50, GetWidth(sprite, 0.5f));
        app.Content.FreeUnusedPictures();
        Assert.False(sprite.Texture.IsFullSizeInMemory);
        Assert.True(SpinWait.SpinUntil(() => GetWidth(sprite, 1) == 100, 10_000));
    }

    private static int GetWidth(Sprite sprite, float scale)
    {
        var source = sprite.Source;
        return sprite.Texture.GetImage(scale, ref source)!.Width;
    }

    [Fact]
    public void On_small_screens_atlas_pages_load_at_half_size_and_look_the_same()
    {
        var file = CreateAtlasFile([PictureTests.CreateSprite(SKColors.Red, 100), Sprite.Create("soft", CreateGradientImage(), 2)]);
        using var large = Atlas.Load(new MemoryStream(file), scale: 1.1f);
        using var small = Atlas.Load(new MemoryStream(file), scale: 1);
        Assert.True(large["soft"]!.Texture.IsFullSizeInMemory);
        Assert.False(small["soft"]!.Texture.IsFullSizeInMemory);
        Assert.Equal(large["soft"]!.Source, small["soft"]!.Source);
        Assert.All(SKBitmap.FromImage(large["soft"]!.Texture.HalfSizeImage).Bytes.Zip(SKBitmap.FromImage(small["soft"]!.Texture.HalfSizeImage).Bytes),
            pair => Assert.InRange(pair.Second - pair.First, -2, 2));
        Assert.True(SpinWait.SpinUntil(() => GetWidth(small["soft"]!, 1) == GetWidth(large["soft"]!, 1), 10_000));
    }

    /// <summary>A gradient of colours and transparency.</summary>
    private static SKImage CreateGradientImage()
    {
        using var surface = SKSurface.Create(new SKImageInfo(120, 120));
        using var paint = new SKPaint();
        paint.Shader = SKShader.CreateRadialGradient(new SKPoint(50, 60), 60, [SKColors.Orange, SKColors.Blue.WithAlpha(0)], SKShaderTileMode.Clamp);
        surface.Canvas.DrawPaint(paint);
        return surface.Snapshot();
    }

    [Fact]
    public void Old_atlas_files_without_half_size_pages_can_still_be_read()
    {
        using var file = new MemoryStream();
        using (var writer = new BinaryWriter(file, System.Text.Encoding.UTF8, leaveOpen: true))
        {
            var page = PictureTests.CreateSprite(SKColors.Red, 100).Image.Encode(SKEncodedImageFormat.Webp, 100).ToArray();
            writer.Write("ATL1"u8);
            writer.Write((byte)1);
            writer.Write(page.Length);
            writer.Write(page);
            writer.Write(1);
            writer.Write("stone");
            writer.Write((byte)0);
            foreach (var number in (ReadOnlySpan<ushort>)[4, 4, 50, 60])
                writer.Write(number);
            for (var i = 0; i < 9; i++)
                writer.Write(i + 1f);
        }
        file.Position = 0;
        using var atlas = Atlas.Load(file, scale: 0.1f);
        var stone = atlas["stone"]!;
        Assert.Equal((SKRect.Create(4, 4, 50, 60), 1, new Edges(2, 3, 4, 5)), (stone.Source, stone.PixelsPerUnit, stone.SliceBorders));
        Assert.Equal(SKColors.Red, SKBitmap.FromImage(stone.Texture.HalfSizeImage).GetPixel(20, 20));
    }

    [Fact]
    public void Shared_pages_stay_usable_after_their_first_atlas_is_disposed()
    {
        var pages = new SharedImageCache();
        var file = CreateAtlasFile([PictureTests.CreateSprite(SKColors.Red, 100)]);
        var first = Atlas.Load(new MemoryStream(file), pages);
        var image = first.Sprites.Single().Image;
        first.FreeUnusedPages();
        first.Dispose();
        using var second = Atlas.Load(new MemoryStream(file), pages);
        Assert.Same(image, second.Sprites.Single().Image);
        Assert.Equal(SKColors.Red, SKBitmap.FromImage(image).GetPixel(50, 50));
    }

    [Fact]
    public void Oversized_sprites_and_invalid_atlas_files_are_rejected()
    {
        Assert.Throws<ArgumentException>(() => CreateAtlasFile([PictureTests.CreateSprite(SKColors.Red, 250)]));
        Assert.Throws<InvalidDataException>(() => Atlas.Load(new MemoryStream([1, 2, 3, 4, 5])));
    }
}
