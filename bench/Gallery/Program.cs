using GinRummy.Engine;

return GameWindow.Run("Gallery", window => new Stage(window));
