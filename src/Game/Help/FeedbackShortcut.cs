namespace GinRummy.Game;

/// <summary>The player wants to tell us what they think.</summary>
sealed record GiveFeedbackAction : Action;

/// <summary>Leads from home to customer service, as long as the server wants to hear from players.</summary>
sealed class FeedbackShortcut : IHomeShortcut
{
    const string Feature = "FeedbackButton";

    public string Name => "Feedback";

    public HomeItem? Find(AppState state) => state.featureFlags?.Contains(Feature) == true
        ? new("Letter", "home.shortcuts.feedback.label", "home.shortcuts.feedback.note", new GiveFeedbackAction())
        {
            Tracked = "open_feedback",
        }
        : null;
}

sealed class GiveFeedbackCommand(IEventStreamDispatcher events) : ICommand<GiveFeedbackAction>
{
    public void Execute(AppState state, GiveFeedbackAction action) =>
        events.Enqueue(new OpenHelpshiftConversationAction([.. state.userProfile?.customerServiceUserCategories ?? [], "feedback button"]));
}
