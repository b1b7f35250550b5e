namespace Morvane.Game;

/// <summary>Sets the text of the <see cref="Label"/> on the same object to the translation of <see cref="localizationKey"/>.</summary>
public sealed class LocalizeString : Behaviour
{
    public string localizationKey { get; set; } = "";
    public Label localizedTextComponent { get; private set; } = null!;

    protected override void OnCreated()
    {
        localizedTextComponent = Object.GetBehaviour<Label>()!;
        LocalizeText();
    }

    public void LocalizeText()
    {
        if (localizationKey.Length > 0)
            localizedTextComponent.Text = Text(localizationKey);
        else
            Log.Warning($"{Object.Name} has no key for its text");
    }

    protected override void OnEnabled() => Listen(LocalizationManager.OnLocalizedStringUpdate, UpdateText);

    /// <summary>Redraws the label with the current fonts after a language has been loaded. Doesn't translate the text again.</summary>
    public void UpdateText() => localizedTextComponent.Refresh();
}

public static class LocalizationExtensions
{
    /// <summary>Sets a label's text to the translation of a key.</summary>
    public static Label Localize(this Label label, string key)
    {
        label.Object.Add(new LocalizeString { localizationKey = key });
        return label;
    }
}
