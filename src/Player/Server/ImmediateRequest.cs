using Morvane.Base;

namespace Morvane.Player;

/// <summary>A request whose response the player is waiting for. It isn't stored, and fails if there is no connection, or no response in time.</summary>
internal sealed class ImmediateRequest(string name, float timeoutSeconds)
{
    private E_CurrentGameState _stateWhenStarted;
    private ButtonLockHold? _buttonLockHold;

    public string Name => name;
    public float TimeoutSeconds => timeoutSeconds;
    public OrderedDictionary<string, string?>? Parameters { get; init; }

    /// <summary>Called with the request's id before the request is sent.</summary>
    public Action<int>? OnSending { get; init; }

    /// <summary>Called with the response. Null if an <see cref="APIModule"/> handles the response instead.</summary>
    public APIResponseReceiver? OnResponse { get; init; }

    /// <summary>Called if the server answers with an error.</summary>
    public Action? OnRefused { get; init; }

    /// <summary>Called if there is no connection, or no response in time.</summary>
    public Action? OnNoResponse { get; init; }

    /// <summary>Whether to inform the player if there is no response.</summary>
    public bool ShowsNoInternetPopup { get; init; }

    /// <summary>Whether to disable all buttons until the request has ended.</summary>
    public bool DisablesButtons { get; init; }

    /// <summary>Called when the request is made, maybe before there is a connection. Must be followed by one call of an <c>End…</c> method.</summary>
    public void Start()
    {
        _stateWhenStarted = GameManager.CurrentGameState;
        _buttonLockHold = DisablesButtons ? ButtonLock.Hold(name, isForServer: true) : null;
    }

    public void EndWithResponse(JsonData response)
    {
        _buttonLockHold?.Dispose();
        OnResponse?.Invoke(response);
    }

    public void EndRefused()
    {
        _buttonLockHold?.Dispose();
        OnRefused?.Invoke();
    }

    public void EndWithoutResponse()
    {
        _buttonLockHold?.Dispose();
        // Only inform players who are still in the same place. Check this first, as the callback may open another screen.
        var shouldInform = ShowsNoInternetPopup && GameManager.CurrentGameState == _stateWhenStarted;
        OnNoResponse?.Invoke();
        if (shouldInform && !APIManager.IsPlayerRejected)
            APIManager.NoInternetPopupRequested.Raise();
    }
}
