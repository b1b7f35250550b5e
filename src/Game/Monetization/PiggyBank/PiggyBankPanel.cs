using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Explains the piggy bank and, once it is half full, has the button to buy its coins.</summary>
internal sealed class PiggyBankPanel
{
    private const float Left = 106, Width = 1030;

    private readonly Label _title, _content;
    private float _heightWithPrice;

    public UIRect Rect { get; }

    /// <summary>Fades the whole panel.</summary>
    public CanvasGroup Group { get; }

    /// <summary>Button with the price. Invisibly small after <see cref="Show"/>, so that an animation can let it grow.</summary>
    public Button BuyButton { get; }

    public PiggyBankPanel(UIRect page, Action buy, Action close)
    {
        Rect = page.AddPanel().Rect;
        Group = Rect.Add<CanvasGroup>();
        _title = Rect.AddRibbon("").At(135, -72, 760, 150).Label;
        Rect.AddCloseButton(close).Centred(996, 34);
        _content = Rect.AddLabel("", Theme.StyleText);
        _content.FontSize = 52;
        BuyButton = Rect.AddButton(Theme.Jade, "", buy, fontSize: 112).Sized(700, 204).Named("Buy");
    }

    public void Show(PiggyBankState state)
    {
        Rect.Active = true;
        Group.Alpha = 1;
        var (title, content) = state switch
        {
            PiggyBankState.intro => ("you_received_piggy_bank", "piggy_bank_receive_content"),
            PiggyBankState.readyToSave => ("ready_to_save", "piggy_bank_receive_content"),
            PiggyBankState.filling => ("filling_up", "piggy_bank_filling_content"),
            PiggyBankState.readyToBuy => ("good_work", "piggy_bank_ready_content"),
            _ => ("maxed_out", "piggy_bank_full_content"),
        };
        _title.Text = Text(title);
        _content.Text = Text(content);
        var textHeight = _content.WrapEvenly(880).Measure().Y;
        const float Top = 146, Gap = 48;
        _content.Centred(515, Top + textHeight / 2);
        BuyButton.At(165, Top + textHeight + Gap);
        BuyButton.Label!.Text = IAPManager.Instance.GetProductPrice(E_ShopItemType.dynamic_piggy_bank);
        BuyButton.Object.LocalScale = Vector2.Zero;

        _heightWithPrice = Top + textHeight + Gap + BuyButton.Rect.Height + 54;
        var heightWithoutPrice = Top + textHeight + 84;
        var hasPrice = state is PiggyBankState.intro or >= PiggyBankState.readyToBuy;
        BuyButton.Object.Active = hasPrice;
        if (!hasPrice)
            Rect.At(Left, 1620, Width, heightWithoutPrice);
        else
            // The introduction begins without the price. ExpandForPrice makes space for it later.
            Rect.At(Left, 1560, Width, state == PiggyBankState.intro ? heightWithoutPrice : _heightWithPrice);
    }

    /// <summary>Makes the panel taller, so that there is space for the price.</summary>
    public Tween<float> ExpandForPrice() =>
        Rect.App.Tweens.AnimateValue(Rect.Height, _heightWithPrice, 0.25f, height => Rect.Sized(0, height)).SetEase(Ease.OutSine);
}
