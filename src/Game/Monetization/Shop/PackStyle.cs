using System.Numerics;
using Morvane.Rules;
using static Morvane.Rules.E_ShopItemType;

namespace Morvane.Game;

/// <summary>Appearance of a pack in the shop and in offers.</summary>
/// <param name="Picture">Picture of the contents.</param>
/// <param name="TopColor">Upper colour of the background.</param>
/// <param name="BottomColor">Lower colour of the background.</param>
/// <param name="DarkColor">Colour of edges, outlines and dark fields.</param>
internal sealed record PackStyle(Picture Picture, Color TopColor, Color BottomColor, Color DarkColor)
{
    private static readonly Color _violet = Color.FromHex("#452C69"), _paper = Color.FromHex("#DDF0F5"), _pool = Color.FromHex("#B5DCE6");

    /// <summary>Styles of the holiday packs, by the name of the holiday. The elements have the same meaning as the properties of this class.</summary>
    private static readonly Dictionary<string, (int GradientSourceChapter, string TextColor, string HolidayPictureName)> _holidayStyles = new()
    {
        ["black_friday"] = (0, "#FFFFFF", "black_friday"),
        ["cyber_monday"] = (48, "#B6FEFF", "cyber_monday"),
        ["labor_day"] = (113, "#FFFFFF", ""),
        ["blue_monday"] = (102, "#B6FEFF", ""),
        ["halloween"] = (9, "#FF6D00", "halloween"),
        ["christmas"] = (44, "#FF0000", "christmas"),
        ["new_year"] = (44, "#00FF70", "new_year"),
        ["easter"] = (74, "#FFFFFF", "easter"),
        ["april_fools"] = (51, "#FFFFFF", ""),
        ["thanksgiving"] = (8, "#FFFFFF", ""),
        ["st_patricks"] = (96, "#00FF00", "saint_patrick"),
        ["earth_day"] = (69, "#A0FAFF", "earth_day"),
        ["valentine"] = (12, "#FFC5E2", "valentine"),
        ["independence"] = (56, "#FFFFFF", ""),
    };

    /// <summary>Percentage on the ribbon of the card: extra contents for the same money, compared to the smallest pack. 0 for no ribbon.</summary>
    public int ExtraPercentage { get; init; }

    public Color TextColor { get; init; } = Color.White;

    /// <summary>True for tournament packs, which have dark and golden colours.</summary>
    public bool IsGolden { get; init; }

    /// <summary>Chapter whose colours form the background of a holiday pack; 0 for none.</summary>
    public int GradientSourceChapter { get; init; }

    /// <summary>Name of the holiday's picture, which is loaded when it is needed. Empty if there is none.</summary>
    public string HolidayPictureName { get; init; } = "";

    public static PackStyle ForPack(E_ShopItemType type)
    {
        if (PackContents.IsHolidayPack(type))
            return CreateHolidayStyle(ShopDataSO.GetItemTranslationKey(type)["holiday_".Length..]);
        // Index of the pack's size: 0, 1 or 2.
        var size = PackContents.GetSizeIndex(type);
        return type switch
        {
            pack_super => Calm(Picture.basket_1),
            pack_mega => Calm(Picture.basket_2, 10),
            pack_brilliant => Calm(Picture.basket_3, 25),
            pack_ultimate => Calm(Picture.basket_4, 50),
            pack_thunder_s => Calm(Picture.bolts_1),
            pack_thunder_l => Calm(Picture.bolts_2, 25),
            pack_thunder_xl => Calm(Picture.bolts_3, 50),
            pack_remove_ads => Calm(Picture.remove_ads),
            pack_coins_240 => Coins(Picture.coins_1),
            pack_coins_720 => Coins(Picture.coins_3),
            pack_coins_1340 => Coins(Picture.coins_4),
            pack_coins_2940 => Coins(Picture.coins_5),
            pack_coins_6240 => Coins(Picture.coins_cart),
            pack_coins_13340 => Coins(Picture.coins_6),
            dynamic_starter_pack => Lavender(Picture.pack_starter),
            dynamic_remove_ads => Lavender(Picture.remove_ads),
            dynamic_piggy_bank => new(Picture.piggy_half, Color.FromHex("#FFD3D8"), Color.FromHex("#F29CAC"), Color.FromHex("#A84A66")),
            >= dynamic_undo and <= dynamic_undo_xl => Sky(Picture.undos),
            >= dynamic_thunder and <= dynamic_thunder_xl => Sky(size == 2 ? Picture.bolts_3 : Picture.bolts_2),
            >= dynamic_wands and <= dynamic_wands_xl => Lavender(Picture.wands),
            >= dynamic_shuffle and <= dynamic_shuffle_xl => Sun(Picture.shuffles),
            >= dynamic_coins and <= dynamic_coins_xl => Sun(size switch { 0 => Picture.coins_4, 1 => Picture.coins_5, _ => Picture.coins_6 }),
            >= dynamic_combi_deal and <= dynamic_combi_deal_xl =>
                Leaf(size switch { 0 => Picture.pack_combi_s, 1 => Picture.pack_combi_m, _ => Picture.pack_combi_l }),
            zen_a or zen_b or zen_c => Lavender(Picture.zen_pass),
            >= tournament_thunder and <= tournament_thunder_xl =>
                new(Picture.bolts_3, Color.FromHex("#6A6076"), Color.FromHex("#26202E"), Color.FromHex("#241A33"))
                { IsGolden = true, TextColor = Color.FromHex("#FFD35A") },
            _ => Lavender(Picture.gift_lavender_closed),
        };

        PackStyle Calm(Picture picture, int extra = 0) => new(picture, _paper, _pool, _violet) { ExtraPercentage = extra };
        PackStyle Coins(Picture picture) => new(picture, Color.FromHex("#FFE9A8"), Color.FromHex("#FFC95C"), _violet);
        PackStyle Lavender(Picture picture) => new(picture, Color.FromHex("#B99BE6"), Color.FromHex("#6B4BA3"), _violet);
        PackStyle Sky(Picture picture) => new(picture, Color.FromHex("#8FD3EE"), Color.FromHex("#479FD0"), Color.FromHex("#22709C"));
        PackStyle Sun(Picture picture) => new(picture, Color.FromHex("#FFE08C"), Color.FromHex("#F5A92F"), Color.FromHex("#A65A12"));
        PackStyle Leaf(Picture picture) => new(picture, Color.FromHex("#A3E0C0"), Color.FromHex("#45B088"), Color.FromHex("#1F7F60"));
    }

