namespace GinRummy.Game;

static class MessageInstaller
{
    public static void Install(Bindings bindings) => bindings.Screen<GenericMessagePopupInstaller>(PopupNames.GenericMessage);
}
