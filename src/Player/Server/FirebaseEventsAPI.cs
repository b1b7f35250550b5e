namespace Morvane.Player;

/// <summary>Logs the analytics events that the server requests.</summary>
public sealed class FirebaseEventsAPI : APIModule
{
    public FirebaseEventsAPI() => RegisterReceiver("user_reload", response =>
    {
        if (response["firebase_event"].Exists)
            EventsManager.LogRetentionEvent(response["firebase_event"].Text);
    });
}
