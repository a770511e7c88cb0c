using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <summary>An event in the list. The timer runs until it opens or, while it is open, closes.</summary>
/// <param name="Type">The index of its tab.</param>
public sealed record EventEntry(byte Type, byte Id, Timer Timer, bool IsOpen);

/// <summary>The poster of an event in the list of events.</summary>
public sealed class UIEventButtonV2 : Poster
{
    /// <param name="stateChanged">Called when the event opens or closes.</param>
    public UIEventButtonV2(EventEntry entry, Action stateChanged)
    {
        Height = 90;
        IsDim = !entry.IsOpen;
        Show(this, entry.Type, entry.Id);
        LineText.Visible = true;
        if (entry.IsOpen) LineText.Color = Theme.Good;
        // An event without time left would request the list again and again.
        var atEnd = entry.Timer.RemainingTime > 0 ? stateChanged : null;
        LineText.CountDown(entry.Timer, seconds => TimeText(entry.IsOpen, seconds), atEnd);
    }

    static string TimeText(bool isOpen, long seconds) => seconds switch
    {
        <= 0 => "",
        < 60 => isOpen ? T("About to close") : T("About to open"),
        _ => (isOpen ? T("Open, {0}") : T("In {0}")).With(Durations.Coarse(seconds)),
    };

    public static void Show(Poster poster, byte type, byte id)
    {
        poster.Title = DatabaseManager.GetEventInfo(type, id)?.Title ?? "";
        // A banner from the server replaces the generated poster.
        poster.ShowsServedBanner = true;
        poster.Icons[0].LoadSpriteEventBanner($"Banner_{type}_{id}");
    }
}

/// <summary>The plain button for one of the four timed events. Only the gallery uses it.</summary>
public sealed class UIEventButton : ListEntry
{
    [Gallery]
    static Column Sample() => new()
    {
        Width = 324,
        Children = [new UIEventButton(EventID.BLOOD_CASTLE, new()).SetOpen(true).SetData(2, 81, 130), new UIEventButton(EventID.CHAOS_CASTLE, new())],
    };

    readonly byte _id;
    (byte Level, int Min, int Max) _data;

    public UIEventButton(byte id, Signal<byte> selectEvent) : base(new Glyph(Icon.Gate, 24), EventManager.GetEventName(id), "")
    {
        _id = id;
        Clicked = () => selectEvent.Invoke(id);
        SetOpen(false);
    }

    public bool Open { get; private set; }

    public UIEventButton SetOpen(bool open)
    {
        Open = open;
        LineIcon = open && HasLevel ? Icon.Lozenge : Icon.None;
        SetState(isUsable: open && (IsForAllLevels || HasLevel));
        Line = Describe();
        return this;
    }

    bool IsForAllLevels => _id == EventID.DOPPELGANGER;

    bool HasLevel => _data.Max > 0;

    Caption Describe()
    {
        if (!Open) return T(1287, "Closed");
        if (IsForAllLevels) return "";
        if (!HasLevel) return T(1359, "Not for your level");
        return T(1286, "Ground {0}, levels {1} to {2}", _data.Level, _data.Min, _data.Max);
    }

    public UIEventButton SetData(byte level, int minLevel, int maxLevel)
    {
        _data = (level, minLevel, maxLevel);
        return SetOpen(Open);
    }
}
