namespace Talveria.Desktop;

partial class Tour
{
    IEnumerable<Step> Visit()
    {
        yield return Pause(0.5);
        yield return Picture("start");
    }
}
