// Imported in every file of the client and of the projects that use it.
global using Talveria.Client.Assets;
global using Talveria.Client.Audio;
global using Talveria.Client.Foundation;
global using Talveria.Client.Network;
global using Talveria.Engine;
global using static Talveria.Client.Foundation.TimeUnits;
global using static Talveria.Client.Foundation.Localization;
global using Timer = Talveria.Client.Foundation.Timer;
