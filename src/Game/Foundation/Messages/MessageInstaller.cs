namespace GinRummy.Game;

static class MessageInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Screen<GenericMessagePopup>(PopupNames.GenericMessage);
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .AddCommand<ShowGenericMessageAction, ShowGenericMessageCommand>()
        .AddReducer<GenericMessageDueAction, GenericMessageReducer>();
}
