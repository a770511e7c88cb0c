using Talveria.Client.Assets;
using Talveria.Engine;

namespace Talveria.Client.Startup;

/// <summary>The place behind a screen, with its light and camera.</summary>
public sealed class Backdrop(string name) : Component
{
    protected override void OnBuild()
    {
        if (AssetManager.LoadTemplate(name) is { } place) Node.Add(place);
    }
}
