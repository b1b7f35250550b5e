using System.Buffers.Binary;
using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>Sets the icon of a window from an ICO file on Linux. Windows and macOS take the icon from the program itself.</summary>
internal static unsafe partial class WindowIcon
{
    /// <summary>XA_CARDINAL and PropModeReplace in Xlib.</summary>
    private const int X11CardinalType = 6, X11ReplaceMode = 0;

    public static void Set(SDL_Window* window, string iconPath)
    {
        if (!OperatingSystem.IsLinux() || !File.Exists(iconPath))
            return;
        var pictures = DecodeIco(File.ReadAllBytes(iconPath));
        SDL_Surface* icon = null;
        foreach (var picture in pictures)
        {
            var surface = SDL_CreateSurfaceFrom(picture.Width, picture.Height, SDL_PIXELFORMAT_BGRA32, picture.GetPixels(), picture.RowBytes);
            if (icon is null)
                icon = surface;
            else
            {
                SDL_AddSurfaceAlternateImage(icon, surface);
                SDL_DestroySurface(surface);
            }
        }
        SDL_SetWindowIcon(window, icon);
        SDL_DestroySurface(icon);
        SetIconInAllSizes(window, pictures);
        pictures.ForEach(static picture => picture.Dispose());
    }

    /// <summary>
    /// Sets the icon in all its sizes on X11. SDL only sets the first size, which would look blurred where the desktop shows a larger icon.
    /// </summary>
    private static void SetIconInAllSizes(SDL_Window* window, List<SKBitmap> pictures)
    {
        var properties = SDL_GetWindowProperties(window);
        var display = SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_X11_DISPLAY_POINTER, 0);
        if (display == 0)
            return;
        // The property consists of the width, height and pixels of each picture. Xlib expects them as C longs, which are as large as pointers.
        var propertyData = new List<nint>();
        foreach (var picture in pictures)
        {
            propertyData.AddRange([picture.Width, picture.Height]);
            foreach (var pixel in MemoryMarshal.Cast<byte, uint>(picture.GetPixelSpan()))
                propertyData.Add((nint)pixel);
        }
        ChangeProperty(display, (nuint)SDL_GetNumberProperty(properties, SDL_PROP_WINDOW_X11_WINDOW_NUMBER, 0),
            InternAtom(display, "_NET_WM_ICON", 0), X11CardinalType, 32, X11ReplaceMode, [.. propertyData], propertyData.Count);
    }

    private static List<SKBitmap> DecodeIco(byte[] fileBytes)
    {
        const int headerSize = 6, entrySize = 16;
        var pictures = new List<SKBitmap>();
        for (var i = 0; i < BinaryPrimitives.ReadUInt16LittleEndian(fileBytes.AsSpan(4)); i++)
        {
            var directoryEntry = fileBytes.AsSpan(headerSize + i * entrySize, entrySize);
            var size = BinaryPrimitives.ReadInt32LittleEndian(directoryEntry[8..]);
            var start = BinaryPrimitives.ReadInt32LittleEndian(directoryEntry[12..]);
            using var codec = SKCodec.Create(new MemoryStream(fileBytes, start, size));
            pictures.Add(SKBitmap.Decode(codec, new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Bgra8888, SKAlphaType.Unpremul)));
        }
        return pictures;
    }

    [LibraryImport("libX11.so.6", EntryPoint = "XInternAtom", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nuint InternAtom(nint display, string name, int onlyIfExists);

    [LibraryImport("libX11.so.6", EntryPoint = "XChangeProperty")]
    private static partial int ChangeProperty(nint display, nuint window, nuint property, nuint type, int format, int mode, nint[] data, int count);
}
