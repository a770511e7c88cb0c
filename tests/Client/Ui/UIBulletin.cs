/*
 * Provides a small window for tests: it asks for a list of notes when it opens, shows them in rows
 * and asks for confirmation before it requests a removal. Tests of message boxes also borrow its
 * packet code LIST for answers.
 */
using Talveria.Client.Ui;

namespace Talveria.Tests.Client;

sealed record Note(uint Id, string Title)
{
    public static Note Read(InPacket packet) => new(packet.GetUInt32(), packet.GetString());
}

/// <summary>A sample window with a list and a question, for tests of windows and message boxes. The practice realm ignores its packets.</summary>
sealed class UIBulletin(UIWindow window) : Panel
{
    public const ushort LIST = 60001, REMOVE = 60002;

    Rows<Note> _notes = null!;

    protected override void OnCreate()
    {
        // A byte with the number of notes comes first, then id and title of each. Layout assigns
        // the rows, so it must have run before a list arrives.
        On(LIST, packet => _notes.Fill(packet.List(packet.GetUInt8(), Note.Read)));
        Listen(window.OnStateChangeEvent, open => { if (open) SendRequest(LIST); });
    }

    /// <summary>
    /// Nothing is removed here: the row stays until the server sends a new list.
    /// </summary>
    void Remove(Note note) =>
        Confirm(TextById(2307, note.Title), () => SendRequest(REMOVE, packet => packet.AddUInt32(note.Id)));

    protected override Element Layout() => new Column
    {
        Gap = 6, Width = 320,
        Children =
        [
            _notes = new Rows<Note>(note => new Row
            {
                Children = [new Label(note.Title) { Grow = 1 }, new Button(Icon.Close) { Clicked = () => Remove(note) }],
            })
            {
                Empty = new Label("Nobody has written anything yet.") { Look = Look.Quiet },
            },
        ],
    };
}
