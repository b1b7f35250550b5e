namespace Morvane.Rules;

/// <summary>
/// All packs that the shop can sell. The server and the store use these names. The numeric values are saved, so add new packs at the end.
/// </summary>
public enum E_ShopItemType
{
    pack_super, pack_mega, pack_brilliant, pack_ultimate,
    pack_thunder_s, pack_thunder_l, pack_thunder_xl,
    pack_remove_ads,
    pack_coins_240, pack_coins_720, pack_coins_1340, pack_coins_2940, pack_coins_6240, pack_coins_13340,
    dynamic_starter_pack, dynamic_remove_ads, dynamic_piggy_bank,
    dynamic_undo, dynamic_undo_l, dynamic_undo_xl,
    dynamic_thunder, dynamic_thunder_l, dynamic_thunder_xl,
    dynamic_wands, dynamic_wands_l, dynamic_wands_xl,
    dynamic_shuffle, dynamic_shuffle_l, dynamic_shuffle_xl,
    dynamic_coins, dynamic_coins_l, dynamic_coins_xl,
    dynamic_combi_deal, dynamic_combi_deal_l, dynamic_combi_deal_xl,
    holiday_black_friday, holiday_black_friday_l, holiday_black_friday_xl,
    holiday_cyber_monday, holiday_cyber_monday_l, holiday_cyber_monday_xl,
    holiday_labor_day, holiday_labor_day_l, holiday_labor_day_xl,
    holiday_blue_monday, holiday_blue_monday_l, holiday_blue_monday_xl,
    holiday_halloween, holiday_halloween_l, holiday_halloween_xl,
    holiday_christmas, holiday_christmas_l, holiday_christmas_xl,
    holiday_new_year, holiday_new_year_l, holiday_new_year_xl,
    holiday_easter, holiday_easter_l, holiday_easter_xl,
    holiday_april_fools, holiday_april_fools_l, holiday_april_fools_xl,
    holiday_thanksgiving, holiday_thanksgiving_l, holiday_thanksgiving_xl,
    holiday_st_patricks, holiday_st_patricks_l, holiday_st_patricks_xl,
    holiday_earth_day, holiday_earth_day_l, holiday_earth_day_xl,
    holiday_valentine, holiday_valentine_l, holiday_valentine_xl,
    holiday_independence, holiday_independence_l, holiday_independence_xl,
    zen_a, zen_b, zen_c,
    tournament_thunder, tournament_thunder_l, tournament_thunder_xl,

    /// <summary>No pack, or one that this version of the game doesn't know.</summary>
    unknown,
}
