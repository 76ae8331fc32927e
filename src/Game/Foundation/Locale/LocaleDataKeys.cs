namespace GinRummy.Game;

/// <summary>
/// The ids of the values that features store for texts. A text shows a value with {id}, or chooses its wording by it. {0} and {1} stand for
/// the name of an item, a destination, or anything else of which there are several. Each feature declares its own beside its code.
/// </summary>
static partial class LocaleDataKeys;
