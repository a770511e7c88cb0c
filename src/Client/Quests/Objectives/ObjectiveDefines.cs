/*
 * Turns an objective into a sentence and a colour. Build fetches a sentence by ConditionId and
 * fills it with the names from GetParamValue and the amounts.
 */
using System.Globalization;
using Talveria.Client.Events;
using Talveria.Client.Items;

namespace Talveria.Client.Quests;

/// <summary>Formats objectives for display.</summary>
public static class ObjectiveDefines
{
    /// <summary>
    /// The order of the cases matters: a name sent by the server wins over the lookup by type, and
    /// an unknown type falls back to the bare id.
    /// </summary>
    public static string GetParamValue(ObjectiveParam? param) => param switch
    {
        null => "",
        { Name: not "" } => param.Name,
        { Type: ObjectiveParam.MONSTER } => LanguageManager.GetText(LanguageFile.Monster, param.Id),
        { Type: ObjectiveParam.ITEM } => Item.NameOf(param.Id),
        { Type: ObjectiveParam.EVENT } => EventManager.GetEventName(param.Id),
        { Type: ObjectiveParam.JOB_QUEST } => DatabaseManager.GetJobQuestName(param.Id),
        _ => param.Id.ToString(CultureInfo.InvariantCulture),
    };

    /// <param name="isObjective">True for quests. Other goals have other sentences, whose first value is the needed amount.</param>
    public static string Build(ObjectiveData? objectiveData, bool isObjective)
    {
        if (objectiveData is not { } data) return "";
        var names = data.Params.Select(GetParamValue);
        // The order must match the places in the sentences. With the name Wolf and 3 of 10, a
        // quest passes Wolf, 3, 10, but another goal passes 10, Wolf.
        object[] values = isObjective ? [.. names, data.Amount, data.MaxAmount] : [data.MaxAmount, .. names];
        var file = isObjective ? LanguageFile.Objectives : LanguageFile.AchievementsConditions;
        return MyUtil.BuildString(LanguageManager.GetText(file, data.ConditionId), values);
    }

    public static Color GetColor(ObjectiveData? objectiveData) => objectiveData?.State switch
    {
        ObjectiveData.DONE => ItemColorType.GetColor(ItemColorType.EXCELLENT),
        ObjectiveData.CLOSED => ItemColorType.GetColor(ItemColorType.DISABLED),
        _ => Color.White,
    };
}
