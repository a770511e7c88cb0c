/*
 * Sells visual effects and keeps, for each character, which ones are owned and which are worn. The
 * catalogue supplies types, ids and prices, while the saved collection holds only effect numbers;
 * StateOf combines the two for the lists. Buying only adds to the owned set, and Wear changes the
 * worn set afterwards. Other players learn of worn effects in two ways: Show tells the current
 * viewers about a change, and the OnSeen handler tells a player who comes to see the wearer later.
 */
using Talveria.Client.ItemWindows;

namespace Talveria.Realm;

/// <summary>Visual effects, which players buy for coins. A player can wear one of each type, and everybody sees it.</summary>
sealed class VisualEffectAnswers : Answers
{
    const byte DONE = 0, UNKNOWN = 1, OWNED = 2, NO_COINS = 3;

    const int PAGE_SIZE = 9;

    sealed record Effect(byte Type, ushort Id, int Price, Caption Name)
    {
        /// <summary>
        /// Saved collections contain this number, so changing an effect's type or id, or the
        /// factor, detaches it from what players own. Ids must stay below the factor, or two types
        /// would share numbers. For type 0 the number is the id itself.
        /// </summary>
        public int Number => Id + Type * VisualEffectData.NAMES_PER_TYPE;
    }

    /// <summary>The numbers of a character's owned and worn effects.</summary>
    public sealed class EffectCollection
    {
        public HashSet<int> Owned { get; set; } = [];
        /// <summary>
        /// Holds at most one number per type, and only numbers that are also in Owned; Wear keeps
        /// both rules.
        /// </summary>
        public HashSet<int> Worn { get; set; } = [];
    }

    static readonly List<Effect> s_effects = Catalogue.Read<Effect>("VisualEffects");

    /// <summary>The names of the sections, by effect type. A section's id is the type plus 1, because 0 means no section.</summary>
    static readonly Caption[] s_sections = [T("Body effects"), T("Wing effects"), T("Weapon effects"), T("Mount effects")];

    public VisualEffectAnswers(PracticeRealm realm) : base(realm)
    {
        OnEntered(player =>
        {
            SendList(player);
            if (Of(player).Worn.Count > 0) Show(player);
        }, HookOrder.Windows);
        OnSeen(static (viewer, being) =>
        {
            if (being is Person { Player: { } wearer } && Of(wearer).Worn.Count > 0)
                viewer.Send(PacketCode.VISUAL_EFFECT_VIEWPORT, packet => AddWorn(packet.AddUInt32(being.Index), wearer));
        });
        On(PacketCode.VISUAL_EFFECT_PURCHASE, Buy);
        // The arguments are evaluated from left to right, which is the order of the fields in the
        // packet: type, id, then on or off.
        On(PacketCode.VISUAL_EFFECT_STATUS, (player, packet) => Wear(player, Find(packet.GetUInt8(), packet.GetUInt16()), packet.GetBool()));
        OnRequest(PacketCode.APPEARANCES_VISUAL_EFFECT_SECTIONS, static (_, _, answer) =>
            answer.AddList(s_sections.Index(), section => answer.AddUInt32((uint)section.Index + 1).AddString(section.Item)));
        On(PacketCode.APPEARANCES_VISUAL_EFFECT_LIST, static (player, packet) => SendPage(player, packet.GetUInt32(), packet.GetInt32()));
        Command("glow", T("type effect: you own and wear an effect on your body (0), wings (1), weapons (2) or mount (3)"), (player, words) =>
        {
            var effect = Find(words.Number<byte>(0, 0, 3), words.Number<ushort>(1)) ?? throw new CommandFault(T("There is no such effect."));
            // Wear ignores effects that are not owned, so this must come first. No coins are
            // taken.
            Of(player).Owned.Add(effect.Number);
            Wear(player, effect, isOn: true);
        });
    }

    static EffectCollection Of(Session player) => player.Character.GetSaved<EffectCollection>();
    static Effect? Find(byte type, ushort id) => s_effects.Find(effect => effect.Type == type && effect.Id == id);
    static OutPacket AddEffect(OutPacket packet, Effect effect) => packet.AddUInt8(effect.Type).AddUInt16(effect.Id);

