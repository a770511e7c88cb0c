namespace Talveria.Client.Ui;

/// <summary>A check box in a list of filters. Its text comes from one of the language files.</summary>
public sealed class UIAuctionHouseSearchEquipment : CheckBox
{
    int _textId;
    Caption _words;
    LanguageFile _languageFile = LanguageFile.Text;

    /// <summary>The filter's value: a flag, an item ID or a class bit. Hides <see cref="Toggle.Id"/>, which is an int.</summary>
    public new uint Id { get; private set; }

    public string Text => Caption.ToString();

    /// <param name="words">Replaces the text from the language file.</param>
    public void SetData(uint id, int textId, LanguageFile languageFile, Caption words = default)
    {
        Id = id;
        _textId = textId;
        _languageFile = languageFile;
        _words = words;
        UpdateText();
    }

    public void UpdateText() => Caption = _words.IsEmpty ? LanguageManager.GetText(_languageFile, _textId) : _words;

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(LanguageManager.OnChangeLanguage, UpdateText);
    }
}
