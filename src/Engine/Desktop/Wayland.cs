using System.Runtime.InteropServices;

namespace Morvane.Engine;

/// <summary>Functions of Wayland's client library, for features that SDL doesn't support.</summary>
internal static unsafe partial class Wayland
{
    private const string LibraryName = "libwayland-client.so.0";

    /// <summary>Sends a request that creates an object, and returns the object.</summary>
    /// <param name="opcode">Opcode of the request.</param>
    /// <param name="interfaceSymbol">Name of the library's symbol that describes the new object's interface.</param>
    public static nint CreateObject(nint proxy, uint opcode, string interfaceSymbol)
    {
        nint newId = 0;
        return wl_proxy_marshal_array_constructor(proxy, opcode, &newId, NativeLibrary.GetExport(NativeLibrary.Load(LibraryName), interfaceSymbol));
    }

    [LibraryImport(LibraryName)]
    public static partial nint wl_display_create_queue(nint display);

    [LibraryImport(LibraryName)]
    public static partial int wl_display_roundtrip_queue(nint display, nint queue);

    [LibraryImport(LibraryName)]
    public static partial void wl_event_queue_destroy(nint queue);

    [LibraryImport(LibraryName)]
    public static partial nint wl_proxy_create_wrapper(nint proxy);

    [LibraryImport(LibraryName)]
    public static partial void wl_proxy_wrapper_destroy(nint wrapper);

    [LibraryImport(LibraryName)]
    public static partial void wl_proxy_set_queue(nint proxy, nint queue);

    [LibraryImport(LibraryName)]
    public static partial int wl_proxy_add_listener(nint proxy, nint* listener, void* data);

    [LibraryImport(LibraryName)]
    public static partial void wl_proxy_marshal_array(nint proxy, uint opcode, nint* arguments);

    [LibraryImport(LibraryName)]
    public static partial nint wl_proxy_marshal_array_constructor(nint proxy, uint opcode, nint* arguments, nint objectInterface);

    [LibraryImport(LibraryName)]
    public static partial void wl_proxy_destroy(nint proxy);
}
