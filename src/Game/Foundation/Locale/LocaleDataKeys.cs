namespace GinRummy.Game;

/// <summary>
/// The ids of the values that features store for texts. A text shows one with {id}, and chooses by it. {0} and {1} stand for the name of an
/// item, a destination, or something else that exists several times. Each feature declares its own beside its code.
/// </summary>
static partial class LocaleDataKeys;
