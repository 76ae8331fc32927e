namespace GinRummy.Game;

static class ErrorInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Screen<ErrorMessagePopup>(PopupNames.ErrorMessage);
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .AddCommand<ShowGenericErrorAction, ShowGenericErrorCommand>()
        .AddReducer<GenericErrorDueAction, GenericErrorReducer>();
}
