namespace Talveria.Client.Ui;

/// <summary>Binds elements to a toggle.</summary>
public static class ToggleBindings
{
    /// <summary>Shows the element only while the toggle is on, or only while it is off.</summary>
    public static T ShowWith<T>(this T element, Toggle toggle, bool isInverse = false) where T : Element
    {
        Show(toggle.Value);
        toggle.OnChange.AddListener(Show);
        return element;

        void Show(bool value) => element.Visible = value != isInverse;
    }

    /// <summary>Enables the element only while the toggle is on, or only while it is off.</summary>
    public static T EnableWith<T>(this T element, Toggle toggle, bool isInverse = false) where T : Element
    {
        Use(toggle.Value);
        toggle.OnChange.AddListener(Use);
        return element;

        void Use(bool value) => element.Interactable = value != isInverse;
    }
}
