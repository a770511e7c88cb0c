using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>An item type in a list, and whether its row is selected.</summary>
public sealed class ItemFilterModel(int id)
{
    public int Id => id;
    public bool IsOn { get; set; }

    public static string NameOf(int id) => LanguageManager.GetText(LanguageFile.ItemName, id, "");
}

/// <summary>A row for an item type. A click selects it, or a button removes it.</summary>
public class UIItemFilterComponent : Pickable, IRow<ItemFilterModel>
{
    readonly Picture _icon = new() { Size = (24, 24) };
    readonly Label _nameText = new() { Lines = 1, Grow = 1 };

    public UIItemFilterComponent(Action<ItemFilterModel>? selected = null, Action<ItemFilterModel>? removed = null)
    {
        Height = 36;
        Padding = (Theme.WideGap, 0, 0, 0);
        var row = Add(new Row { Gap = 9, Children = [_icon, _nameText] });
        if (selected is not null) Clicked = () => selected(Model);
        if (removed is not null) row.Add(new Button(Icon.Close) { Name = "remove", Clicked = () => removed(Model) });
    }

    protected ItemFilterModel Model { get; private set; } = new(-1);

    public void Show(ItemFilterModel model)
    {
        if (model != Model)
        {
            Model = model;
            _icon.SetItemIcon((ushort)model.Id);
            _nameText.Text = ItemFilterModel.NameOf(model.Id);
        }
        Value = model.IsOn;
    }
}

/// <summary>A row for an item type that is a toggle of the surrounding <see cref="ToggleGroup"/>. It turns off when it is hidden.</summary>
public sealed class UIItemFilterV2Component : UIItemFilterComponent
{
    public UIItemFilterV2Component(Action<int> selected) => Changed = isOn =>
    {
        Model.IsOn = isOn;
        if (isOn) selected(Model.Id);
    };

    protected override void OnDisable()
    {
        base.OnDisable();
        Value = false;
    }

    [Gallery]
    static Column Sample()
    {
        var rows = new Rows<ItemFilterModel>(static _ => new UIItemFilterV2Component(static _ => { })) { With = [new ToggleGroup()] };
        var found = new Signal<List<int>>();
        found.AddListener(ids => rows.Fill(ids.Take(8).Select(static (id, place) => new ItemFilterModel(id) { IsOn = place == 1 })));
        var input = new TextField { Changed = new UiItemInputIdentifier(found).FindIdInText };
        input.Text = "pearl";
        return new() { Width = 324, Gap = Theme.Gap, Children = [input, rows] };
    }
}
