namespace GinRummy.Game;

static class ErrorInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Screen<ErrorMessagePopup>(PopupNames.ErrorMessage);
        bindings.Map(Map);
        bindings.Push("changes_not_saved", _ => new ShowGenericErrorAction(AppError.ChangesNotSaved));
    }

    static void Map(DispatcherConfig app) => app.Add<ShowGenericErrorAction, ShowGenericErrorReducer, ShowGenericErrorCommand>();
}
