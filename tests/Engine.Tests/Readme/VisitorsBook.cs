/*
 * Shows a page with a list of names, an input field and a button to sign. Open puts the behaviour
 * on a new canvas page, OnCreated builds the layout, and a tap on the button runs Sign. The list
 * view is built on _names, so Sign changes that list first and then has the view reload it.
 */
using Morvane.Engine;

/// <summary>A visitors' book: write a name, and it joins the list.</summary>
public sealed class VisitorsBook : Behaviour
{
    private static readonly Color Paper = Color.FromHex("#FFF8EA"), Jade = Color.FromHex("#2FA37C"), Ink = Color.FromHex("#4B3563");
    private readonly List<string> _names = ["Mossy", "Old Willow", "Saffron Fox"];
    private ListView _nameList = null!;
    private InputField _nameField = null!;

    public static void Open(Scene scene) => scene.AddCanvas("Visitors", "UI").AddPage().Add<VisitorsBook>();

    protected override void OnCreated()
    {
        Rect.AddBox(Paper).Fill();
        Rect.AddLabel("VISITORS", ApplyTitleStyle).Centred(621, 170);
        _nameList = Rect.AddList<string, Visitor>(_names, rowHeight: 140, spacing: 16).At(60, 300, 1122, 1900).Pin(Side.All);
        var plate = Rect.AddBox(Color.White, cornerRadius: 32).At(60, 2240, 1122, 140).Pin(Side.Bottom);
        _nameField = plate.AddInput("Your name", limit: 20).Fill();
        Rect.AddButton(Jade, "SIGN", Sign).At(271, 2430, 700, 180).Pin(Side.Bottom);
    }

    private void Sign()
    {
        // The text has to be read before the next line clears the field.
        _names.Add(_nameField.Text);
        _nameField.Text = "";
        _nameList.Reload();
        _nameList.ScrollToCell(_names.Count - 1, seconds: 0.3f);
        Run(Thank());
    }

    /// <summary>
    /// Runs as a task over about 1.6 s: 0.3 s to grow, 1 s to stay and 0.3 s to fade. The label is
    /// destroyed last, or an invisible one would remain after every signing.
    /// </summary>
    private IEnumerator<Wait> Thank()
    {
        var thanks = Rect.AddLabel("Thank you!", ApplyTitleStyle).Centred(621, 1200);
        yield return Wait.For(thanks.Object.ScaleTo(1, 0.3f).From(0).SetEase(Ease.OutBack));
        yield return Wait.Seconds(1);
        yield return Wait.For(thanks.FadeTo(0, 0.3f));
        thanks.Object.Destroy();
    }

    private static void ApplyTitleStyle(Label label)
    {
        label.FontSize = 84;
        label.Weight = FontWeight.Black;
        label.Color = Ink;
    }

    private sealed class Visitor : ListRow<string>
    {
        private Label _nameLabel = null!;

        protected override void OnCreated()
        {
            Rect.AddBox(Color.White, cornerRadius: 32).Fill();
            _nameLabel = Rect.AddLabel("", color: Ink).At(40, 44);
        }

        /// <summary>
        /// Names are typed by the user, so markup in them is escaped and appears as plain text.
        /// </summary>
        public override void Show(string name) => _nameLabel.Text = Markup.Escape(name);
    }
}
