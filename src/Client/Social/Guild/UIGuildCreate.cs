/*
 * Founds a guild from a name and a painted emblem. A GUILD_CREATE packet with result 255 brings
 * the length limits and shows the window, and BeginPainting clears the emblem when it opens. The
 * emblem's fields call Paint, which writes colours into _fields. The button or Enter runs
 * HandleClickCreate, which checks the input, asks for confirmation, checks again and sends the
 * request. The answer arrives in HandleCreate, which hides the window on success.
 */
using System.Numerics;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using static Talveria.Client.World.GuildEmblemColor;

namespace Talveria.Client.Social;

/// <summary>Lets the player name a new guild and paint its emblem.</summary>
public sealed partial class UIGuildCreate(UIWindow window) : Panel
{
    /// <summary>The two requests of GUILD_CREATE: open this window, or create the guild.</summary>
    public const byte OPEN_WINDOW = 0, CREATE_GUILD = 1;

    /// <summary>
    /// Results 0 and 255 have no text here, because HandleCreate acts on them itself.
    /// </summary>
    static readonly ResultTexts s_results = new()
    {
        { 1, T(686, "You are in a guild already.") },
        { 2, T(687, "Another guild has this name.") },
        { 3, T(688, "A guild cannot have this name.") },
        { 4, T(689, "Your level is too low to create a guild.") },
        { 5, T(690, "The guild could not be created. Please ask the clerk again.") },
    };

    /// <summary>The colours of the emblem's fields, row by row from the lower left corner.</summary>
    readonly byte[] _fields = new byte[PIXEL_COUNT];

    /// <summary>The field that was painted last, and when.</summary>
    (int Field, double Time) _stroke;

    protected override void OnCreate()
    {
        On(PacketCode.GUILD_CREATE, HandleCreate);
        WhenOpened(window, BeginPainting);
        Listen(Channels.PlayerGuildChange, () => { if (GuildManager.IsInGuild()) window.Hide(); });
    }

    void HandleCreate(InPacket packet)
    {
        const byte FOUNDED = 0, OPENS = 255;

        var result = s_results.Show(packet);
        if (result == FOUNDED) window.Hide();
        // The length limits are read for result 255 alone. After a refusal the window stays open
        // with its input, so the player can change it and try again.
        if (result != OPENS) return;
        GuildManager.NameLenghtMin = packet.GetInt32();
        GuildManager.NameLenghtMax = packet.GetInt32();
        _nameInput.Limit = GuildManager.NameLenghtMax;
        _nameInput.Placeholder = NameGenerator.AllowsBlanks
            ? T("{0}, {1} to {2} characters", T("Name"), GuildManager.NameLenghtMin, GuildManager.NameLenghtMax)
            : T("One word of {0} to {1} characters", GuildManager.NameLenghtMin, GuildManager.NameLenghtMax);
        window.Show();
        _nameInput.TakeFocus();
    }

    /// <summary>Paints a field, and the fields that a fast drag has skipped before it.</summary>
    void Paint(int field, MouseButton button, bool begins)
    {
        // After this many seconds outside the emblem, a new stroke begins where the pointer returns.
        const double PAUSE = 0.25;

        if (button == MouseButton.Middle) return;
        // The right button writes 0, which Draw shows as an empty field and FaultOf counts as
        // unpainted.
        var color = button == MouseButton.Left ? _color.Selected : (byte)0;
        // A press or a long pause starts the line at the field itself, so no line is drawn from
        // where the last stroke ended.
        var from = begins || Game.Clock.Now - _stroke.Time > PAUSE ? field : _stroke.Field;
        var delta = new Vector2(field % SIDE - from % SIDE, field / SIDE - from / SIDE);
        var start = new Vector2(from % SIDE, from / SIDE);
        // The longer axis sets the number of steps, so the line has no gaps. From column 1, row 1
        // to column 4, row 2, delta is (3, 1) and steps is 3, which paints (1, 1), (2, 1), (3, 2)
        // and (4, 2). The minimum of 1 prevents a division by zero when the field is the same.
        var steps = Math.Max(1, Math.Max(Math.Abs(delta.X), Math.Abs(delta.Y)));
        for (var step = 0; step <= steps; step++)
        {
            var point = start + delta * step / steps;
            _fields[(int)MathF.Round(point.Y) * SIDE + (int)MathF.Round(point.X)] = color;
        }
        _stroke = (field, Game.Clock.Now);
        _emblem.Redraw();
    }

    bool IsValid(string name, byte[] emblem)
    {
        var fault = FaultOf(name, emblem);
        if (!fault.IsEmpty) PopUp.ShowError(fault);
        return fault.IsEmpty;
    }

    /// <summary>
    /// Returns the first fault, or an empty caption, which IsValid takes as a pass. An empty name
    /// is refused even while the minimum is 0.
    /// </summary>
    static Caption FaultOf(string name, byte[] emblem)
    {
        var min = GuildManager.NameLenghtMin;
        var max = GuildManager.NameLenghtMax;
        var hasName = name != "" && name.Length >= min && name.Length <= max;
        if (!hasName) return T(681, "The name of a guild needs {0} to {1} characters.", min, max);
        return Array.TrueForAll(emblem, static color => color == 0) ? T(682, "Paint an emblem first.") : default;
    }

    void HandleClickCreate()
    {
        var name = _nameInput.Text;
        // Paint and BeginPainting write to _fields, so without a copy the emblem sent could differ
        // from the one confirmed.
        var emblem = _fields.ToArray();
        if (!IsValid(name, emblem)) return;
        var question = T(683, "Create the guild with this name and emblem? Neither can be changed later.");
        Confirm(new PopUpData
        {
            Title = T(675, "Create a guild"), Content = QuestionAbout(question, name.ToSafeName()), Accept = T(684, "Create"), Cancel = T(685, "Not yet"),
            OnCreate = MoveBelowEmblem,
            OnAccept = () =>
            {
                // The server may have sent other length limits since the question opened.
                if (IsValid(name, emblem)) SendRequest(PacketCode.GUILD_CREATE, packet => packet.AddUInt8(CREATE_GUILD).AddString(name).AddArray(emblem));
            },
        });
    }

    void MoveBelowEmblem(Element question)
    {
        // ScreenBox is divided by the scale to match the units of Screen.Size. The second value
        // keeps the question's lower edge on the screen: with a height of 540 and a question of
        // 260, top is at most 280, even if the emblem ends at 300.
        var top = Math.Min(_emblem.ScreenBox.Bottom / Screen.Scale + Theme.Margin, Screen.Size.Y - question.Measure(Screen.Size).Y);
        question.Place = Place.On(Corner.TopLeft, Corner.Top, question.Place.Position.X, top);
    }
}
