/*
 * Asks for the art behind the cursor types and the ids in the language and item tables, so that an
 * entry without art fails a test. Requesting an asset asserts nothing by itself: the TestGame
 * collects what could not be found in MissingAssets. The icon and model tests therefore make their
 * requests first and call AssertNothingIsMissing last, while the cursor test compares the returned
 * textures directly.
 */
using Talveria.Art.Figures;
using Talveria.Client.Ui;

namespace Talveria.Tests.Client;

/// <summary>Checks that everything with a name in the language files has its art.</summary>
public sealed class ContentTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Every_item_skill_buff_and_monster_has_an_icon()
    {
        Show(LanguageFile.ItemName, static (picture, id) => picture.SetItemIcon((ushort)id));
        Show(LanguageFile.SkillName, static (picture, id) => picture.SetSkillIcon(id));
        Show(LanguageFile.BuffName, static (picture, id) => picture.SetBuffIcon(id, version: 1));
        Show(LanguageFile.Monster, static (picture, id) => picture.SetMonsterIcon(id));
        AssertNothingIsMissing();

        static void Show(LanguageFile file, Action<Picture, int> show)
        {
            foreach (var id in Named(file)) show(Game.Root.Add(new Picture()), id);
        }
    }

    [Fact]
    public void Every_mouse_cursor_has_an_image()
    {
        var cursors = Enum.GetValues<CursorType>().Select(AssetManager.GetCursor).ToList();
        // OfType drops nulls and Distinct drops repeats, so the counts match only if every cursor
        // type has a texture of its own.
        Assert.Equal(cursors.Count, cursors.OfType<Texture>().Distinct().Count());
        // A value outside the enum gets the idle cursor.
        Assert.Same(cursors[(int)CursorType.Idle], AssetManager.GetCursor((CursorType)byte.MaxValue));
    }

    [Fact, Long]
    public void Every_monster_and_wearable_item_has_a_model_and_every_buff_an_effect()
    {
        foreach (var id in Named(LanguageFile.Monster)) Spawn(AssetBundleID.GetMonsterBundle(id, 1), $"Monster{id}");
        foreach (var id in Named(LanguageFile.BuffName)) Spawn(AssetBundleID.GetBuffBundle(id, 1), $"Buff_{id}");
        foreach (var item in ItemEntry.All.Where(static item => item is { Slot: >= 0, Model: not "-" }))
            Spawn(AssetBundleID.GetItemModelBundle(1, $"{item.Id}"), $"{item.Id}");
        AssertNothingIsMissing();

        static void Spawn(string bundle, string asset) => RCManagerAsync.LoadSceneObjectAsset(bundle, asset);
    }

    static IEnumerable<int> Named(LanguageFile file) => LanguageManager.GetTexts(file)!.Keys;

    void AssertNothingIsMissing()
    {
        // Loading takes game time, so without these seconds the check could pass before a failure
        // is recorded.
        _game.Step(20);
        Assert.Equal("", string.Join("\n", _game.MissingAssets));
    }
}
