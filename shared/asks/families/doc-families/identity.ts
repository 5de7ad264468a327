/*
 * Maps what people call their personal documents, such as passports, licences, civil certificates
 * and residence papers, to one family id for each kind. The ids are what familyById looks up,
 * while the names travel through defs(), which records the family's id, the language and whether
 * the name is a plural with each alias. The entries are plain data made on import and hold no
 * state. In DOC_FAMILIES they come after TAX and before HEALTH.
 */
import { english, fam } from '../doc-family.ts';

/**
 * "id" and "licence" don't stand alone here but with another word, as in "my id" or "her licence";
 * the bare words would also claim texts about other ids and licences. "passport" is listed under
 * both languages on purpose of lookup by language: it yields two aliases in the 'strict' group,
 * alike but for lang. "work permit" and "giấy phép lái xe" contain "permit" and "giấy phép", which
 * are names of the permit family in LAW, so a change to either list can affect how the other's
 * names overlap.
 */
export const IDENTITY = [
  fam('passport', 'identity', {
    en: english('passport|passport copy|passport photo page|passport scan|passport page'),
    vi: 'hộ chiếu|passport|bản sao hộ chiếu|sổ hộ chiếu',
  }),
  fam('id-card', 'identity', {
    en: english(
      'id card|identity card|national id|national id card|photo id|government id|state id|identification card|citizen card|personal id|id copy|copy of id|id document|identity document|proof of id|proof of identity|my id|your id|his id|her id|their id',
    ),
    vi: 'căn cước|căn cước công dân|cccd|cmnd|chứng minh nhân dân|chứng minh thư|thẻ căn cước|cmt|giấy tờ tùy thân|giấy tờ tuỳ thân|thẻ cccd',
  }),
  fam('driving-licence', 'identity', {
    en: english(
      "driver's license|drivers license|driver license|driving licence|driving license|driver's licence|learner permit|learners permit|driving permit|international driving permit|my licence|your licence|his licence|her licence",
    ),
    vi: 'bằng lái|bằng lái xe|giấy phép lái xe|gplx|bằng lái ô tô|bằng lái xe máy|giấy phép lái xe quốc tế',
  }),
  fam('birth-certificate', 'identity', {
    en: english('birth certificate|birth cert|certificate of live birth'),
    vi: 'giấy khai sinh|khai sinh|bản sao khai sinh|trích lục khai sinh|gks',
  }),
  fam('marriage-certificate', 'identity', {
    en: english(
      'marriage certificate|marriage license|marriage licence|wedding certificate|marriage cert|certificate of marriage',
    ),
    vi: 'giấy đăng ký kết hôn|đăng ký kết hôn|giấy kết hôn|giấy chứng nhận kết hôn|đkkh|trích lục kết hôn',
  }),
  fam('death-certificate', 'identity', {
    en: english('death certificate|death cert'),
    vi: 'giấy chứng tử|giấy khai tử|giấy báo tử|trích lục khai tử',
  }),
  fam('divorce-papers', 'identity', {
    en: english('divorce decree|divorce certificate|divorce agreement|divorce paper|divorce settlement'),
    vi: 'quyết định ly hôn|giấy ly hôn|bản án ly hôn|đơn ly hôn|thỏa thuận ly hôn',
  }),
  fam('social-security-card', 'identity', {
    en: english('social security card|ss card|ssn card|social security letter'),
    vi: 'thẻ an sinh xã hội|thẻ ssn|giấy an sinh xã hội',
  }),
  fam('residence-permit', 'identity', {
    en: english(
      'residence permit|green card|permanent resident card|resident card|residency permit|work permit|employment authorization|ead card|biometric residence permit|temporary residence card',
    ),
    vi: 'thẻ xanh|thẻ tạm trú|thẻ thường trú|giấy phép lao động|thẻ cư trú|thẻ thường trú nhân',
  }),
  fam('household-book', 'identity', {
    en: english(
      'household registration|household book|family register|proof of residence|residence certificate|certificate of residence',
    ),
    vi: 'sổ hộ khẩu|hộ khẩu|giấy xác nhận cư trú|xác nhận cư trú|sổ tạm trú|đăng ký tạm trú|ct07|xác nhận thông tin cư trú|kt3',
  }),
  fam('criminal-record', 'identity', {
    en: english(
      'background check|criminal record check|police clearance|police certificate|police clearance certificate|criminal background check|certificate of good conduct|dbs check',
    ),
    vi: 'lý lịch tư pháp|phiếu lý lịch tư pháp|lý lịch tư pháp số 1|lý lịch tư pháp số 2|lltp',
  }),
  fam('citizenship', 'identity', {
    en: english(
      'citizenship certificate|naturalization certificate|certificate of citizenship|certificate of naturalization|naturalisation certificate',
    ),
    vi: 'giấy chứng nhận quốc tịch|giấy xác nhận quốc tịch|chứng nhận nhập tịch|giấy quốc tịch',
  }),
];
