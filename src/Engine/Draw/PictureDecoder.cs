using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Decodes PNG, JPG and WebP files. Can be used on any thread.</summary>
internal static class PictureDecoder
{
    /// <summary>Maximum number of pixels of a decoded picture: about as many as a 4K screen has.</summary>
    private const long MaxPixels = 1 << 23;

    /// <summary>
    /// Maximum number of pixels of a picture file. Larger pictures are rejected, even if they could be scaled down while decoding. Limiting the
    /// length of the file wouldn't help, because a few kilobytes can hold a huge picture in one colour.
    /// </summary>
    private const long MaxPixelsInFile = 1 << 27;

    /// <exception cref="InvalidDataException">The file is damaged, too large, or not a picture.</exception>
    public static SKImage Decode(byte[] file)
    {
        using var data = SKData.CreateCopy(file);
        return Decode(data, scale: 1);
    }

    /// <param name="scale">Below 1, a JPG or WebP is decoded at a smaller size. Has no effect on a PNG.</param>
    /// <exception cref="InvalidDataException">The file is damaged, too large, or not a picture.</exception>
    public static SKImage Decode(SKData? data, float scale)
    {
        using var codec = (data is null ? null : SKCodec.Create(data)) ?? throw new InvalidDataException("The file isn't a supported picture");
        var size = codec.GetScaledDimensions(scale);
        // If there are too many pixels, decode at a smaller size. This only works for JPG and WebP.
        for (var eighths = 7; CountPixels(size) > MaxPixels && eighths > 0; eighths--)
            size = codec.GetScaledDimensions(scale * eighths / 8);
        if (CountPixels(size) > MaxPixels || CountPixels(codec.Info.Size) > MaxPixelsInFile)
            throw new InvalidDataException($"The picture is too large: {size.Width} x {size.Height}");
        var info = new SKImageInfo(size.Width, size.Height);
        using var bitmap = new SKBitmap(info);
        if (codec.GetPixels(info, bitmap.GetPixels()) != SKCodecResult.Success)
            throw new InvalidDataException("The picture is damaged");
        bitmap.SetImmutable();
        return SKImage.FromBitmap(bitmap);
    }

    private static long CountPixels(SKSizeI size) => (long)size.Width * size.Height;
}
