using Morvane.Base;

namespace Morvane.Game;

/// <summary>Takes one answer or push of the server.</summary>
public delegate void APIResponseReceiver(Data answer);

/// <summary>The requests of one feature, and what it does with their answers.</summary>
public abstract class APIModule
{
}
