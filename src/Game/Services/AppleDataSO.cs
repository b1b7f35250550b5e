/*
 * Keeps the details of an Apple sign-in in memory and in one file. Load fills the record that the
 * read-only properties show, and saving writes the whole record back, so load before saving or the
 * stored values are overwritten. Tokens are plain in memory and protected only in the file.
 */
using Morvane.Base;

namespace Morvane.Game;

public sealed record AppleData
{
    public string UserId { get; set; } = "";
    public string Email { get; set; } = "";
    public string IdentityToken { get; set; } = "";
    public string AuthorizationCode { get; set; } = "";
}

/// <summary>Who signed in with Apple.</summary>
public sealed class AppleDataSO
{
    public const string APPLE_DATA_FILE_NAME = "apple_data.qdrz";

    private AppleData _appleData = new();

    public string UserId => _appleData.UserId;
    public string Email => _appleData.Email;
    public string IdentityToken => _appleData.IdentityToken;
    public string AuthorizationCode => _appleData.AuthorizationCode;

    public void LoadAppleData()
    {
        // A failed read may leave null in the field, so an empty record takes its place.
        if (!Json.TryRead(SaveLoadManager.LoadFile(APPLE_DATA_FILE_NAME, "Data"), out _appleData!))
            _appleData = new AppleData();
        _appleData.IdentityToken = ProviderTokens.Read(IdentityToken);
        _appleData.AuthorizationCode = ProviderTokens.Read(AuthorizationCode);
    }

    /// <summary>
    /// The with expression copies the record, so the tokens in memory stay readable after saving.
    /// </summary>
    public void SaveAppleData() => SaveLoadManager.SaveFile(Json.Write(_appleData with
    {
        IdentityToken = ProviderTokens.Protect(IdentityToken),
        AuthorizationCode = ProviderTokens.Protect(AuthorizationCode),
    }), APPLE_DATA_FILE_NAME, "Data");

    /// <summary>Signed out; the rest is kept for the next time.</summary>
    public void RemoveUserId()
    {
        _appleData.UserId = "";
        SaveAppleData();
    }

    public void DeleteData()
    {
        SaveLoadManager.DeleteFile(APPLE_DATA_FILE_NAME, "Data");
        _appleData = new AppleData();
    }
}
