using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>A tab of the ark: a list on the left, and on the right what the server says of the chosen entry.</summary>
public abstract class ArkPage : Panel
{
    Element _info = null!;

    protected ArkPage() => Grow = 1;

    public abstract void ReadList(InPacket packet);

    public virtual void Reset() => _info.Visible = false;

    /// <summary>Asks the server again about the chosen entry of the list.</summary>
    public abstract void Refresh();

    protected Row Browser(Element list, params Element[] info) => new()
    {
        Gap = 18, AlignChildren = Align.Stretch,
        Children = [new ScrollView { Width = 306, Children = [list] }, _info = new Column { Grow = 1, Gap = Theme.Wide, Visible = false, Children = info }],
    };

    /// <summary>Listens for the packet that fills the right side. It is dropped when the player has turned to another tab.</summary>
    protected void OnInfo(ushort code, Action<InPacket> read) => On(code, packet =>
    {
        if (!IsOn) return;
        read(packet);
        _info.Visible = true;
    });

    protected static void Describe(Poster poster, ushort monster, string description)
    {
        poster.Title = LanguageManager.GetText(LanguageFile.Monster, monster, "");
        poster.Line = LanguageManager.GetText(LanguageFile.MonsterDescription, monster, description);
        poster.LineText.MaxWidth = 180;
        poster.LineText.Align = Align.Start;
        poster.Arts[0].SetMonsterIcon(monster);
    }
}

/// <summary>Lets the player do something in the ark, or not, as the server says.</summary>
public static class ArkButton
{
    public const byte AVAILABLE = 0, UNAVAILABLE = 1, HIDDEN = 2;

    public static void SetAction(Element area, byte state)
    {
        area.Interactable = state == AVAILABLE;
        // A state that is not known here neither shows nor hides anything.
        if (state <= HIDDEN) area.Visible = state != HIDDEN;
    }
}

/// <summary>What something costs, in the colours that the server gives.</summary>
public sealed class ArkCosts : Row
{
    public ArkCosts() => (Gap, Grow) = (Theme.Wide, 1);

    public sealed record CurrencyData(Item Item, long Amount, byte ColorId);

    public static List<CurrencyData> Read(InPacket packet) =>
        packet.List(packet.GetUInt8(), static one => new CurrencyData(one.GetItem(), one.GetInt64(), one.GetUInt8()));

    public void Show(List<CurrencyData> costs)
    {
        DestroyChildren();
        foreach (var cost in costs) Add(new UICurrency()).SetPrice(cost.Item, cost.Amount).Color = DatabaseManager.GetColor(cost.ColorId);
    }
}
