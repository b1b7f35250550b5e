namespace Morvane.Game;

/// <summary>Puts a text of the player's language into the label that it stands beside.</summary>
public sealed class LocalizeString : Behaviour
{
    public string localizationKey { get; set; } = "";
    public Label localizedTextComponent { get; private set; } = null!;

    protected override void OnCreated()
    {
        localizedTextComponent = Object.Get<Label>()!;
        LocalizeText();
    }

    public void LocalizeText()
    {
        if (localizationKey.Length > 0)
            localizedTextComponent.Text = Text(localizationKey);
        else
            Log.Warning($"Localize string empty at: {Object.Name}");
    }

    protected override void OnEnabled() => Hear(LocalizationManager.OnLocalizedStringUpdate, UpdateText);

    /// <summary>Draws the same text anew: there may be other typefaces now.</summary>
    public void UpdateText() => localizedTextComponent.Refresh();
}

public static class LocalizeLabel
{
    /// <summary>Gives a label its text by the text's key.</summary>
    public static Label Localize(this Label label, string key)
    {
        label.Object.Add(new LocalizeString { localizationKey = key });
        return label;
    }
}
