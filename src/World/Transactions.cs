using Morvane.World.Storage;

namespace Morvane.World;

/// <summary>
/// Runs all work of the server as transactions. A transaction changes the data file and players in memory, and queues messages. If it fails, all of this
/// is undone. Messages are only sent once the changes are saved, see <see cref="Commit"/>.
/// </summary>
internal sealed class Transactions(DataFile file, LoadedPlayers players, OutgoingMessages messages, Action<Exception> reportError)
{
    /// <summary>Runs work as a transaction.</summary>
    /// <returns>The error; null if the work succeeded.</returns>
    public Exception? Run(Action work)
    {
        var previousMessageCount = messages.Count;
        try
        {
            file.SetSavepoint();
            work();
            players.SaveChanges();
            file.ReleaseSavepoint();
            return null;
        }
        catch (Exception error)
        {
            if (file.TryRollBackToSavepoint())
                messages.Withdraw(previousMessageCount);
            else
                HandleLostChanges();
            players.DiscardChanges();
            reportError(error);
            return error;
        }
        finally
        {
            players.ReleaseOfflinePlayers();
        }
    }

    /// <summary>Saves the changes of all transactions since the last call.</summary>
    /// <returns>The messages that can be sent now.</returns>
    public List<(Session To, string Message)> Commit()
    {
        try
        {
            file.Commit();
        }
        catch
        {
            // If there is still something to commit, the next call tries again, and then returns the messages.
            if (!file.NeedsCommit)
                HandleLostChanges();
            throw;
        }
        return messages.TakeAll();
    }

    /// <summary>
    /// Called when the changes since the last commit were lost. Closes all connections that wait for a response, so that their games repeat the requests.
    /// </summary>
    private void HandleLostChanges()
    {
        players.Clear();
        messages.CloseRecipients();
    }
}
