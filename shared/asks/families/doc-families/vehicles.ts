/*
 * Builds the papers about cars and motorcycles as data at import, from ownership and insurance to
 * repairs, fines and accidents. Every family here gives both en and vi, so the lexicon's names for
 * these two languages are overridden, while other languages can still come from it by id. Plurals
 * exist for the English names through english.
 */
import { english, fam } from '../doc-family.ts';

/**
 * Several names contain a word that another family lists alone. "police report" holds the work
 * papers' "report" at 7 but starts at 0 itself, so it takes the whole stretch; without it the same
 * words would count as a plain report. "certificate of title" and the school's "certificate" both
 * start at 0, and there the longer one wins. Spellings such as "đăng ký xe" and "đăng kí xe" are
 * listed apart because fam keeps them as different names.
 */
export const VEHICLES = [
  fam('vehicle-registration', 'vehicles', {
    en: english(
      'vehicle registration|car registration|registration card|auto registration|truck registration|v5c|motorcycle registration|registration certificate|log book',
    ),
    vi: 'đăng ký xe|giấy đăng ký xe|cà vẹt|cà vẹt xe|cavet|cavet xe|giấy tờ xe|đăng kí xe|giấy xe',
  }),
  fam('vehicle-title', 'vehicles', {
    en: english('car title|vehicle title|pink slip|auto title|certificate of title'),
    vi: 'giấy chủ quyền xe|giấy chứng nhận sở hữu xe',
  }),
  fam('car-insurance', 'vehicles', {
    en: english(
      'car insurance|auto insurance|car insurance card|auto insurance card|car insurance policy|auto insurance policy|vehicle insurance|auto policy|motor insurance|proof of insurance|motorcycle insurance',
    ),
    vi: 'bảo hiểm xe|bảo hiểm ô tô|bảo hiểm xe máy|bảo hiểm thân vỏ|bảo hiểm trách nhiệm dân sự|giấy bảo hiểm xe|bảo hiểm xe ô tô|bảo hiểm xe hơi',
  }),
  fam('vehicle-inspection', 'vehicles', {
    en: english(
      'vehicle inspection|smog certificate|smog check|emissions test|mot certificate|car inspection|vehicle inspection report|safety inspection',
    ),
    vi: 'đăng kiểm|giấy đăng kiểm|sổ đăng kiểm|tem đăng kiểm|giấy chứng nhận kiểm định',
  }),
  fam('vehicle-sale', 'vehicles', {
    en: english(
      'bill of sale|car contract|car purchase agreement|car lease|auto lease|auto loan|car loan|vehicle purchase agreement|car loan statement',
    ),
    vi: 'hợp đồng mua bán xe|giấy mua bán xe|hợp đồng mua xe|hợp đồng vay mua xe|giấy bán xe',
  }),
  fam('vehicle-service', 'vehicles', {
    en: english(
      'service record|car repair invoice|repair invoice|maintenance record|oil change receipt|repair bill|repair estimate|service history|mechanic invoice',
    ),
    vi: 'phiếu bảo dưỡng|lịch sử bảo dưỡng|phiếu sửa chữa|hóa đơn sửa xe|sổ bảo dưỡng',
  }),
  fam('parking-ticket', 'vehicles', {
    en: english(
      'parking ticket|speeding ticket|traffic ticket|traffic fine|citation|toll bill|toll statement|parking fine|parking permit',
    ),
    vi: 'biên bản phạt|vé phạt|giấy phạt|biên bản vi phạm giao thông|phạt nguội|quyết định xử phạt|thẻ gửi xe|vé gửi xe',
  }),
  fam('accident-report', 'vehicles', {
    en: english(
      'accident report|police report|crash report|insurance claim|claim form|incident report|damage report',
    ),
    vi: 'biên bản tai nạn|hồ sơ bồi thường|biên bản công an|biên bản hiện trường|yêu cầu bồi thường|báo cáo sự cố',
  }),
];
