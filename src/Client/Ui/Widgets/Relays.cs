namespace Talveria.Client.Ui;

/// <summary>Elements that follow a switch.</summary>
public static class Relays
{
    /// <summary>Shows the element only while a switch is on, or only while it is off.</summary>
    public static T ShowWith<T>(this T element, Toggle toggle, bool isInverse = false) where T : Element
    {
        Show(toggle.Value);
        toggle.OnChange.AddListener(Show);
        return element;

        void Show(bool value) => element.Visible = value != isInverse;
    }

    /// <summary>Lets the element be used only while a switch is on, or only while it is off.</summary>
    public static T UseWith<T>(this T element, Toggle toggle, bool isInverse = false) where T : Element
    {
        Use(toggle.Value);
        toggle.OnChange.AddListener(Use);
        return element;

        void Use(bool value) => element.Interactable = value != isInverse;
    }
}
