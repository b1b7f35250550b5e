using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>
/// Softens a picture and lays a veil over it, so that it stays behind what is played on it. Done by hand because a soft picture is
/// all long gradients: they keep their fractions to the end, where noise hides the steps between the colours of a screen.
/// </summary>
internal static class Calm
{
    /// <summary>How far a pixel's colour reaches when it is blurred. So much around the picture is lost.</summary>
    public const int Margin = 5;

    private static readonly sbyte[] Noise = MakeNoise();

    /// <summary>Blurs as a Gaussian of 2.4 pixels does.</summary>
    /// <param name="picture">Opaque, its colours in the machine's own order, larger than the result by the margin on each side.</param>
    /// <param name="veil">Its colour; its opacity says how much of it.</param>
    public static SKImage Soften(SKBitmap picture, SKColorF veil)
    {
        var row = picture.RowBytes;
        var pixels = picture.GetPixelSpan();
        var (a, b) = (GC.AllocateUninitializedArray<ushort>(pixels.Length), GC.AllocateUninitializedArray<ushort>(pixels.Length));
        for (var i = 0; i < a.Length; i++)
            a[i] = pixels[i];
        // Two sums, of 5 and of 7, come close to the bell. They make the numbers larger: halved thrice on the way, they just fit.
        Sum(a, b, row, reach: 2);
        Sum(b, a, row, reach: 3);
        Sum(a, b, 4, reach: 2, halvings: 3);
        Sum(b, a, 4, reach: 3);
        return Finish(a, picture.Width, picture.Height, veil);
    }

    /// <summary>Each number becomes the sum of those around it, in steps of a row or of a pixel.</summary>
    private static void Sum(ushort[] from, ushort[] to, int step, int reach, int halvings = 0)
    {
        ref var source = ref MemoryMarshal.GetArrayDataReference(from);
        ref var target = ref MemoryMarshal.GetArrayDataReference(to);
        for (var i = reach * step; i + reach * step + Vector<ushort>.Count <= from.Length; i += Vector<ushort>.Count)
        {
            var sum = Vector.LoadUnsafe(ref source, (nuint)i);
            for (var way = step; way <= reach * step; way += step)
                sum += Vector.LoadUnsafe(ref source, (nuint)(i - way)) + Vector.LoadUnsafe(ref source, (nuint)(i + way));
            Vector.ShiftRightLogical(sum, halvings).StoreUnsafe(ref target, (nuint)i);
        }
    }

    private static SKImage Finish(ushort[] sums, int width, int height, SKColorF veil)
    {
        // A colour counts 65536 here.
        var part = 65536 * 8 / (5 * 7 * 5 * 7.0) * (1 - veil.Alpha);
        var factor = (long)(part * 256);
        ReadOnlySpan<float> channels = SKImageInfo.PlatformColorType == SKColorType.Bgra8888 ? [veil.Blue, veil.Green,
            veil.Red] : [veil.Red, veil.Green, veil.Blue];
        var (v0, v1, v2) = (Veil(channels[0]), Veil(channels[1]), Veil(channels[2]));
        long Veil(float channel) => (long)(channel * 255 * veil.Alpha * 65536) + 32768;

        var info = new SKImageInfo(width - 2 * Margin, height - 2 * Margin, SKImageInfo.PlatformColorType, SKAlphaType.Opaque);
        var result = new SKBitmap(info);
        var pixels = MemoryMarshal.Cast<byte, uint>(result.GetPixelSpan());
        for (var y = 0; y < info.Height; y++)
        {
            var from = sums.AsSpan(((y + Margin) * width + Margin) * 4, info.Width * 4);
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

    private static sbyte[] MakeNoise()
    {
        var noise = new sbyte[64 * 64];
        new Random(1).NextBytes(MemoryMarshal.AsBytes(noise.AsSpan()));
        return noise;
    }
}
