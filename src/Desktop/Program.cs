using GinRummy.Engine;
using GinRummy.Game;

return GameWindow.Run("Gin Rummy", window => new Stage(window).Open());
