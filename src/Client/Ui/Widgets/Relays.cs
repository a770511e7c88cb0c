namespace Talveria.Client.Ui;

/// <summary>Elements that show themselves by what a switch says.</summary>
public static class Relays
{
    /// <summary>Shown while a switch is on, or while it is off.</summary>
    public static T ShowWith<T>(this T element, Toggle toggle, bool isInverse = false) where T : Element
    {
        Show(toggle.Value);
        toggle.OnChange.AddListener(Show);
        return element;

        void Show(bool value) => element.Visible = value != isInverse;
    }

    /// <summary>Of use while a switch is on, or while it is off.</summary>
    public static T UseWith<T>(this T element, Toggle toggle, bool isInverse = false) where T : Element
    {
        Use(toggle.Value);
        toggle.OnChange.AddListener(Use);
        return element;

        void Use(bool value) => element.Interactable = value != isInverse;
    }
}
