namespace Talveria.Client.Ui;

/// <summary>A component that serves the element on its node: <c>With = [new UIFadeInOut()]</c>.</summary>
public abstract class Beside<T> : Component where T : Element
{
    // An element brings its node along, and so comes before whatever stands beside it.
    protected T Element => (T)Node.Components[0];
}
