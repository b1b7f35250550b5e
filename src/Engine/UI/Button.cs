namespace Morvane.Engine;

public class Button : Control
{
    public event Action? Tapped;

    /// <summary>Text on the button; null if the button has no text.</summary>
    public Label? Label { get; set; }

    /// <summary>Whether this is the main button of its screen. Enter and Space press the button unless something covers it.</summary>
    public bool IsMain
    {
        get;
        set
        {
            field = value;
            AddToOrRemoveFromMainButtons();
        }
    }

    /// <summary>Raises <see cref="Tapped"/>, even if the button is disabled.</summary>
    public void Tap() => Tapped?.Invoke();

    protected override void OnTapped() => Tapped?.Invoke();

    protected override void OnEnabled()
    {
        base.OnEnabled();
        AddToOrRemoveFromMainButtons();
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        App.MainButtons.Remove(this);
    }

    /// <summary>Adds the button to the app's list of main buttons, or removes it from there.</summary>
    private void AddToOrRemoveFromMainButtons()
    {
        if (Object is null || !IsActiveAndEnabled)
            return;
        App.MainButtons.Remove(this);
        if (IsMain)
            App.MainButtons.Add(this);
    }
}
