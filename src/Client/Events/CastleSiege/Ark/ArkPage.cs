using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>A tab of the ark window: a list on the left, and the details of its selected entry on the right.</summary>
public abstract class ArkPage : Panel
{
    Element _info = null!;

    protected ArkPage() => Grow = 1;

    public abstract void ReadList(InPacket packet);

    public virtual void Reset() => _info.Visible = false;

    /// <summary>Requests the details of the selected entry again.</summary>
    public abstract void Refresh();

    protected Row ListWithDetails(Element list, params Element[] info) => new()
    {
        Gap = 18, AlignChildren = Align.Stretch,
        Children = [new ScrollView { Width = 306, Children = [list] }, _info = new Column { Grow = 1, Gap = Theme.WideGap, Visible = false, Children = info }],
    };

    /// <summary>Handles the packet with the details of the selected entry, unless the player has switched to another tab.</summary>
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
        poster.Icons[0].SetMonsterIcon(monster);
    }
}

/// <summary>The states that the server sends for the buttons of the ark.</summary>
public static class ArkButton
{
    public const byte AVAILABLE = 0, UNAVAILABLE = 1, HIDDEN = 2;

    public static void ApplyState(Element area, byte state)
    {
        area.Interactable = state == AVAILABLE;
        // Unknown states leave the visibility unchanged.
        if (state <= HIDDEN) area.Visible = state != HIDDEN;
    }
}

/// <summary>A price in several currencies, in the colours that the server sends.</summary>
public sealed class ArkCosts : Row
{
    public ArkCosts() => (Gap, Grow) = (Theme.WideGap, 1);

    public sealed record CurrencyData(Item Item, long Amount, byte ColorId);

    public static List<CurrencyData> Read(InPacket packet) =>
        packet.List(packet.GetUInt8(), static one => new CurrencyData(one.GetItem(), one.GetInt64(), one.GetUInt8()));

    public void Show(List<CurrencyData> costs)
    {
        DestroyChildren();
        foreach (var cost in costs) Add(new UICurrency()).SetPrice(cost.Item, cost.Amount).Color = DatabaseManager.GetColor(cost.ColorId);
    }
}
