namespace Morvane.Game.DevTools;

/// <summary>Colours an image green while the game is connected to the server, otherwise red.</summary>
public sealed class TestConnectivityRealTime : Behaviour
{
    private Image _myImage = null!;

    protected override void OnCreated() => _myImage = Object.GetBehaviour<Image>()!;

    protected override void OnEnabled()
    {
        Listen(APIManager.OnGameGotConnected, UpdateUIConnected);
        Listen(APIManager.OnGameGotDisconnected, UpdateUIDisconnected);
        if (APIManager.IsConnected)
            UpdateUIConnected();
        else
            UpdateUIDisconnected();
    }

    private void UpdateUIConnected() => _myImage.Color = new Color(0, 1, 0);
    private void UpdateUIDisconnected() => _myImage.Color = new Color(1, 0, 0);
}
