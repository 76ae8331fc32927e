namespace GinRummy.Game;

/// <summary>The clubs have been read anew, perhaps because somebody else has done something.</summary>
sealed record ClubsChangedAction : Action;

/// <summary>Keeps a screen about clubs current.</summary>
sealed class ClubsFollower(ClubsService clubs, DispatcherConfig screen) : IInitializable, IDisposable
{
    public void Initialize() => clubs.onClubsUpdatedSuccess.AddListener(Tell);
    public void Dispose() => clubs.onClubsUpdatedSuccess.RemoveListener(Tell);

    void Tell() => screen.Enqueue(new ClubsChangedAction());
}
