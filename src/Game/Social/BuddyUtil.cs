namespace GinRummy.Game;

static class BuddyUtil
{
    /// <summary>New friends come first, then all by name.</summary>
    public static int NewFirstComparator(BuddyUserProfile x, BuddyUserProfile y) =>
        x.isNew != y.isNew ? (x.isNew ? -1 : 1) : string.CompareOrdinal(x.profile?.name, y.profile?.name);
}
