using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

/// <summary>The places of the interface that a quest can point at.</summary>
public enum QuestMarkType : uint { None, Teleport, Vendor, InGameShopSection, InGameShopPackage, InGameShop }

/// <summary>A mark that the server has turned on.</summary>
public readonly record struct QuestMarkData(QuestMarkType Type, uint Id);

/// <summary>A widget's wish that its content shows exactly while a mark is on, or the end of that wish.</summary>
public sealed record QuestMarkUI(bool Register, int InstanceId, QuestMarkType Type = default, uint Id = 0, Element[]? Content = null)
{
    public void SetActive(bool value)
    {
        foreach (var element in Content ?? []) element.Live()?.Visible = value;
    }
}

/// <summary>
/// The sign that a quest leads here; it shows and hides by itself. A row that is used again sets its <see cref="Id"/> anew:
/// <c>new UIQuestMark(QuestMarkType.Teleport) { Id = teleport.Id }</c>.
/// </summary>
public sealed class UIQuestMark : Row
{
    static readonly Caption s_hint = T("A quest leads here");
    static int s_count;

    readonly int _instanceId = ++s_count;
    readonly QuestMarkType _type;
    bool _hasStarted;

    public UIQuestMark(QuestMarkType type)
    {
        _type = type;
        // A mark is visible until it has registered, for a hidden element never starts.
        Visible = type != QuestMarkType.None;
        TakesPointer = true;
        Add(new Glyph(Icon.Exclamation, 18) { Color = Theme.Amber });
        Node.Add(new UIToolTip(s_hint));
    }

    /// <summary>A text beside the sign, for places where nothing else says what the quest wants.</summary>
    public Caption Words
    {
        init => Add(new Label(value) { Look = Look.Hint, Lines = 1 });
    }

    public uint Id
    {
        get;
        set
        {
            field = value;
            if (_hasStarted) Register();
        }
    }

    // In OnCreate the quest window, which hears of the mark, may not be there yet.
    protected override void OnStart() => Register();

    void Register()
    {
        _hasStarted = true;
        Channels.QuestMarkRegister.Invoke(new(Register: true, _instanceId, _type, Id, [this]));
    }

    protected override void OnDestroy()
    {
        if (_hasStarted) Channels.QuestMarkRegister.Invoke(new(Register: false, _instanceId));
    }
}
