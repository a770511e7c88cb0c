using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

/// <summary>The kinds of controls that a quest can point at.</summary>
public enum QuestMarkType : uint { None, Teleport, Vendor, InGameShopSection, InGameShopPackage, InGameShop }

/// <summary>A mark that the server has turned on.</summary>
public readonly record struct QuestMarkData(QuestMarkType Type, uint Id);

/// <summary>Registers elements that are visible only while a mark is on, or unregisters them.</summary>
public sealed record QuestMarkUI(bool Register, int InstanceId, QuestMarkType Type = default, uint Id = 0, Element[]? Content = null)
{
    public void SetActive(bool value)
    {
        foreach (var element in Content ?? []) element.NullIfDestroyed()?.Visible = value;
    }
}

/// <summary>
/// An icon that is visible while its quest mark is on: <c>new UIQuestMark(QuestMarkType.Teleport) { Id = teleport.Id }</c>. A reused
/// row can change the <see cref="Id"/>.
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
        // Visible until it has registered, because OnStart is not called for hidden elements.
        Visible = type != QuestMarkType.None;
        TakesPointer = true;
        Add(new Glyph(Icon.Exclamation, 18) { Color = Theme.Amber });
        Node.Add(new UIToolTip(s_hint));
    }

    /// <summary>A text beside the icon, for windows that do not explain what the quest requires.</summary>
    public Caption Text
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

    // Not in OnCreate, because the quest window, which handles the registration, may not exist yet.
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
