/*
 * Holds the details of a Google sign-in and stores them in one file. Loading replaces the record
 * behind the read-only properties, and each save writes that whole record, so load first to keep
 * what is stored. The two tokens are protected on their way to the file and made readable again on
 * loading.
 */
using Morvane.Base;

namespace Morvane.Game;

public sealed record GoogleData
{
    public string UserId { get; set; } = "";
    public string Email { get; set; } = "";
    public string IdToken { get; set; } = "";
    public string AuthCode { get; set; } = "";
}

/// <summary>Who signed in with Google.</summary>
public sealed class GoogleDataSO
{
    public const string GOOGLE_DATA_FILE_NAME = "google_data.qdrz";

    private GoogleData _googleData = new();

    public string UserId => _googleData.UserId;
    public string Email => _googleData.Email;
    public string IdToken => _googleData.IdToken;
    public string AuthCode => _googleData.AuthCode;

    public void LoadGoogleData()
    {
        // Without a readable file the record starts empty, so the properties give empty texts
        // instead of failing.
        if (!Json.TryRead(SaveLoadManager.LoadFile(GOOGLE_DATA_FILE_NAME, "Data"), out _googleData!))
            _googleData = new GoogleData();
        _googleData.IdToken = ProviderTokens.Read(IdToken);
        _googleData.AuthCode = ProviderTokens.Read(AuthCode);
    }

    /// <summary>
    /// Protects the tokens in a copy, as the record in memory must keep them readable.
    /// </summary>
    public void SaveGoogleData() => SaveLoadManager.SaveFile(Json.Write(_googleData with
    {
        IdToken = ProviderTokens.Protect(IdToken),
        AuthCode = ProviderTokens.Protect(AuthCode),
    }), GOOGLE_DATA_FILE_NAME, "Data");

    /// <summary>Signed out; the rest is kept for the next time.</summary>
    public void RemoveUserId()
    {
        _googleData.UserId = "";
        SaveGoogleData();
    }

    public void DeleteData()
    {
        SaveLoadManager.DeleteFile(GOOGLE_DATA_FILE_NAME, "Data");
        _googleData = new GoogleData();
    }
}
