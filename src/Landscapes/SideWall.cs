namespace Morvane.Landscapes;

/// <summary>
/// Position and size of a rock wall on the left or right side of a picture. Distances count from that side, so the same code draws both walls.
/// </summary>
/// <param name="PictureWidth">Width of the whole picture.</param>
/// <param name="Side">-1 for the left side, or 1 for the right one.</param>
/// <param name="Width">Approximate distance between the side of the picture and the edge of the wall.</param>
/// <param name="Top">y coordinate of the top.</param>
/// <param name="Bottom">y coordinate of the foot.</param>
internal readonly record struct SideWall(double PictureWidth, int Side, double Width, double Top, double Bottom)
{
    /// <summary>Returns the x coordinate at the given distance from the side of the picture. Negative distances are outside the picture.</summary>
    public double GetX(double distanceFromSide) => Side < 0 ? distanceFromSide : PictureWidth - distanceFromSide;

    /// <summary>
    /// Returns the position of a point that is given in multiples of the wall's width and height. (0, 0) is the top of the wall at the side of the
    /// picture, and (1, 1) is the foot of the wall's edge.
    /// </summary>
    public Point GetPoint(double partOfWidth, double partOfHeight) => new(GetX(Width * partOfWidth), Top + (Bottom - Top) * partOfHeight);
}
