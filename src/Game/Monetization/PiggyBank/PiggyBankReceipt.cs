using System.Numerics;

namespace Morvane.Game;

/// <summary>Elements that appear one after the other when the player has bought the coins in the piggy bank.</summary>
internal sealed class PiggyBankReceipt
{
    /// <summary>Tells the player that the piggy bank is open.</summary>
    public Label OpenedLabel { get; }

    /// <summary>Picture of the bought coins.</summary>
    public UIRect Coins { get; }

    /// <summary>Tells the player how many coins they have received.</summary>
    public Label AmountLabel { get; }

    public PiggyBankReceipt(UIRect page, float centreX)
    {
        OpenedLabel = page.AddLabel(Text("piggy_bank_opened"), Theme.StyleTitle).With(PiggyBankScreen.StyleLabel).Centred(centreX, 760, 1160, 160)
            .AutoFit(60, 110);
        Coins = page.AddRect("Chest").Centred(centreX, 1340, 10, 10);
        Coins.AddPicture(Picture.coins_5, 840).Centred(5, 5);
        AmountLabel = page.AddLabel("", Theme.StyleTitle).With(PiggyBankScreen.StyleLabel).Centred(centreX, 1764, 1120, 130).AutoFit(50, 84);
    }

    /// <summary>Makes all elements invisibly small, so that animations can let them grow.</summary>
    public void Hide()
    {
        OpenedLabel.Rect.LocalScale = Vector2.Zero;
        Coins.LocalScale = Vector2.Zero;
        AmountLabel.Rect.LocalScale = Vector2.Zero;
    }
}
