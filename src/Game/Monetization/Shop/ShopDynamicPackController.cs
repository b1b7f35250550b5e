/*
 * Draws the card of an offer or holiday pack in layers, from the frame and tinted ground up to the
 * contents. OnCreated branches to BuildPiggyBank or BuildOffer, and both end in BuildContents,
 * which places the items and the price button. The base class supplies the style, the sorted items
 * and the purchase.
 */
using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Card of a limited offer or holiday pack, in the colours of that pack.</summary>
/// <param name="ended">Called when the offer ends, to remove the card. If null, the card stays.</param>
public sealed class ShopDynamicPackController(DynamicPackData pack, Action<DynamicPackData>? ended) : ShopPackController(pack)
{
    protected override void OnCreated()
    {
        var size = Rect.Size;
        // Starts 14 lower than the white box of the same height, so a dark strip of 14 stays
        // visible as the card's lower edge.
        Rect.AddBox(PackStyle.DarkColor, 56).At(0, 14, size.X, size.Y - 14);
        Rect.AddBox(PackStyle.IsGolden ? Color.FromHex("#FFDF85") : Color.White, 56).At(0, 0, size.X, size.Y - 14);
        var ground = PackStyle.AddBackground(Rect, 50).At(7, 7, size.X - 14, size.Y - 28);
        // Lies 50 below the middle, because the title and countdown take up the top: a card 700
        // high gives 400.
        var centreY = size.Y / 2 + 50;
        PackStyle.AddLight(ground, new Vector2(293, centreY), 1300);
        if (pack.shopItemType == E_ShopItemType.dynamic_piggy_bank)
            BuildPiggyBank();
        else
            BuildOffer(centreY);
    }

    private void BuildPiggyBank()
    {
        PackStyle.AddContentsPicture(Rect, new Vector2(490, 430)).Centred(300, 252);
        AddTitle(fontSize: 80).Centred(854, 82, 560, 110).AutoFit(44, 80);
        BuildContents(y: 150, height: 172);
    }

    /// <param name="centreY">Vertical centre of the light behind the picture.</param>
    private void BuildOffer(float centreY)
    {
        if (pack.shopItemType == E_ShopItemType.dynamic_starter_pack)
        {
            PackStyle.AddContentsPicture(Rect, new Vector2(510, 380)).Centred(300, centreY - 24);
            Rect.AddSaleRibbon(Text("extra_value_upper"), 460).Centred(300, Rect.Size.Y - 88);
        }
        else
            PackStyle.AddContentsPicture(Rect, new Vector2(510, 440)).Centred(300, centreY + 30);
        AddTitle(fontSize: 88).Centred(581, 65, 1060, 116).AutoFit(50, 88);
        // The shop passes RemoveOffer here, which takes the pack off its list and rebuilds the
        // cards while the shop is open.
        Rect.AddOfferCountdown(pack, () => ended?.Invoke(pack)).Rect.Centred(581, 166);
        BuildContents(y: 212, height: Items.Count == 1 ? 196 : 296);
    }

    private Label AddTitle(float fontSize)
    {
        var title = Rect.AddLabel(TitleText);
        title.FontSize = fontSize;
        // Needs the font size set first, because the outline is 0.13 of it: 88 gives about 11.4.
        PackStyle.StyleTitle(title);
        return title;
    }

    /// <summary>Adds a dark field with the contents of the pack, and the button with the price below it.</summary>
    private void BuildContents(float y, float height)
    {
        var field = Rect.AddBox(PackStyle.DarkColor.WithAlpha(0.55f), 40).At(580, y, 548, height);
        switch (Items)
        {
            // Half the field's height centres the row: 98 in an offer, 86 in the piggy bank.
            case [var alone]:
                AddLargeItemWithAmount(field, alone, new Vector2(274, height / 2), 110, Color.White);
                break;
            case [var first, var second]:
                AddLargeItemWithAmount(field, first, new Vector2(274, 80), 100, Color.White);
                field.AddBox(Color.White.WithAlpha(0.35f)).At(40, 158, 468, 3);
                // Checking the second item is enough, since Items is sorted and the type none
                // comes last in the display order.
                if (IsAdRemoval(second))
                    field.AddLabel(Text("no_ads_anymore_message"), Theme.StyleHeading).Centred(274, 228, 500, 90).AutoFit(34, 60).Color = Color.White;
                else
                    AddLargeItemWithAmount(field, second, new Vector2(274, 226), 80, Color.White);
                break;
            default:
                AddLargeItemWithAmount(field, Items[0], new Vector2(274, 76), 92, Color.White);
                // Four positions follow the large first item, so at most five items are shown.
                AddItemIconsWithAmounts(field, Items.Skip(1), 182, [80, 210, 340, 468], Color.White);
                break;
        }
        // Shares the field's centre, 580 + 274 = 604 + 250 = 854. With one item in an offer, the
        // button starts at 212 + 196 + 18 = 426.
        AddPriceButton(604, y + height + 18, 500, Items.Count == 1 ? 140 : 132).ExtendTapArea(Rect);
    }
}
