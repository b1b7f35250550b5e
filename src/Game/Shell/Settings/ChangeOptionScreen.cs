namespace Morvane.Game;

/// <summary>Base class for windows in which the player selects the value of a setting. The setting doesn't change until the player confirms.</summary>
public abstract class ChangeOptionScreen<T>(string title, params (T Value, string Text)[] options) : ScreenBase where T : struct, Enum
{
    private const float Width = 1030, RowDistance = 166;

    private readonly List<ChangeMultipleOptionSettingButtonHelper> _buttons = [];
    private T _selectedValue;

    /// <summary>Stored value of the setting.</summary>
    protected abstract T StoredValue { get; set; }

    protected override void Build(UIRect page)
    {
        var optionsEnd = 150 + options.Length * RowDistance;
        var window = page.AddWindow(Text(title), Width, optionsEnd + 262, CloseScreen);
        foreach (var (value, text) in options)
        {
            var option = window.AddOptionButton(Text(text), Width - 112, 146, () => Select(value)).At(56, 150 + _buttons.Count * RowDistance);
            _buttons.Add(option);
        }
        window.AddButton(Theme.Jade, Text("confirm_upper"), ConfirmButton, fontSize: 62).At((Width - 560) / 2, optionsEnd + 30, 560, 164);
    }

    public override void ShowScreen(bool open)
    {
        if (open)
            Select(StoredValue);
        base.ShowScreen(open);
    }

    private void Select(T value)
    {
        _selectedValue = value;
        for (var i = 0; i < options.Length; i++)
            _buttons[i].SetSelectedState(options[i].Value.Equals(value));
    }

    /// <summary>Called when the player taps the confirm button. Saves the selected value, and closes the window.</summary>
    public void ConfirmButton()
    {
        StoredValue = _selectedValue;
        CloseScreen();
    }
}
