/*
 * Gathers the names of papers about renting, buying, insuring and running a home, along with
 * manuals and recipes. Each fam call takes an id, the group 'home' and the names by language; the
 * six bills from electric-bill to utility-bill also pass true as a fourth argument, which the
 * other entries leave out. DOC_FAMILIES copies the entries in when it loads, after HEALTH and
 * before VEHICLES, and defs() walks them in that order to fill its alias groups. It does so once
 * and keeps the result, so an entry added at run time after that would have no aliases there.
 */
import { english, fam } from '../doc-family.ts';

/**
 * Some names lie within names of other families: "tiền điện" of electric-bill begins "tiền điện
 * nước" of utility-bill, and "mặt bằng" of floor-plan ends "hợp đồng thuê mặt bằng" of lease. Look
 * for such overlaps before adding a short name, because a text with the longer one contains both.
 * Accents matter too: asTyped adds a form without them only if it has several words or at least
 * five characters, and not if all its words are English. "hđtn" is one word of four letters, so it
 * is known only as typed, and "mat bang" is dropped where the vocabulary has both words.
 */
export const HOME = [
  fam('lease', 'home', {
    en: english(
      'lease|lease agreement|rental agreement|rental contract|tenancy agreement|apartment lease|house lease|sublease|lease contract|rent agreement|office lease|sublet agreement',
    ),
    vi: 'hợp đồng thuê nhà|hợp đồng thuê|hợp đồng thuê căn hộ|hợp đồng thuê phòng|hđ thuê nhà|hợp đồng thuê văn phòng|hợp đồng cho thuê nhà|hợp đồng thuê mặt bằng|hđtn',
  }),
  fam(
    'electric-bill',
    'home',
    {
      en: english(
        'electric bill|electricity bill|power bill|electricity statement|light bill|electric statement',
      ),
      vi: 'hóa đơn điện|hoá đơn điện|hóa đơn tiền điện|tiền điện|giấy báo tiền điện',
    },
    true,
  ),
  fam(
    'water-bill',
    'home',
    {
      en: english('water bill|water and sewer bill|sewer bill|water statement'),
      vi: 'hóa đơn nước|hoá đơn nước|hóa đơn tiền nước|tiền nước|giấy báo tiền nước',
    },
    true,
  ),
  fam(
    'gas-bill',
    'home',
    {
      en: english('gas bill|heating bill|gas statement|natural gas bill'),
      vi: 'hóa đơn gas|hoá đơn gas|tiền gas|hóa đơn ga',
    },
    true,
  ),
  fam(
    'internet-bill',
    'home',
    {
      en: english(
        'internet bill|broadband bill|wifi bill|cable bill|internet statement|cable and internet bill',
      ),
      vi: 'hóa đơn internet|hoá đơn internet|hóa đơn mạng|tiền mạng|cước internet|hóa đơn wifi|tiền wifi|cước mạng',
    },
    true,
  ),
  fam(
    'phone-bill',
    'home',
    {
      en: english(
        'phone bill|cell phone bill|mobile bill|telephone bill|cell bill|mobile phone bill|phone statement',
      ),
      vi: 'hóa đơn điện thoại|hoá đơn điện thoại|cước điện thoại|tiền điện thoại|hóa đơn di động|cước di động',
    },
    true,
  ),
  fam(
    'utility-bill',
    'home',
    {
      en: english(
        'utility bill|utility statement|proof of address|address proof|trash bill|garbage bill|service charge statement|hoa statement|hoa bill',
      ),
      vi: 'hóa đơn điện nước|hóa đơn dịch vụ|phí quản lý chung cư|hóa đơn sinh hoạt|phí dịch vụ chung cư|tiền điện nước',
    },
    true,
  ),
  fam('mortgage', 'home', {
    en: english(
      'mortgage|mortgage statement|mortgage agreement|home loan statement|mortgage document|mortgage contract|mortgage paper|home loan agreement',
    ),
    vi: 'hợp đồng thế chấp|hợp đồng vay mua nhà|vay mua nhà|hợp đồng vay thế chấp|giấy tờ thế chấp',
  }),
  fam('property-deed', 'home', {
    en: english(
      'deed|property deed|house deed|title deed|warranty deed|land title|land certificate|deed of sale|quitclaim deed|title report',
    ),
    vi: 'sổ đỏ|sổ hồng|giấy chứng nhận quyền sử dụng đất|sổ đất|sổ nhà|gcnqsdđ|giấy tờ nhà đất|giấy tờ nhà|giấy tờ đất|sổ hồng chung cư',
  }),
  fam('home-sale', 'home', {
    en: english(
      'purchase agreement|home purchase agreement|closing disclosure|closing document|closing statement|settlement statement|house contract|sale and purchase agreement|escrow document|real estate contract',
    ),
    vi: 'hợp đồng mua bán nhà|hợp đồng mua nhà|hợp đồng đặt cọc|hợp đồng chuyển nhượng|hợp đồng mua bán căn hộ|giấy đặt cọc|hợp đồng cọc|hợp đồng mua bán đất',
  }),
  fam('home-insurance', 'home', {
    en: english(
      'home insurance|homeowners insurance|renters insurance|house insurance policy|home insurance policy|renters insurance policy|homeowners policy|flood insurance policy|contents insurance|insurance for the house|insurance for our house|insurance for the home',
    ),
    vi: 'bảo hiểm nhà|bảo hiểm nhà ở|bảo hiểm cháy nổ|hợp đồng bảo hiểm nhà',
  }),
  fam('inspection-report', 'home', {
    en: english(
      'inspection report|home inspection|home inspection report|appraisal|house appraisal|appraisal report|survey report|move in checklist|move-in inspection|inventory report',
    ),
    vi: 'biên bản bàn giao nhà|biên bản bàn giao|biên bản kiểm tra|báo cáo thẩm định|chứng thư thẩm định giá|biên bản bàn giao căn hộ',
  }),
  fam('floor-plan', 'home', {
    en: english(
      'floor plan|floorplan|blueprint|house plan|architectural drawing|site plan|building plan|plot plan',
    ),
    vi: 'bản vẽ|bản vẽ nhà|mặt bằng|sơ đồ mặt bằng|bản thiết kế|bản vẽ thiết kế|sơ đồ nhà|bản vẽ hoàn công',
  }),
  fam('manual', 'home', {
    en: english(
      'manual|user manual|instruction manual|user guide|owners manual|owner manual|instruction booklet|assembly instruction|quick start guide',
    ),
    vi: 'hướng dẫn sử dụng|sách hướng dẫn|tài liệu hướng dẫn|hdsd|hướng dẫn lắp đặt|sổ tay hướng dẫn',
  }),
  fam('recipe', 'home', {
    en: english('recipe|cookbook|meal plan|shopping list|grocery list|menu'),
    vi: 'công thức nấu ăn|công thức|thực đơn|danh sách mua sắm|danh sách đi chợ',
  }),
];