    private static PackStyle CreateHolidayStyle(string name)
    {
        var (chapter, textColor, pictureName) = _holidayStyles[name];
        var darkColor = Color.FromHex(chapter == 0 ? "#1C1C1C" : "#3A2552");
        return new PackStyle(Picture.pack_combi_l, TopColor: Color.FromHex("#8C8C8C"), BottomColor: Color.FromHex("#3C3C3C"), darkColor)
        {
            GradientSourceChapter = chapter,
            TextColor = Color.FromHex(textColor),
            HolidayPictureName = pictureName,
        };
    }

    /// <summary>Styles the title of the pack. Light letters get a dark outline. In holiday packs, darker letters get a pale one.</summary>
    public void StyleTitle(Label label)
    {
        // Weight the channels by their perceived brightness: green looks brighter than red, and red brighter than blue.
        var brightness = 0.3f * TextColor.R + 0.59f * TextColor.G + 0.11f * TextColor.B;
        var needsPaleOutline = GradientSourceChapter > 0 && brightness < 0.57f;
        var outlineColor = needsPaleOutline ? Color.FromHex("#FFF8EA") : DarkColor;
        label.Weight = FontWeight.Black;
        label.Color = TextColor;
        label.WordWrap = false;
        label.Outline = new Outline(outlineColor, 0.13f * label.FontSize);
        label.Shadow = needsPaleOutline ? new Shadow(_violet, new Vector2(0, -7)) : null;
    }

    /// <summary>Adds the background in the colours of the pack.</summary>
    public UIRect AddBackground(IRect parent, float cornerRadius)
    {
        var background = parent.Rect.AddRect("Ground");
        background.Add(new Mask { CornerRadius = cornerRadius });
        var colors = background.AddBox(Color.White).Fill();
        if (GradientSourceChapter > 0)
            ContentPacksManager.Instance.LoadChapterGradientAsync(GradientSourceChapter, colors);
        else
            colors.Gradient = new Gradient(TopColor, BottomColor);
        return background;
    }

    /// <summary>Adds a soft light behind the contents, slightly tinted like the background.</summary>
    public void AddLight(IRect background, Vector2 centre, float size, bool rotates = false)
    {
        var light = GetLightColor();
        background.AddSunRays(centre, size, light, rotates);
        background.AddPicture(Picture.glow).Sized(0.65f * size, 0.65f * size).Centred(centre.X, centre.Y).Color = light.WithAlpha(0.6f);
    }

    private Color GetLightColor()
    {
        if (IsGolden)
            return TextColor;
        return GradientSourceChapter > 0 ? Color.White : Color.Lerp(TopColor, Color.White, 0.75f);
    }

    /// <summary>Adds the picture of the contents. For some holidays, this is a picture of the holiday, which appears when it has loaded.</summary>
    /// <param name="availableSize">Size into which the picture has to fit.</param>
    public Image AddContentsPicture(IRect parent, Vector2 availableSize)
    {
        if (HolidayPictureName.Length == 0)
        {
            var contents = parent.AddPicture(Picture);
            Fit(contents, Picture.Size, availableSize);
            return contents;
        }
        var holidayPicture = parent.AddImage(null).Named(HolidayPictureName);
        holidayPicture.HidesWithoutSprite = true;
        URLSpritesDatabase.Instance.LoadHolidaySprite(HolidayPictureName,
            sprite =>
            {
                holidayPicture.Sprite = sprite;
                Fit(holidayPicture, sprite.Size, availableSize);
            },
            () => Fit(holidayPicture.Show(Picture), Picture.Size, availableSize));
        return holidayPicture;
    }

    private static void Fit(Image image, Vector2 pictureSize, Vector2 availableSize)
    {
        var scale = MathF.Min(availableSize.X / pictureSize.X, availableSize.Y / pictureSize.Y);
        image.Sized(scale * pictureSize.X, scale * pictureSize.Y);
    }
}
