namespace Morvane.Player;

/// <summary>Notes the events that the server wants to have noted.</summary>
public sealed class FirebaseEventsAPI : APIModule
{
    public FirebaseEventsAPI() => Receive("user_reload", answer =>
    {
        if (answer["firebase_event"].Exists)
            EventsManager.LogRetentionEvent(answer["firebase_event"].Text);
    });
}
