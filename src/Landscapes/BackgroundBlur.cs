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

    private static readonly sbyte[] Noise = CreateNoise();

    /// <summary>
    /// Blurs a picture and covers it with a semi-transparent colour. The blur is similar to a Gaussian blur with a standard deviation of 2.4 pixels.
    /// </summary>
    /// <param name="picture">Must be opaque, and have the platform's colour type.</param>
    /// <param name="overlay">The colour that covers the picture. The higher its alpha, the less of the picture remains visible.</param>
    public static SKImage Blur(SKBitmap picture, SKColorF overlay)
    {
        var row = picture.RowBytes;
        var pixels = picture.GetPixelSpan();
        var a = GC.AllocateUninitializedArray<ushort>(pixels.Length);
        var b = GC.AllocateUninitializedArray<ushort>(pixels.Length);
        for (var i = 0; i < a.Length; i++)
            a[i] = pixels[i];
        // Two vertical and two horizontal box blurs, 5 and 7 pixels wide, approximate a Gaussian blur. Divide the sums by 8 before the last blur,
        // otherwise they would exceed 16 bits.
        SumNeighbours(a, b, row, radius: 2);
        SumNeighbours(b, a, row, radius: 3);
        SumNeighbours(a, b, 4, radius: 2, rightShift: 3);
        SumNeighbours(b, a, 4, radius: 3);
        return CreateImage(a, picture.Width, picture.Height, overlay);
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

    private static SKImage CreateImage(ushort[] channelSums, int width, int height, SKColorF overlay)
    {
        // The box blurs have added up 5 * 7 * 5 * 7 pixels for each sum, and divided it by 8. Convert the sum to the average colour, as a fixed-point number
        // with 16 fractional bits.
        var part = 65536 * 8 / (5 * 7 * 5 * 7.0) * (1 - overlay.Alpha);
        var factor = (long)(part * 256);
        ReadOnlySpan<float> channels = SKImageInfo.PlatformColorType == SKColorType.Bgra8888
            ? [overlay.Blue, overlay.Green, overlay.Red] : [overlay.Red, overlay.Green, overlay.Blue];
        var v0 = GetOverlayPart(channels[0]);
        var v1 = GetOverlayPart(channels[1]);
        var v2 = GetOverlayPart(channels[2]);
        long GetOverlayPart(float channel) => (long)(channel * 255 * overlay.Alpha * 65536) + 32768;

        var info = new SKImageInfo(width - 2 * Margin, height - 2 * Margin, SKImageInfo.PlatformColorType, SKAlphaType.Opaque);
        var result = new SKBitmap(info);
        var pixels = MemoryMarshal.Cast<byte, uint>(result.GetPixelSpan());
        for (var y = 0; y < info.Height; y++)
        {
            var from = channelSums.AsSpan(((y + Margin) * width + Margin) * 4, info.Width * 4);
            var to = pixels.Slice(y * info.Width, info.Width);
            var noises = Noise.AsSpan((y & 63) << 6, 64);
            for (var x = 0; x < to.Length; x++)
            {
                var noise = noises[x & 63] * 256;
                to[x] = 0xFF000000 | Byte(from[x * 4], v0 + noise) | Byte(from[x * 4 + 1], v1 + noise) << 8
                    | Byte(from[x * 4 + 2], v2 + noise) << 16;
            }
        }
        uint Byte(ushort sum, long add) => (uint)Math.Clamp((sum * factor >> 8) + add >> 16, 0, 255);
        result.SetImmutable();
        return SKImage.FromBitmap(result);
    }

    private static sbyte[] CreateNoise()
    {
        var noise = new sbyte[64 * 64];
        new Random(1).NextBytes(MemoryMarshal.AsBytes(noise.AsSpan()));
        return noise;
    }
}
