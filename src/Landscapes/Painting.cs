using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>A picture to be painted, and what distinguishes it from other pictures of the same kind of landscape.</summary>
/// <param name="Canvas">Must be scaled so that it is <paramref name="Width"/> units wide and <see cref="Painter.Height"/> units high.</param>
/// <param name="Width"><see cref="Painter.PortraitWidth"/> or <see cref="Painter.WidePictureWidth"/>.</param>
/// <param name="Light">Light of the chapter.</param>
/// <param name="ChapterSeed">Random seed of the chapter. Pictures of the same kind in a chapter get the same colours from it.</param>
/// <param name="PictureSeed">Random seed of this picture alone.</param>
/// <param name="IndexAmongSameKind">
/// Index of this picture among those of the same kind in the chapter. If the kind has several motifs, the index determines which one is shown, so that
/// each of these pictures shows a different one.
/// </param>
internal sealed record Painting(SKCanvas Canvas, double Width, Light Light, int ChapterSeed, int PictureSeed, int IndexAmongSameKind);
