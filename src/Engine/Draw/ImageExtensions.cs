using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Encodes and saves pictures.</summary>
public static class ImageExtensions
{
    public static byte[] ToPng(this SKImage image) => Encode(image, SKEncodedImageFormat.Png, 100);

    /// <param name="quality">From 0 to 100.</param>
    public static byte[] ToJpg(this SKImage image, int quality = 90) => Encode(image, SKEncodedImageFormat.Jpeg, quality);

    /// <summary>Writes a JPG if the path ends in .jpg or .jpeg, otherwise a PNG.</summary>
    public static void Save(this SKImage image, string path) =>
        File.WriteAllBytes(path, Path.GetExtension(path).ToLowerInvariant() is ".jpg" or ".jpeg" ? image.ToJpg() : image.ToPng());

    private static byte[] Encode(SKImage image, SKEncodedImageFormat format, int quality)
    {
        using var data = image.Encode(format, quality) ?? throw new InvalidOperationException("The picture can't be encoded");
        return data.ToArray();
    }
}
