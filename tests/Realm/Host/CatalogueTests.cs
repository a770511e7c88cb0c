/*
 * Checks how the catalogue turns tab-separated text into records, with a small record type
 * declared for the test.
 */
using Talveria.Client.Items;
using Talveria.Realm;

namespace Talveria.Tests.Realm;

public sealed class CatalogueTests
{
    const int NO_SUCH_ITEM = 60000;

    [Fact]
    public void Tables_are_parsed_into_records()
    {
        var rows = Catalogue.Parse<Ware>("// a remark\nOil\t7169x5,12+9\t1.5\tWarehouse\r\n\nAir\t-\t0\n");
        // After the number of a thing, "x5" is its count and "+9" its level. Air has no fourth
        // column and gets the default storage.
        Assert.Equal([new(7169, 5), new(12) { Level = 9 }], rows[0].Things);
        Assert.Equal([("Oil", 1.5f, StorageType.Warehouse), ("Air", 0, StorageType.None)], rows.Select(static row => (row.Name, row.Weight, row.Storage)));
        Assert.Contains("Fog", Assert.Throws<FormatException>(() => Catalogue.Parse<Ware>($"Fog\t{NO_SUCH_ITEM}\t1")).Message);
    }

    public sealed record Ware(string Name, Thing[] Things, float Weight, StorageType Storage = StorageType.None);
}
