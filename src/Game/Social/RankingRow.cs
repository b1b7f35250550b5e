using Morvane.Engine;

namespace Morvane.Game;

/// <summary>
/// A player in a ranking: place or medal, portrait and name at the left; a kind of ranking adds what it counts at the right. The
/// player's own row is mint. A tap opens the profile.
/// </summary>
public abstract class RankingRow<TItem> : ListRow<TItem>
{
    /// <summary>Where the names begin.</summary>
    protected const float NameX = 290;

    private Image _card = null!, _medal = null!;
    private Label _place = null!;
    private ProfileAvatarSetter _portrait = null!;
    private string _player = "";

    /// <summary>What all of it stands on, so that the whole row is one button.</summary>
    protected UIRect Card => _card.Rect;

    protected bool IsSelf { get; private set; }
    protected Label Name { get; private set; } = null!;

    protected override void OnCreated()
    {
        _card = Rect.AddPicture(Picture.card_white).Fill();
        _card.OnTap(Open).targetConfigs.pressEffect = E_ButtonEffects.None;
        _medal = _card.AddPicture(Picture.place_1).Centred(78, 74, 124, 124);
        _medal.KeepAspect = true;
        _place = _card.AddLabel("", Look.Heading).AutoFit(30, 58).Centred(78, 71, 116, 80);
        _place.Wrap = false;
        _portrait = _card.AddPortrait(108).Centred(208, 71);
        Name = _card.AddLabel("", Look.Text).AutoFit(32, 48).At(NameX, 0, 500, 142);
        (Name.Align, Name.Weight, Name.Wrap) = (Align.Left, Weight.Black, false);
        Build();
    }

    /// <summary>Adds what stands at the right.</summary>
    protected abstract void Build();

    /// <param name="place">From 1; the 101st of a hundred stands somewhere below.</param>
    protected void ShowPlayer(int place, bool isSelf, string name, int avatar, string userId, int crown)
    {
        (IsSelf, _player) = (isSelf, userId);
        _card.Show(isSelf ? Picture.card_mint : Picture.card_white);
        _medal.Show(place is >= 1 and <= 3 ? Picture.Find($"place_{place}") : null);
        _place.Text = place switch
        {
            >= 1 and <= 3 => "",
            101 => "...",
            _ => Notation.SpacedNumber(place),
        };
        Name.Text = Markup.Escape(name);
        _portrait.SetAvatar(isSelf, avatar, userId, "", crown);
    }

    protected virtual void Open() => Profiles.Open(IsSelf, _player);
}
