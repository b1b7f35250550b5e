using Morvane.Base;

namespace Morvane.Player;

/// <summary>Handles one response or push message from the server.</summary>
public delegate void APIResponseReceiver(JsonData response);

/// <summary>Sends the requests of one feature, and handles their responses.</summary>
public abstract class APIModule
{
    /// <summary>Handles the response to one <see cref="InternetRequiredRequest"/>.</summary>
    private sealed record SingleResponseReceiver(APIResponseReceiver Receiver)
    {
        /// <summary>Id of the request; 0 until it is sent.</summary>
        public int RequestId;
    }

    /// <summary>Handlers for all responses and push messages, by name.</summary>
    private readonly Dictionary<string, APIResponseReceiver> _responseReceivers = [];

    /// <summary>Handlers for the responses that the player is waiting for, by name.</summary>
    private readonly Dictionary<string, SingleResponseReceiver> _immediateResponseReceivers = [];

    /// <summary>Registers the handler for all responses with this name.</summary>
    protected void RegisterReceiver(string responseName, APIResponseReceiver receiver) => _responseReceivers.Add(responseName, receiver);

    public bool HasReceiver(string responseName) =>
        _responseReceivers.ContainsKey(responseName) || _immediateResponseReceivers.ContainsKey(responseName);

    /// <summary>Passes a response or push message to its handlers.</summary>
    public void SetResponse(JsonData response)
    {
        var responseName = response["response"].Text;
        if (_responseReceivers.TryGetValue(responseName, out var receiver))
            receiver(response);
        if (!_immediateResponseReceivers.TryGetValue(responseName, out var immediate))
            return;
        // The receiver belongs to the latest request of this name. Ignore responses to earlier requests.
        var requestId = response["request_id"];
        if (requestId.Exists && requestId.Int != immediate.RequestId)
            return;
        _immediateResponseReceivers.Remove(responseName);
        immediate.Receiver(response);
    }

    /// <summary>Requests data that the player is waiting for. The request isn't stored, and fails if there is no response in time.</summary>
    /// <param name="request">Name of the request and its response.</param>
    /// <param name="receiver">Called with the response, unless another request of the same name has been sent since. Also called if the response comes
    /// after the timeout, but on the same connection: the server has processed the request, so the game has to apply the result.</param>
    /// <param name="timeoutSeconds">Timeout in seconds. Longer on slow servers.</param>
    /// <param name="noInternetCallback">Called if there is no response in time.</param>
    /// <param name="onRefused">Called if the server answers with an error. If null, <paramref name="noInternetCallback"/> is called.</param>
    /// <param name="disableCanvasInteraction">Whether to disable all buttons until the request has ended.</param>
    protected void InternetRequiredRequest(string request, APIResponseReceiver receiver,
        OrderedDictionary<string, string?>? parameters = null, float timeoutSeconds = 2, Action? noInternetCallback = null,
        bool openNoInternetConnectionPopUp = true, Action? onRefused = null, bool disableCanvasInteraction = false)
    {
        if (_immediateResponseReceivers.ContainsKey(request))
            Log.Breadcrumb($"[APIModule][{GetType().Name}] Overriding receiver {request} on _immediateResponseReceivers");
        var immediate = new SingleResponseReceiver(receiver);
        _immediateResponseReceivers[request] = immediate;
        APIManager.InternetRequiredRequestAndSend(new ImmediateRequest(request, APIManager.ExtendTimeoutForSlowServer(timeoutSeconds))
        {
            Parameters = parameters,
            OnSending = id => immediate.RequestId = id,
            OnRefused = onRefused ?? noInternetCallback,
            OnNoResponse = noInternetCallback,
            ShowsNoInternetPopup = openNoInternetConnectionPopUp,
            DisablesButtons = disableCanvasInteraction,
        });
    }

    public void ClearImmediateReceivers() => _immediateResponseReceivers.Clear();
}
