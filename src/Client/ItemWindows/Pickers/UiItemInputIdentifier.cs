namespace Talveria.Client.ItemWindows;

/// <summary>Finds items by a part of their names, in the language of the moment: <c>Changed = new UiItemInputIdentifier(found).FindIdInText</c>.</summary>
public sealed class UiItemInputIdentifier(Signal<List<int>> findItemIndexEvent)
{
    public void FindIdInText(string text) => findItemIndexEvent.Invoke(
        [.. LanguageManager.GetTexts(LanguageFile.ItemName)?.Where(name => MyUtil.IsFound(name.Value.Value, text)).Select(static name => name.Key) ?? []]);
}
