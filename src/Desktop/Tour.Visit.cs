using Talveria.Client.Startup;
using Talveria.Engine;

namespace Talveria.Desktop;

partial class Tour
{
    IEnumerable<Step> Visit()
    {
        yield return Until("the start screen", static () => SceneLoader.IsLogin);
        yield return Pause(0.5);
        yield return Picture("start");
    }
}
