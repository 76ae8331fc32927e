namespace GinRummy.Game;

static class MessageInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Screen<GenericMessagePopup>(PopupNames.GenericMessage);
        bindings.Screen<GenericOptionsPopup>(PopupNames.GenericOptions);
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .AddCommand<ShowGenericMessageAction, ShowGenericMessageCommand>()
        .AddReducer<GenericMessageDueAction, GenericMessageReducer>()
        .AddCommand<ShowGenericOptionsAction, ShowGenericOptionsCommand>()
        .AddReducer<GenericOptionsDueAction, GenericOptionsReducer>();
}
