namespace Morvane.Engine;

/// <summary>Does something when it is tapped.</summary>
public class Button : Control
{
    public event Action? Tapped;

    /// <summary>What is written on it, if it was built with a text.</summary>
    public Label? Label { get; set; }

    /// <summary>What its screen is about: Enter and Space press it while nothing lies over it.</summary>
    public bool IsMain
    {
        get;
        set
        {
            field = value;
            ListAsMain();
        }
    }

    /// <summary>Does what a tap does, also while a player can't tap it.</summary>
    public void Tap() => Tapped?.Invoke();

    protected override void Use() => Tapped?.Invoke();

    protected override void OnEnabled()
    {
        base.OnEnabled();
        ListAsMain();
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        App.MainButtons.Remove(this);
    }

    private void ListAsMain()
    {
        if (Object is null || !Running)
            return;
        App.MainButtons.Remove(this);
        if (IsMain)
            App.MainButtons.Add(this);
    }
}
