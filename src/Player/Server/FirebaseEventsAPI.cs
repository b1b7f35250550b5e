namespace Morvane.Player;

/// <summary>Logs the analytics events that the server requests.</summary>
public sealed class FirebaseEventsAPI : APIModule
{
    public FirebaseEventsAPI() => Receive("user_reload", answer =>
    {
        if (answer["firebase_event"].Exists)
            EventsManager.LogRetentionEvent(answer["firebase_event"].Text);
    });
}
