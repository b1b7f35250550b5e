using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>
/// Blurs a picture and covers it with a semi-transparent colour, so that the picture doesn't distract from the board. A blurred picture consists of
/// long gradients, in which the steps between 8-bit colours would be visible. So this class calculates with more than 8 bits, and adds noise before
/// it rounds the colours.
/// </summary>
internal static class BackgroundBlur
{
    /// <summary>Radius of the blur in pixels. The result is smaller than the picture by this margin on each side.</summary>
    public const int Margin = 5;

    private const int BytesPerPixel = 4;

    /// <summary>Width and height of the noise. Must be a power of two.</summary>
    private const int NoiseSize = 64;
    private static readonly sbyte[] Noise = CreateNoise();

    /// <summary>
    /// Blurs a picture and covers it with a semi-transparent colour. The blur is similar to a Gaussian blur with a standard deviation of 2.4 pixels.
    /// </summary>
    /// <param name="picture">Must be opaque, and have the platform's colour type.</param>
    /// <param name="overlay">The colour that covers the picture. The higher its alpha, the less of the picture remains visible.</param>
    public static SKImage Blur(SKBitmap picture, SKColorF overlay)
    {
        var pixels = picture.GetPixelSpan();
        var sums = GC.AllocateUninitializedArray<ushort>(pixels.Length);
        var buffer = GC.AllocateUninitializedArray<ushort>(pixels.Length);
        for (var i = 0; i < sums.Length; i++)
            sums[i] = pixels[i];
        // Two vertical and two horizontal box blurs, 5 and 7 pixels wide, approximate a Gaussian blur. Divide the sums by 8 before the last blur,
        // otherwise they would exceed 16 bits.
        SumNeighbours(sums, buffer, picture.RowBytes, radius: 2);
        SumNeighbours(buffer, sums, picture.RowBytes, radius: 3);
        SumNeighbours(sums, buffer, BytesPerPixel, radius: 2, rightShift: 3);
        SumNeighbours(buffer, sums, BytesPerPixel, radius: 3);
        return CreateImage(sums, picture.Width, picture.Height, overlay);
    }

    /// <summary>Calculates the sum of each value and its vertical or horizontal neighbours. This is a box blur without the division.</summary>
    /// <param name="stride">Distance between two neighbours in the array: the length of a row for a vertical blur, or of a pixel for a horizontal one.</param>
    /// <param name="radius">Number of neighbours on each side.</param>
    /// <param name="rightShift">Number of bits by which the sums are shifted to the right, so that they fit into 16 bits.</param>
    private static void SumNeighbours(ushort[] input, ushort[] output, int stride, int radius, int rightShift = 0)
    {
        ref var source = ref MemoryMarshal.GetArrayDataReference(input);
        ref var target = ref MemoryMarshal.GetArrayDataReference(output);
        for (var i = radius * stride; i + radius * stride + Vector<ushort>.Count <= input.Length; i += Vector<ushort>.Count)
        {
            var sum = Vector.LoadUnsafe(ref source, (nuint)i);
            for (var distance = stride; distance <= radius * stride; distance += stride)
                sum += Vector.LoadUnsafe(ref source, (nuint)(i - distance)) + Vector.LoadUnsafe(ref source, (nuint)(i + distance));
            Vector.ShiftRightLogical(sum, rightShift).StoreUnsafe(ref target, (nuint)i);
        }
    }

    /// <summary>Converts the sums to colours, adds the overlay and the noise, and removes the margin.</summary>
    private static SKImage CreateImage(ushort[] sums, int width, int height, SKColorF overlay)
    {
        // All calculations use fixed-point numbers with 16 fractional bits. The box blurs have added up 5 * 7 * 5 * 7 pixels for each sum, and divided it by 8.
        // The factor converts the sum to the average colour, and has 8 more bits for precision.
        var factor = (long)(65536 * 8 / (5 * 7 * 5 * 7.0) * (1 - overlay.Alpha) * 256);
        var isBlueFirst = SKImageInfo.PlatformColorType == SKColorType.Bgra8888;
        var firstOffset = GetOffset(isBlueFirst ? overlay.Blue : overlay.Red);
        var secondOffset = GetOffset(overlay.Green);
        var thirdOffset = GetOffset(isBlueFirst ? overlay.Red : overlay.Blue);

        var info = new SKImageInfo(width - 2 * Margin, height - 2 * Margin, SKImageInfo.PlatformColorType, SKAlphaType.Opaque);
        var result = new SKBitmap(info);
        var pixels = MemoryMarshal.Cast<byte, uint>(result.GetPixelSpan());
        for (var y = 0; y < info.Height; y++)
        {
            var sumsOfRow = sums.AsSpan(((y + Margin) * width + Margin) * BytesPerPixel, info.Width * BytesPerPixel);
            var pixelsOfRow = pixels.Slice(y * info.Width, info.Width);
            var noiseOfRow = Noise.AsSpan(y % NoiseSize * NoiseSize, NoiseSize);
            for (var x = 0; x < pixelsOfRow.Length; x++)
            {
                var noise = noiseOfRow[x & (NoiseSize - 1)] * 256;
                pixelsOfRow[x] = 0xFF000000
                    | ToByte(sumsOfRow[x * BytesPerPixel], firstOffset + noise)
                    | ToByte(sumsOfRow[x * BytesPerPixel + 1], secondOffset + noise) << 8
                    | ToByte(sumsOfRow[x * BytesPerPixel + 2], thirdOffset + noise) << 16;
            }
        }
        result.SetImmutable();
        return SKImage.FromBitmap(result);

        // Returns what the overlay adds to a colour channel, plus one half for rounding.
        long GetOffset(float overlayChannel) => (long)(overlayChannel * 255 * overlay.Alpha * 65536) + 32768;
        uint ToByte(ushort sum, long offset) => (uint)Math.Clamp((sum * factor >> 8) + offset >> 16, 0, 255);
    }

    /// <summary>Creates a square of random numbers, which is repeated across the picture.</summary>
    private static sbyte[] CreateNoise()
    {
        var noise = new sbyte[NoiseSize * NoiseSize];
        new Random(1).NextBytes(MemoryMarshal.AsBytes(noise.AsSpan()));
        return noise;
    }
}
