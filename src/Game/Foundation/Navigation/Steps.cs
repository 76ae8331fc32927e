namespace GinRummy.Game;

/// <summary>
/// Something that another feature has for players on their way through a screen: a lesson or a question. Features bind theirs as transient,
/// so that they can use the screen's own services.
/// </summary>
/// <typeparam name="TStep">All that there is on the way, in this order.</typeparam>
interface IStep<TStep> where TStep : struct, Enum
{
    TStep Place { get; }

    /// <summary>Whether the player will have something to learn or to answer.</summary>
    bool Asks(AppState state);

    /// <summary>Completes when the player can go on, which may be at once.</summary>
    Task Show(AppState state);
}
