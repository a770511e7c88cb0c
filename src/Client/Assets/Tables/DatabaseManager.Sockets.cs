/*
 * Answers lookups of socket, errtel and pentagram rows. Socket rows are reachable in two ways: by
 * id in s_itemSocket, and grouped by type in s_itemSocketsByType. ReadSocket keeps both in step,
 * because Load uses it as the row reader for the first collection and it adds the same object to
 * the second.
 */
namespace Talveria.Client.Assets;

// Sockets, pentagrams, and the errtels that fit into pentagrams
partial class DatabaseManager
{
    static readonly SortedList<byte, ItemSocket> s_itemSocket = [];
    static readonly SortedList<int, List<ItemSocket>> s_itemSocketsByType = [];
    static readonly SortedList<int, ItemSocketBonus> s_itemSocketBonus = [];
    static readonly SortedList<ushort, ItemSocketSeed> s_itemSocketSeed = [];
    static readonly SortedList<int, ItemErrtel> s_itemErrtel = [];
    static readonly SortedList<ushort, ItemPentagram> s_itemPentagram = [];
    static readonly SortedList<int, ItemPentagramOption> s_itemPentagramOption = [];

    public static ItemSocket? GetItemSocket(byte id) => s_itemSocket.GetValueOrDefault(id);
    /// <summary>
    /// If several rows share a type and subtype, the one with the lowest id is returned, not the
    /// first in the file. A byte argument alone selects the overload above, which looks up the id.
    /// </summary>
    public static ItemSocket? GetItemSocket(int type, int subType) =>
        s_itemSocket.Values.FirstOrDefault(row => row.Type == type && row.SubType == subType);

    /// <summary>All options of an element such as fire, in file order.</summary>
    public static IReadOnlyList<ItemSocket>? GetItemSockets(int type) => s_itemSocketsByType.GetValueOrDefault(type);

    public static ItemSocketBonus? GetItemSocketBonus(int id) => s_itemSocketBonus.GetValueOrDefault(id);
    public static ItemSocketSeed? GetItemSocketSeed(ushort id) => s_itemSocketSeed.GetValueOrDefault(id);

    public static ItemErrtel? GetItemErrtel(int id) => s_itemErrtel.GetValueOrDefault(id);
    /// <summary>
    /// Scans in id order, so the lowest id wins if several rows match.
    /// </summary>
    public static ItemErrtel? GetItemErrtel(int item, int rank, int option) =>
        s_itemErrtel.Values.FirstOrDefault(row => row.Item == item && row.Rank == rank && row.Option == option);
    public static List<ItemErrtel> GetItemErrtel(int item, int rank) =>
        [.. s_itemErrtel.Values.Where(row => row.Item == item && row.Rank == rank)];

    public static ItemPentagram? GetItemPentagram(ushort id) => s_itemPentagram.GetValueOrDefault(id);
    public static ItemPentagramOption? GetItemPentagramOption(int id) => s_itemPentagramOption.GetValueOrDefault(id);

    /// <summary>Reads a row, and adds it to the list of its type.</summary>
    static ItemSocket ReadSocket(LineReader line)
    {
        // The row is parsed before the grouped list is touched, so a line that fails to parse
        // leaves no trace in either collection.
        var socket = ItemSocket.Read(line);
        if (!s_itemSocketsByType.TryGetValue(socket.Type, out var sockets)) s_itemSocketsByType.Add(socket.Type, sockets = []);
        // Load calls this only for the first line of an id, so a repeated id does not appear twice
        // here.
        sockets.Add(socket);
        return socket;
    }
}
