/*
 * Lists the packs on sale as two blocks of 41 members, first those ending in _t1 and then those
 * ending in _rest, so that a pack's two price tiers share a name up to the suffix.
 */
namespace Morvane.Player;

/// <summary>Product ids in the store. Each pack exists in two price tiers.</summary>
public enum E_IAPProduct : ushort
{
    /// <summary>
    /// No member has an explicit value, so numbering starts at 0 here and runs to 40 at the end of
    /// this block. Inserting, removing or moving a member changes the number of those after it.
    /// </summary>
    pack_super_t1, pack_mega_t1, pack_brilliant_t1, pack_ultimate_t1,
    pack_thunder_s_t1, pack_thunder_l_t1, pack_thunder_xl_t1,
    pack_remove_ads_t1,
    pack_coins_240_t1, pack_coins_720_t1, pack_coins_1340_t1, pack_coins_2940_t1, pack_coins_6240_t1, pack_coins_13340_t1,
    dynamic_starter_pack_t1, dynamic_remove_ads_t1, dynamic_piggy_bank_t1,
    dynamic_undos_t1, dynamic_undos_l_t1, dynamic_undos_xl_t1,
    dynamic_thunder_t1, dynamic_thunder_l_t1, dynamic_thunder_xl_t1,
    dynamic_magic_wands_t1, dynamic_magic_wands_l_t1, dynamic_magic_wands_xl_t1,
    dynamic_shuffle_t1, dynamic_shuffle_l_t1, dynamic_shuffle_xl_t1,
    dynamic_coins_t1, dynamic_coins_l_t1, dynamic_coins_xl_t1,
    dynamic_combi_deal_t1, dynamic_combi_deal_l_t1, dynamic_combi_deal_xl_t1,
    zen_a_t1, zen_b_t1, zen_c_t1,
    tournament_thunder_t1, tournament_thunder_l_t1, tournament_thunder_xl_t1,

    /// <summary>
    /// Numbering continues at 41. Mega comes before super here, the reverse of the first block, so
    /// pack_super_t1 (0) plus 41 gives pack_mega_rest, not pack_super_rest (42). Match tiers by
    /// name rather than by a fixed offset.
    /// </summary>
    pack_mega_rest, pack_super_rest, pack_brilliant_rest, pack_ultimate_rest,
    pack_thunder_s_rest, pack_thunder_l_rest, pack_thunder_xl_rest,
    pack_remove_ads_rest,
    pack_coins_240_rest, pack_coins_720_rest, pack_coins_1340_rest, pack_coins_2940_rest, pack_coins_6240_rest, pack_coins_13340_rest,
    dynamic_starter_pack_rest, dynamic_remove_ads_rest, dynamic_piggy_bank_rest,
    dynamic_undos_rest, dynamic_undos_l_rest, dynamic_undos_xl_rest,
    dynamic_thunder_rest, dynamic_thunder_l_rest, dynamic_thunder_xl_rest,
    dynamic_magic_wands_rest, dynamic_magic_wands_l_rest, dynamic_magic_wands_xl_rest,
    dynamic_shuffle_rest, dynamic_shuffle_l_rest, dynamic_shuffle_xl_rest,
    dynamic_coins_rest, dynamic_coins_l_rest, dynamic_coins_xl_rest,
    dynamic_combi_deal_rest, dynamic_combi_deal_l_rest, dynamic_combi_deal_xl_rest,
    zen_a_rest, zen_b_rest, zen_c_rest,
    tournament_thunder_rest, tournament_thunder_l_rest, tournament_thunder_xl_rest,
}
