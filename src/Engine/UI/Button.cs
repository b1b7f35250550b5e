namespace Morvane.Engine;

public class Button : Control
{
    public event Action? Tapped;

    /// <summary>Text on the button; null if it has none.</summary>
    public Label? Label { get; set; }

    /// <summary>Whether this is the main button of its screen. Enter and Space press it unless something covers it.</summary>
    public bool IsMain
    {
        get;
        set
        {
            field = value;
            UpdateMainButtons();
        }
    }

    /// <summary>Has the same effect as a tap, even if the button is disabled.</summary>
    public void Tap() => Tapped?.Invoke();

    protected override void OnTapped() => Tapped?.Invoke();

    protected override void OnEnabled()
    {
        base.OnEnabled();
        UpdateMainButtons();
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        App.MainButtons.Remove(this);
    }

    private void UpdateMainButtons()
    {
        if (Object is null || !IsActiveAndEnabled)
            return;
        App.MainButtons.Remove(this);
        if (IsMain)
            App.MainButtons.Add(this);
    }
}
