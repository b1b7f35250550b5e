namespace Morvane.Player;

// Requests of features that are still to come. Their places among the others are fixed already.

public sealed class AnnouncementsAPI : APIModule;
