namespace Morvane.Game;

/// <summary>Sky behind the old and the new background, visible while one replaces the other in a sliding transition.</summary>
public sealed class TransitionSky : Behaviour
{
    /// <summary>Clouds with the positions of their centres in a narrow window.</summary>
    private static readonly (Picture Picture, float X, float Y, float Width)[] _clouds =
    [
        (Picture.cloud_1, 150, 240, 556), (Picture.cloud_2, 1090, 500, 440), (Picture.cloud_2, 1180, 1370, 330), (Picture.cloud_3, 90, 1450, 360),
        (Picture.cloud_3, 1040, 2010, 620), (Picture.cloud_1, 170, 2250, 520), (Picture.cloud_2, 620, 2400, 740),
    ];

    private static readonly Color _horizonColor = Color.FromHex("#F5EFDB");

    protected override void OnCreated()
    {
        // A direct gradient from blue to pink would be grey in the middle, so add a light colour between them.
        AddGradientHalf(0.5f, Color.FromHex("#BFE3F0"), _horizonColor);
        AddGradientHalf(0, _horizonColor, Color.FromHex("#F9DCC9"));
        var page = Rect.AddRect("Clouds").At(0, 0, 1242, 2688).Pin(Side.Middle);
        var clouds = Array.ConvertAll(_clouds, cloud => page.AddPicture(cloud.Picture, cloud.Width));
        page.AddWindowLayout(SpreadCloudsOverWindow);

        void SpreadCloudsOverWindow()
        {
            for (var i = 0; i < clouds.Length; i++)
            {
                var x = 621 + (_clouds[i].X - 621) * App.Camera.CanvasSize.X / 1242;
                clouds[i].Centred(x, _clouds[i].Y);
            }
        }
    }

    private void AddGradientHalf(float lowerAnchor, Color top, Color bottom)
    {
        var half = Rect.AddBox(Color.White).Fill();
        half.Gradient = new Gradient(top, bottom);
        half.Rect.AnchorMin = new(0, lowerAnchor);
        half.Rect.AnchorMax = new(1, lowerAnchor + 0.5f);
    }
}
