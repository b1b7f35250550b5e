using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static Morvane.Engine.Wayland;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Brings a window to the front on Wayland, even if it is minimised. This requires the token that the desktop gives to each program that the user
/// starts. SDL can't use this token. It requests tokens of its own, which the desktop ignores while the user works in another window.
/// </summary>
internal static unsafe class WaylandActivation
{
    private const string ProtocolName = "xdg_activation_v1";

    /// <summary>Opcodes of Wayland requests.</summary>
    private const uint GetRegistryOpcode = 1, BindOpcode = 0, DestroyOpcode = 0, ActivateOpcode = 2;

    /// <summary>Description of the activation protocol for Wayland's library. Must stay in memory until the process ends.</summary>
    private static Interface* _activationInterface;

    /// <summary>Layout of the struct wl_message in Wayland's library.</summary>
    [StructLayout(LayoutKind.Sequential)]
    private struct Message
    {
        public byte* Name, Signature;
        public nint* ArgumentTypes;
    }

    /// <summary>Layout of the struct wl_interface in Wayland's library.</summary>
    [StructLayout(LayoutKind.Sequential)]
    private struct Interface
    {
        public byte* Name;
        public int Version, RequestCount;
        public Message* Requests;
        public int EventCount;
        public Message* Events;
    }

    /// <param name="activationToken">Token that the desktop has given to the second instance of the program. See <see cref="LaunchRequest"/>.</param>
    public static void BringToFront(SDL_Window* window, string activationToken)
    {
        var properties = SDL_GetWindowProperties(window);
        var display = SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_WAYLAND_DISPLAY_POINTER, 0);
        var surface = SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_WAYLAND_SURFACE_POINTER, 0);
        if (display == 0 || surface == 0)
            return;
        // Use a separate event queue. Otherwise, the roundtrips below would also handle events that SDL is waiting for.
        var queue = wl_display_create_queue(display);
        var displayWrapper = wl_proxy_create_wrapper(display);
        wl_proxy_set_queue(displayWrapper, queue);
        var registry = CreateObject(displayWrapper, GetRegistryOpcode, "wl_registry_interface");
        uint activationGlobalId = 0;
        var listener = stackalloc nint[2]
        {
            (nint)(delegate* unmanaged[Cdecl]<uint*, nint, uint, byte*, uint, void>)&OnGlobalAdded,
            (nint)(delegate* unmanaged[Cdecl]<uint*, nint, uint, void>)&OnGlobalRemoved,
        };
        wl_proxy_add_listener(registry, listener, &activationGlobalId);
        wl_display_roundtrip_queue(display, queue);
        if (activationGlobalId != 0)
            BringToFront(registry, activationGlobalId, surface, activationToken);
        wl_display_roundtrip_queue(display, queue);
        wl_proxy_destroy(registry);
        wl_proxy_wrapper_destroy(displayWrapper);
        wl_event_queue_destroy(queue);
    }

    private static void BringToFront(nint registry, uint activationGlobalId, nint surface, string activationToken)
    {
        _activationInterface = _activationInterface is null ? CreateInterface() : _activationInterface;
        var text = Marshal.StringToCoTaskMemUTF8(activationToken);
        var bindArguments = stackalloc nint[4] { (nint)activationGlobalId, (nint)_activationInterface->Name, 1, 0 };
        var activation = wl_proxy_marshal_array_constructor(registry, BindOpcode, bindArguments, (nint)_activationInterface);
        var activateArguments = stackalloc nint[2] { text, surface };
        wl_proxy_marshal_array(activation, ActivateOpcode, activateArguments);
        wl_proxy_marshal_array(activation, DestroyOpcode, null);
        wl_proxy_destroy(activation);
        Marshal.FreeCoTaskMem(text);
    }

    private static Interface* CreateInterface()
    {
        var requests = (Message*)NativeMemory.AllocZeroed(3, (nuint)sizeof(Message));
        var types = (nint*)NativeMemory.AllocZeroed(2, (nuint)sizeof(nint));
        requests[0] = new Message { Name = Text("destroy"), Signature = Text(""), ArgumentTypes = types };
        requests[1] = new Message { Name = Text("get_activation_token"), Signature = Text("n"), ArgumentTypes = types };
        requests[2] = new Message { Name = Text("activate"), Signature = Text("so"), ArgumentTypes = types };
        var protocol = (Interface*)NativeMemory.AllocZeroed((nuint)sizeof(Interface));
        *protocol = new Interface { Name = Text(ProtocolName), Version = 1, RequestCount = 3, Requests = requests };
        return protocol;

        static byte* Text(string text) => (byte*)Marshal.StringToCoTaskMemUTF8(text);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void OnGlobalAdded(uint* activationGlobalId, nint registry, uint addedGlobalId, byte* interfaceName, uint version)
    {
        if (MemoryMarshal.CreateReadOnlySpanFromNullTerminated(interfaceName).SequenceEqual("xdg_activation_v1"u8))
            *activationGlobalId = addedGlobalId;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void OnGlobalRemoved(uint* activationGlobalId, nint registry, uint removedGlobalId)
    {
    }
}
