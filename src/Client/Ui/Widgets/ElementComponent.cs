namespace Talveria.Client.Ui;

/// <summary>A component that works on the element of its own node: <c>With = [new UIFadeInOut()]</c>.</summary>
public abstract class ElementComponent<T> : Component where T : Element
{
    // An element creates its node, so it is always the first component there.
    protected T Element => (T)Node.Components[0];
}
