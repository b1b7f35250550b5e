using System.Numerics;

namespace Morvane.Game;

/// <summary>Pile of coins with their number, above the piggy bank. During the introduction, the coins fly into the piggy bank.</summary>
internal sealed class PiggyBankCoinPile
{
    private readonly Label _amountLabel;

    public UIRect Rect { get; }

    /// <summary>Fades the whole pile.</summary>
    public CanvasGroup Group { get; }

    /// <summary>Picture of the coins, without their number.</summary>
    public UIRect Coins { get; }

    public PiggyBankCoinPile(UIRect page)
    {
        Rect = page.AddRect("Pile").At(0, 200, 1242, 300);
        Group = Rect.Add<CanvasGroup>();
        Coins = Rect.AddPicture(Picture.coins_2, 320).Centred(470, 160).Rect;
        _amountLabel = Rect.AddLabel("", Theme.StyleTitle).With(PiggyBankScreen.StyleLabel).At(630, 70, 420, 130);
        _amountLabel.FontSize = 112;
        _amountLabel.Align = Align.Left;
    }

    /// <summary>Prepares the introduction. The pile is invisibly small at first, so that an animation can let it grow.</summary>
    public void Reset(int coins)
    {
        Group.Alpha = 1;
        ShowAmount(coins);
        Rect.LocalScale = Vector2.Zero;
    }

    public void ShowAmount(int coins) => _amountLabel.Text = $"+ {Notation.SpacedNumber(coins)}";
}