    static byte StateOf(Session player, Effect effect)
    {
        // A worn effect is owned too, so this test must precede the one for ownership.
        if (Of(player).Worn.Contains(effect.Number)) return VisualEffectData.ACTIVE;
        return Of(player).Owned.Contains(effect.Number) ? VisualEffectData.OWNED : VisualEffectData.LOCKED;
    }

    static void SendList(Session player) => player.Send(PacketCode.VISUAL_EFFECT_LIST, packet =>
    {
        foreach (var effect in s_effects)
            AddEffect(packet, effect).AddThing(Thing.Currency(Purse.COINS)).AddInt32(effect.Price).AddUInt8(StateOf(player, effect));
    });

    static void AddWorn(OutPacket packet, Session wearer)
    {
        // Going through the catalogue skips saved numbers that it no longer contains. With nothing
        // worn no effect is added, which is how viewers learn that the last one was switched off.
        foreach (var effect in s_effects.Where(effect => StateOf(wearer, effect) == VisualEffectData.ACTIVE)) AddEffect(packet, effect);
    }

    void Show(Session wearer) => World.SendToViewers(wearer, PacketCode.VISUAL_EFFECT_VIEWPORT, packet => AddWorn(packet, wearer));

    static byte TryBuy(Session player, Effect? effect)
    {
        if (effect is null) return UNKNOWN;
        if (StateOf(player, effect) != VisualEffectData.LOCKED) return OWNED;
        // Payment is the last check, so an unknown or already owned effect costs nothing.
        if (!player.Purse.TryPay(effect.Price)) return NO_COINS;
        Of(player).Owned.Add(effect.Number);
        return DONE;
    }

    static void Buy(Session player, InPacket packet)
    {
        var type = packet.GetUInt8();
        var id = packet.GetUInt16();
        var result = TryBuy(player, Find(type, id));
        // Type and id are sent back even if no such effect exists, with the result after them.
        player.Send(PacketCode.VISUAL_EFFECT_PURCHASE, answer => answer.AddUInt8(type).AddUInt16(id).AddUInt8(result));
    }

    /// <summary>
    /// Switches an effect on or off. The answer lists all owned effects of its type, because switching one on switches the others off.
    /// It is empty if the player does not own the effect.
    /// </summary>
    void Wear(Session player, Effect? effect, bool isOn)
    {
        var owned = Of(player).Owned;
        var worn = Of(player).Worn;
        List<Effect> listed = [];
        if (effect is not null && owned.Contains(effect.Number))
        {
            listed = s_effects.FindAll(other => other.Type == effect.Type && owned.Contains(other.Number));
            if (isOn)
            {
                // The list includes the effect itself, so it must be added after this removal.
                // With wings 1 and 2 owned and 1 worn, switching on 2 removes both numbers and
                // then adds 2.
                worn.ExceptWith(listed.Select(static other => other.Number));
                worn.Add(effect.Number);
            }
            else worn.Remove(effect.Number);
            Show(player);
        }
        player.Send(PacketCode.VISUAL_EFFECT_STATUS, packet =>
        {
            foreach (var other in listed) AddEffect(packet, other).AddBool(worn.Contains(other.Number));
        });
    }

    static void SendPage(Session player, uint section, int wanted) => player.Send(PacketCode.APPEARANCES_VISUAL_EFFECT_LIST, packet =>
    {
        // Types start at 0, so section 0 matches no effect and gives an empty list.
        var (page, pages, shown) = Page.Of(s_effects.Where(effect => effect.Type + 1 == section), wanted, PAGE_SIZE);
        packet.AddUInt32(section).AddUInt8((byte)shown.Count).AddInt32(page).AddInt32(pages);
        foreach (var effect in shown)
        {
            var state = StateOf(player, effect);
            packet.AddUInt32((uint)effect.Number).AddString(effect.Name).AddBool(state != VisualEffectData.LOCKED);
            // The fields depend on the flag before them: a locked effect continues with its
            // currency and price, an owned one with whether it is worn. The price has 64 bits here
            // but 32 in SendList.
            if (state == VisualEffectData.LOCKED) packet.AddThing(Thing.Currency(Purse.COINS)).AddInt64(effect.Price);
            else packet.AddBool(state == VisualEffectData.ACTIVE);
        }
    });
}
