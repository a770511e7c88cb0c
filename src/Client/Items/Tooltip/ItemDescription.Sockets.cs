/*
 * Writes the tooltip sections for pentagrams with their errtels, for single errtels, for seed
 * sockets, sets and the contents of boxes. Values come from the item and the database tables. The
 * set section also asks WardrobeManager what the character wears, so its text changes with the
 * equipment and not only with the item. What isn't in effect stays visible in the disabled colour.
 */
using System.Text;
using static Talveria.Client.Items.ItemColorType;
using ContentFlag = Talveria.Client.Items.ItemBagData.Flag;

namespace Talveria.Client.Items;

// The sections for errtels, seeds, sets and the contents of boxes.
partial class ItemDescription
{
    void WritePentagram()
    {
        if (item.Kind2 != ItemKind2.PENTAGRAM) return;
        // A pentagram without a table row has no bonus options, but its sockets are still written
        // below.
        foreach (var id in DatabaseManager.GetItemPentagram(item.Id)?.OptionList ?? [])
        {
            if (DatabaseManager.GetItemPentagramOption(id) is not { } option) continue;
            // One check of the whole option colours the heading and all its conditions, so the
            // colour doesn't tell which condition is missing.
            var color = item.IsPentagramBonusOptionCondition(option) ? OPTION : DISABLED;
            lines.Heading(Text(LanguageFile.ItemPentagramOptionToolTip, id), color);
            foreach (var (errtel, rank, level) in option.Conditions)
                lines.Line(T(637, "Needs {0} of rank {1} at level {2}", PentagramSocketType.GetName(errtel), rank, level), color);
        }
        for (byte socket = 0; socket < PentagramSocketType.MAX; socket++) WriteErrtelSocket(socket);
    }

    void WriteErrtelSocket(byte socket)
    {
        lines.Heading(T(638, "Socket {1}: {0}", PentagramSocketType.GetName(socket), socket + 1));
        if (item.GetPentagramErrtel(socket) is not { } errtel)
        {
            lines.Line(T(639, "Closed"), OPTION);
            return;
        }
        foreach (var (rank, (option, level)) in errtel.Data)
        {
            if (DatabaseManager.GetItemErrtel(option) is not { } row || ErrtelText(row, level) is not { Length: > 0 } text) continue;
            // A rank works only if all ranks below it have the minimum level; its own level
            // doesn't matter. Rank 2 depends on ranks 0 and 1. Rank 0 has none below it, so it is
            // always active.
            var isActive = Enumerable.Range(0, rank).All(lower => item.GetErrtelDataLevel(socket, (byte)lower) >= ItemDefine.MIN_ERRTEL_RANK_LEVEL);
            lines.Line(T(1472, "Level {0}: {1}", level, text), isActive ? OPTION : DISABLED);
        }
        lines.Line(T(640, "This socket is open"), OPTION);
    }

    void WriteErrtel()
    {
        // Stays true as long as all earlier ranks have reached the minimum level.
        var isActive = true;
        foreach (var (index, (option, grade)) in item.ErrtelOptions.Index())
        {
            // The table numbers the ranks from 1, the list from 0.
            if (DatabaseManager.GetItemErrtel(item.Id, index + 1, option) is { } row)
            {
                lines.Heading(T(1471, "Rank {0}, level {1}", row.Rank, grade));
                Continue(ErrtelText(row, grade), isActive ? OPTION : DISABLED);
            }
            // This comes after the line is written, so that a low grade disables only the ranks
            // that follow. If the second is too low, the first two are active and the third isn't.
            // It also counts ranks without a table row.
            isActive &= grade >= ItemDefine.MIN_ERRTEL_RANK_LEVEL;
        }
    }

    public static string ErrtelText(ItemErrtel row, int level) => Text(LanguageFile.ItemErrtelOptionName, row.Id, row.GetValue(level));
    public static string SocketText(ItemSocket row, int level) => Text(LanguageFile.ItemSocketToolTip, row.Id, row.GetValue(level));

    void WriteSockets()
    {
        if (item.SocketOptions.Count > 0) lines.Heading(T(641, "Seed sockets"), SOCKET).Blank();
        foreach (var (index, (id, level, _)) in item.SocketOptions.Index())
        {
            if (id == NONE) lines.Line(T(642, "Socket {0}: empty", index + 1), DISABLED);
            else if (DatabaseManager.GetItemSocket(id) is not { } row) lines.Line(T(644, "Socket {0}: unknown seed", index + 1), OPTION);
            else
            {
                // Levels are stored from 0 and shown from 1, but the value is looked up with the
                // stored one: level 0 appears as "level 1".
                lines.Line(T(643, "Socket {0}: {2}, level {1}", index + 1, level + 1, ItemSocketType.GetName(row.Type)));
                Continue(SocketText(row, level), OPTION);
            }
        }
        // The colours of the sockets don't matter here; the item itself names its bonus, and
        // without a row for it the section ends.
        if (DatabaseManager.GetItemSocketBonus(item.SocketBonus) is not { } bonus) return;
        lines.Heading(T(645, "Bonus for matching seeds"), SOCKET);
        WriteGroup(OPTION, Text(LanguageFile.ItemSocketBonusToolTip, item.SocketBonus, bonus.Value));
    }

