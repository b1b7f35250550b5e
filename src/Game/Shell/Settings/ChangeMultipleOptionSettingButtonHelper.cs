namespace Morvane.Game;

/// <summary>Button for one of several values of a setting. The button of the selected value is blue and has a check mark.</summary>
public sealed class ChangeMultipleOptionSettingButtonHelper : Behaviour
{
    public required Label buttonLabel { get; init; }
    public required UIRect checkMark { get; init; }

    public void SetSelectedState(bool p_selected)
    {
        Object.GetBehaviour<Image>()!.Show(p_selected ? Theme.Blue.RowButtonPicture : Picture.card_sand);
        buttonLabel.StyleForColor(p_selected ? Theme.Blue : Theme.Stone, 54);
        buttonLabel.Style = buttonLabel.Style with { MinSingleLineScale = 0.6f };
        if (!p_selected)
        {
            buttonLabel.Weight = FontWeight.Bold;
            buttonLabel.LetterSpacing = 0;
        }
        checkMark.Active = p_selected;
    }
}

public static partial class Theme
{
    /// <summary>Adds a button for one of several values of a setting.</summary>
    public static ChangeMultipleOptionSettingButtonHelper AddOptionButton(this IRect parent, string text, float width, float height, Action tapped)
    {
        var face = parent.AddPicture(Picture.card_sand).Sized(width, height).Named("Option");
        face.MakeButton(tapped);
        return face.Object.Add(new ChangeMultipleOptionSettingButtonHelper
        {
            buttonLabel = face.AddLabel(text).Fill(new Edges(130, 0, 130, 0.07f * height)),
            checkMark = face.AddPicture(Picture.selected).Centred(width - 73, 0.46f * height).Rect,
        });
    }
}
