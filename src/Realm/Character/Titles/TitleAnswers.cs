/*
 * Counts deeds per kind and awards the titles of the catalogue whose counts are reached. Counters,
 * owned titles and the chosen one are saved with the character, while the visible title lives on
 * its Person and is set again by Send on entering. Select changes the choice, and Show carries it
 * to the Person and its viewers.
 */
namespace Talveria.Realm;

/// <summary>Awards titles for deeds. A character can show one of its titles, or none.</summary>
sealed class TitleAnswers : Answers
{
    /// <param name="Count">How many deeds of this kind earn the title. For levels, the level itself.</param>
    sealed record Title(uint Id, Caption Text, string Deed, long Count);

    public sealed class Honours
    {
        public List<uint> Owned { get; set; } = [];
        /// <summary>
        /// The id of the shown title, or 0 for none.
        /// </summary>
        public uint Worn { get; set; }
        public Dictionary<string, long> Deeds { get; set; } = [];
    }

    static readonly List<Title> s_titles = Catalogue.Read<Title>("Titles");

    public TitleAnswers(PracticeRealm realm) : base(realm)
    {
        OnEntered(Send);
        OnLanguageChanged(player =>
        {
            Send(player);
            // Titles are texts in the viewer's language, so those of other people in view must be
            // shown again, too. Without a Person there is nobody to go through.
            foreach (var person in player.Person?.InView.OfType<Person>() ?? [])
                if (!person.Title.IsEmpty) person.ShowTitle(player);
        });
        OnDeed(Count);
        On(PacketCode.TITLE_SELECT, Select);
    }

    static Title? Find(uint id) => s_titles.Find(title => title.Id == id);

    /// <summary>Writes a title without an expiry time.</summary>
    static void Write(OutPacket packet, Title title) => packet.AddString(title.Text).AddBool(false);

    void Send(Session player)
    {
        var honours = player.Character.GetSaved<Honours>();
        // Find gives null for ids that the catalogue does not have, and OfType drops these.
        var owned = honours.Owned.Select(Find).OfType<Title>().ToList();
        if (owned.Count == 0) return;
        player.Send(PacketCode.TITLE_LIST, packet =>
        {
            packet.AddListWithInt32Count(owned, title => Write(packet.AddUInt32(title.Id), title));
            packet.AddUInt32(honours.Worn);
        });
        if (honours.Worn != 0) Show(player);
    }

    static void Count(Session player, Deed deed)
    {
        // Kinds without a title are not counted, which keeps their counters out of the saved data.
        if (!s_titles.Exists(title => title.Deed == deed.Kind)) return;
        var honours = player.Character.GetSaved<Honours>();
        // A level is a state, not a sum, so it replaces the stored number. Other deeds add up: 9
        // stored and 1 more make 10, which earns a title with Count 10. Owned titles stay, even if
        // the level falls later.
        var count = deed.Kind == Deed.LEVEL ? deed.Id : honours.Deeds.GetValueOrDefault(deed.Kind) + deed.Count;
        honours.Deeds[deed.Kind] = count;
        var earned = s_titles.FindAll(title => title.Deed == deed.Kind && title.Count <= count && !honours.Owned.Contains(title.Id));
        foreach (var title in earned)
        {
            honours.Owned.Add(title.Id);
            player.Send(PacketCode.TITLE_UPDATE, packet => Write(packet.AddUInt32(title.Id).AddBool(true), title));
        }
        // One deed can earn several titles. Each is sent above, but the message names just the
        // last in catalogue order.
        if (earned is [.., var last]) player.Tell(T("You may now call yourself {0}. V shows your titles.", last.Text.With(player.Character.Name)));
    }

    void Select(Session player, InPacket packet)
    {
        const byte DONE = 0, NOT_OWNED = 1;

        var id = packet.GetUInt32();
        var honours = player.Character.GetSaved<Honours>();
        // The id 0 takes the title off, so it needs no ownership.
        if (id != 0 && !honours.Owned.Contains(id))
        {
            player.Send(PacketCode.TITLE_SELECT, NOT_OWNED);
            return;
        }
        honours.Worn = id;
        player.Send(PacketCode.TITLE_SELECT, answer => answer.AddUInt8(DONE).AddUInt32(id));
        Show(player);
    }

    void Show(Session player)
    {
        if (player.Person is not { } person) return;
        // An id without a title, such as 0 for none, gives an empty text, which clears the title
        // for viewers.
        person.Title = Find(player.Character.GetSaved<Honours>().Worn)?.Text ?? "";
        foreach (var viewer in World.Viewers(person)) person.ShowTitle(viewer);
    }
}
