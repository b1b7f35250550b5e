/*
 * Takes a screenshot of each simple dialog and joins them into one sheet, to show whether the
 * longest translation fits. Draw loads a bare scene, fills in sample data, measures every text in
 * every language, then shows each dialog in the language found. Language and screen size are
 * shared state, which Draw changes and sets back at the end; the sample data stays.
 */
using System.Numerics;
using Morvane.Rules;
using SkiaSharp;

namespace Morvane.Game.DevTools;

/// <summary>Draws all message boxes on a single picture, each in the language with the longest text.</summary>
public static class DialogSheet
{
    /// <summary>
    /// W is among the widest letters in most fonts, so the name takes up much room.
    /// </summary>
    private const string LongSampleName = "WWWWWWWWWWWWWWW";

    public static SKImage Draw(Pilot pilot)
    {
        var previousLanguage = LocalizationManager.currentLanguageType;
        var previousScreenSize = pilot.App.Camera.ScreenSize;
        pilot.App.Scenes.Register("Dialogs", static scene => scene.AddMasterCanvas());
        pilot.App.Scenes.Load("Dialogs");
        // Comes before the measuring, so that placeholders count with their long values.
        FillSampleData();
        pilot.Resize(new Vector2(480, 1040));
        var sheet = new ContactSheet(columns: 6);
        var longestTexts = FindLongestTexts(pilot.App.Fonts);
        foreach (var type in Enum.GetValues<E_SimpleDialogType>())
        {
            SetLanguage(longestTexts[type].Language);
            PopUpsManager.Instance!.ShowSimpleDialog(type);
            pilot.Wait(0.3f);
            // Keeps the middle 400 rows: in a picture 1040 high, those from 320 to 720.
            sheet.Add(pilot.TakeScreenshot(), visibleHeight: 400);
        }
        pilot.Resize(previousScreenSize);
        SetLanguage(previousLanguage);
        return sheet.Draw();
    }

    /// <summary>
    /// Every type needs a text wider than 0 in some language, since a type without an entry makes
    /// the lookup in Draw throw. On a tie the earlier language stays.
    /// </summary>
    private static Dictionary<E_SimpleDialogType, (float Length, E_GameLanguage Language)> FindLongestTexts(Fonts fonts)
    {
        var longestTexts = new Dictionary<E_SimpleDialogType, (float Length, E_GameLanguage Language)>();
        foreach (var language in Enum.GetValues<E_GameLanguage>())
        {
            SetLanguage(language);
            foreach (var type in Enum.GetValues<E_SimpleDialogType>())
            {
                var length = fonts.Measure(DialogTable.GetText(type), new TextStyle()).X;
                if (length > longestTexts.GetValueOrDefault(type).Length)
                    longestTexts[type] = (length, language);
            }
        }
        return longestTexts;
    }

    /// <summary>
    /// The language is set before the loading starts. Callers measure or show texts right
    /// afterwards, so they rely on the new texts being there when Run returns.
    /// </summary>
    internal static void SetLanguage(E_GameLanguage language)
    {
        LocalizationManager.currentLanguageType = language;
        MorvaneGame.App.Tasks.Run(LocalizationManager.C_LoadLanguageJsonData());
    }

    /// <summary>Sets long names and numbers for the placeholders in the messages.</summary>
    private static void FillSampleData()
    {
        Profile.otherPlayerProfileData = new PlayerProfileData { playerName = LongSampleName };
        Club.clubProfileRequestedData.name = LongSampleName;
        Club.EarliestRejoinTime = LocalTime.GetTimeFromNow(23.5 * 60 * 60);
        Accounts.CurrentProvider = E_AccountConnectProvider.Facebook;
        Accounts.AccountToDisconnect = E_AccountConnectProvider.Facebook;
        Gameplay.SelectedBoosterToBeConfirmed = E_BoosterName.magic_wand;
        for (var i = 0; i < 12; i++)
            InviteFriends.InvitedFriendsRewards.Add(new InvitedFriendReward($"{i}", E_FriendReward.reached_level_12));
        Inventory.Inventory.zenSilver = 9999;
        Tilesets.TilesetToPurchasePrice = 10000;
        PremiumAvatars.AvatarToPurchasePrice = 10000;
    }
}
