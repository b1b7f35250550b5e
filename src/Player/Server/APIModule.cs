using Morvane.Base;

namespace Morvane.Player;

/// <summary>Takes one answer or push of the server.</summary>
public delegate void APIResponseReceiver(JsonData answer);

/// <summary>The requests of one feature, and what it does with their answers.</summary>
public abstract class APIModule
{
    private sealed record Immediate(APIResponseReceiver Receiver)
    {
        public int RequestId;
    }

    private readonly Dictionary<string, APIResponseReceiver> _responseReceivers = [];
    private readonly Dictionary<string, Immediate> _immediateResponseReceivers = [];

    /// <summary>Takes every answer of this name.</summary>
    protected void Receive(string response, APIResponseReceiver receiver) => _responseReceivers.Add(response, receiver);

    public bool HasReceiver(string response) =>
        _responseReceivers.ContainsKey(response) || _immediateResponseReceivers.ContainsKey(response);

    public void SetResponse(JsonData answer)
    {
        var response = answer["response"].Text;
        if (_responseReceivers.TryGetValue(response, out var receiver))
            receiver(answer);
        // An answer to an earlier request of the same name is not for whoever asked since.
        if (_immediateResponseReceivers.TryGetValue(response, out var immediate)
            && (!answer["request_id"].Exists || answer["request_id"].Int == immediate.RequestId))
        {
            _immediateResponseReceivers.Remove(response);
            immediate.Receiver(answer);
        }
    }

    /// <summary>Asks for something to show now: nothing is stored, and without an answer in time it is given up.</summary>
    /// <param name="request">Its name, which is also the answer's.</param>
    /// <param name="receiver">Takes the answer, unless the same is asked again meanwhile.</param>
    /// <param name="parameters">What goes with it.</param>
    /// <param name="waitingTime">In seconds.</param>
    /// <param name="noInternetCallback">Called in place of the receiver when there is no answer.</param>
    /// <param name="openNoInternetConnectionPopUp">Whether the player is told so.</param>
    /// <param name="refused">Called when the server says no, in place of <paramref name="noInternetCallback"/>.</param>
    /// <param name="disableCanvasInteraction">Whether all buttons wait for the answer.</param>
    protected void InternetRequiredRequest(string request, APIResponseReceiver receiver,
        OrderedDictionary<string, string?>? parameters = null, float waitingTime = 2, Action? noInternetCallback = null,
        bool openNoInternetConnectionPopUp = true, Action? refused = null, bool disableCanvasInteraction = false)
    {
        if (_immediateResponseReceivers.ContainsKey(request))
            Log.Breadcrumb($"[APIModule][{GetType().Name}] Overriding receiver {request} on _immediateResponseReceivers");
        var immediate = new Immediate(receiver);
        _immediateResponseReceivers[request] = immediate;
        APIManager.InternetRequiredRequestAndSend(request, parameters, waitingTime, noInternetCallback, openNoInternetConnectionPopUp,
            id => immediate.RequestId = id, refused, disableCanvasInteraction);
    }

    /// <summary>The connection is closed: nobody will answer any more.</summary>
    public void ClearImmediateReceivers() => _immediateResponseReceivers.Clear();
}
