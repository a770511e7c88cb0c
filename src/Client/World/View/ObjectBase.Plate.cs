using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>The name plate of an object.</summary>
partial class ObjectBase
{
    const string PLATES = "Name3D";

    string _nameColorA = "", _nameColorB = "";

    public string Name { get; protected set; } = "";
    public Name3D? NamePlate { get => field.NullIfDestroyed(); private set; }

    public void SetName(string value)
    {
        Name = value;
        // Fights in the chaos castle are anonymous.
        if (Type is WorldObjectType.Object or WorldObjectType.Misc || value == "" || WorldManager.World == WorldLocation.ChaosCastle)
        {
            RemoveName();
            return;
        }
        var isNew = NamePlate is null;
        var plate = NamePlate ??= CreatePlate();
        if (isNew) FillNamePlate(plate);
        plate.SetName(value);
        UpdateNameColor();
        SetDisplayName(true);
    }

    public void RemoveName()
    {
        if (NamePlate is { } plate) plate.ToFollow = null;
        PoolManager.Despawn(NamePlate);
        NamePlate = null;
    }

    Name3D CreatePlate()
    {
        PoolManager.CreatePool(PLATES, PLATES, NewPlate);
        var plate = PoolManager.Create(PLATES, NewPlate).Get<Name3D>()!;
        plate.ToFollow = this;
        plate.Node.SetParent(Node, keepPlace: false);
        plate.Node.Active = true;
        return plate;

        static Node NewPlate() => new("Name", new Name3D());
    }

    /// <summary>Fills a new name plate with everything except the name.</summary>
    protected abstract void FillNamePlate(Name3D plate);

    /// <summary>Stores the name colours from the server.</summary>
    /// <param name="useColor">2 uses both colours, 1 only the upper one, and any other value none.</param>
    public void SetNameColor(byte useColor, string upper, string lower) => (_nameColorA, _nameColorB) = useColor switch
    {
        2 => (upper, lower),
        1 => (upper, upper),
        _ => ("", ""),
    };

    /// <summary>The upper and lower colour from the server, if any.</summary>
    protected (Color, Color)? GivenNameColor =>
        Color.TryParse(_nameColorA, out var upper) && Color.TryParse(_nameColorB, out var lower) ? (upper, lower) : null;

    public virtual (Color Top, Color Bottom) GetNameColor() => (Color.White, Color.White);
    public void UpdateNameColor() => NamePlate?.SetNameColor(GetNameColor());

    public void SetDisplayName(bool value) => NamePlate?.SetDisplayName(value && IsShown(ViewportManager.NameDisplayStatus));
    public void SetDisplayHP(bool value) => NamePlate?.SetDisplayHP(value && IsShown(ViewportManager.HPDisplayStatus));

    /// <summary>Shows a speech bubble for some seconds.</summary>
    public void SetCurrentDialog(string text, int duration)
    {
        if (text != "") NamePlate?.SetDialog(text, duration);
    }

    /// <summary>Removes the speech bubble after its setting has changed.</summary>
    public void SetDialogDisplay() => NamePlate?.SetDialog("", 0);

    bool IsShown(int setting) => setting switch
    {
        ViewportManager.SHOW_ALL => true,
        ViewportManager.SHOW_PLAYERS => Type != WorldObjectType.Creature,
        ViewportManager.SHOW_CREATURES => Type != WorldObjectType.Player,
        _ => false,
    };
}