    void WriteSet()
    {
        if (item.SetItems.Count == 0) return;
        var wardrobe = WardrobeManager.Instance;
        var set = item.SetOptionId;
        var name = Text(LanguageFile.ItemSetOptionName, set);
        // Counts different pieces, so two equal rings are one. The heading and the check for
        // active options both use this number.
        var worn = wardrobe.GeSetCount(set);
        lines.Heading(T(3133, "{0} ({1} of {2})", name, worn, item.SetItems.Count), LEVEL);
        // Without a set name or with requirements turned off, only the list of pieces is left out;
        // the options still follow.
        if (name != "" && data.AddRequirements)
            foreach (var piece in item.SetItems)
            {
                var isPieceWorn = wardrobe.IsSetItem(piece.Id, set);
                lines.Line(Item.Qualify(Item.GetNameSimple(piece), name), isPieceWorn ? ANCIENT : DISABLED);
            }

        var group = lines.BeginGroup();
        // The key is the number of pieces that an option needs. With 3 worn pieces, options for 2
        // and 3 are active and those for 4 are disabled.
        foreach (var (pieces, options) in item.SetOptions)
            foreach (var option in options)
            {
                // The mastery options of all worn pieces add up.
                var value = option.IsMastery && IsWorn ? wardrobe.GetSetOptionValue(set, option.Id) : option.Value;
                var format = LanguageManager.GetText(LanguageFile.ItemSetOptionText, option.Id, "");
                // An option without a text still shows its bare value.
                var text = format == "" ? CurrencyConverter.ConvertToString(value) : CurrencyConverter.Fill(format, value);
                var isActive = worn >= pieces;
                // The number of pieces has a colour of its own, set by a tag inside the text. The
                // rest of the line keeps the colour passed to Line.
                var tint = DatabaseManager.GetColor(isActive ? LEVEL : DISABLED).RgbHex;
                group.Line(T(3132, "<color=#{0}>{1} pieces</color>  {2}", tint, pieces, text), isActive ? COMMON : DISABLED);
            }
    }

    void WriteContents()
    {
        if (item.ItemsBagData.Count > 0) lines.Heading(T(2671, "One of these is inside"), OPTION).Blank();
        foreach (var entry in item.ItemsBagData) lines.Line(ContentText(entry), entry.Color);
    }

    static string ContentText(ItemBagData entry)
    {
        var name = Text(LanguageFile.ItemName, entry.ItemId);
        // Set name and "Excellent" change the name itself, so they must be applied before the
        // builder takes it over. The details after that are only appended, each if its flag is
        // set.
        if (entry.IsFlag(ContentFlag.ANCIENT)) name = Item.Qualify(name, Text(LanguageFile.ItemSetOptionName, entry.Ancient));
        if (entry.IsFlag(ContentFlag.EXCELLENT)) name = Item.Qualify(name, T(306, "Excellent"));
        var text = new StringBuilder(name);
        if (entry.IsFlag(ContentFlag.QUALITY)) text.Append($" ({Text(LanguageFile.ItemQuality, entry.QualityId)}) ");
        if (entry.IsFlag(ContentFlag.STACK)) text.Append($" x{Range(entry.StackMin, entry.StackMax)}");
        if (entry.IsFlag(ContentFlag.LEVEL)) text.Append($" +{Range(entry.LevelMin, entry.LevelMax)}");
        if (entry.IsFlag(ContentFlag.LUCK))
            text.Append(" +").Append(entry.Luck switch { 1 => T(305, "Luck").ToString(), 2 => T(2670, "Luck, by chance").ToString(), _ => "" });
        if (entry.IsFlag(ContentFlag.OPTION)) text.Append($" {T(473, "Option")}: {Range(entry.OptionMin, entry.OptionMax)}");
        if (entry.IsFlag(ContentFlag.SOCKET)) text.Append($" {T(546, "Sockets")}: {Range(entry.SocketMin, entry.SocketMax)}");
        if (entry.IsFlag(ContentFlag.EXPIRATION_TIME)) text.Append($" \n{T(2244, "Time: {0}", MyUtil.SecToString(entry.ExpirationTime, seconds: false))}");
        return text.ToString();

        // Equal ends give one number: 3 and 3 become "3", but 1 and 5 become "(1 ~ 5)".
        static string Range(int least, int most) => MyUtil.BuildString(least == most ? "{0}" : "({0} ~ {1})", least, most);
    }
}
