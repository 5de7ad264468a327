/*
 * Supplies the names of legal and business papers, from contracts and wills to permits and consent
 * forms. Most entries hand their English names to english(), while three write the whole string
 * themselves, with singular names before a semicolon and plurals after it. Vietnamese strings have
 * no such second part. DOC_FAMILIES places the entries after SCHOOL and before TRAVEL, and defs()
 * turns their names into aliases, with plural set to true for those that come from the plurals.
 */
import { english, fam } from '../doc-family.ts';

/**
 * In the strings with a semicolon the two sides needn't pair up: "bylaws" stands only before it
 * and "incorporation documents" only after it. A name added there needs its plural written by
 * hand, which also allows "powers of attorney", where the first word changes. The will family has
 * "last will" and "living will" but not "will" alone, which would match the everyday verb. "hợp
 * đồng" and "contract" are the broadest names and recur inside narrower ones, such as "hợp đồng
 * thuê nhà" of lease in HOME, so text naming a lease contains a name of contract as well.
 */
export const LAW = [
  fam('contract', 'law', {
    en: english(
      'contract|agreement|service agreement|service contract|signed agreement|partnership agreement|terms of service|letter of intent|memorandum of understanding|mou|addendum|amendment|contract addendum|vendor contract',
    ),
    vi: 'hợp đồng|bản hợp đồng|thỏa thuận|thoả thuận|biên bản thỏa thuận|phụ lục hợp đồng|hđ|biên bản ghi nhớ|hợp đồng nguyên tắc|hợp đồng kinh tế',
  }),
  fam('nda', 'law', {
    en: english(
      'nda|non-disclosure agreement|confidentiality agreement|non disclosure|mutual nda|non-compete agreement',
    ),
    vi: 'nda|thỏa thuận bảo mật|cam kết bảo mật|hợp đồng bảo mật|thỏa thuận bảo mật thông tin',
  }),
  fam('will', 'law', {
    en: 'last will|will and testament|last will and testament|living will|living trust|trust document|family trust|estate plan|trust agreement;last wills|trust documents|living trusts|trust agreements',
    vi: 'di chúc|bản di chúc|giấy thừa kế|văn bản thừa kế|khai nhận di sản|thỏa thuận phân chia di sản',
  }),
  fam('power-of-attorney', 'law', {
    en: 'power of attorney|poa|letter of authorization|authorization letter|authorisation letter|healthcare proxy|proxy form;powers of attorney|authorization letters|letters of authorization',
    vi: 'giấy ủy quyền|giấy uỷ quyền|ủy quyền|uỷ quyền|hợp đồng ủy quyền|văn bản ủy quyền',
  }),
  fam('court-document', 'law', {
    en: english(
      'court document|court order|summons|subpoena|judgment|lawsuit|complaint|legal notice|cease and desist|affidavit|custody agreement|restraining order|jury summons|settlement agreement',
    ),
    vi: 'bản án|quyết định của tòa|giấy triệu tập|đơn khởi kiện|đơn kiện|trát tòa|giấy mời của tòa|quyết định tòa án|đơn tố cáo|đơn khiếu nại',
  }),
  fam('articles', 'law', {
    en: 'articles of incorporation|articles of organization|certificate of incorporation|operating agreement|bylaws|company formation document|incorporation certificate|shareholder agreement|certificate of formation|cap table;operating agreements|incorporation documents|shareholder agreements|cap tables',
    vi: 'điều lệ công ty|điều lệ|biên bản góp vốn|thỏa thuận cổ đông|hồ sơ thành lập công ty|quyết định thành lập|danh sách cổ đông|thỏa thuận góp vốn',
  }),
  fam('business-licence', 'law', {
    en: english(
      'business license|business licence|business registration|trade license|business permit|seller permit|certificate of good standing|business registration certificate|food permit|liquor license',
    ),
    vi: 'giấy phép kinh doanh|gpkd|đăng ký kinh doanh|đkkd|giấy chứng nhận đăng ký doanh nghiệp|giấy phép đầu tư|đăng ký doanh nghiệp|gcn đkdn|giấy đăng ký kinh doanh',
  }),
  fam('insurance-policy', 'law', {
    en: english(
      'insurance policy|insurance certificate|certificate of insurance|life insurance policy|life insurance|insurance contract|liability insurance|umbrella policy|insurance document|insurance paper',
    ),
    vi: 'hợp đồng bảo hiểm|giấy chứng nhận bảo hiểm|bảo hiểm nhân thọ|hợp đồng bảo hiểm nhân thọ|đơn bảo hiểm|giấy bảo hiểm',
  }),
  fam('patent', 'law', {
    en: english(
      'patent|patent application|trademark|trademark registration|copyright registration|trademark certificate',
    ),
    vi: 'bằng sáng chế|đăng ký nhãn hiệu|giấy chứng nhận nhãn hiệu|đăng ký bản quyền|đăng ký sở hữu trí tuệ',
  }),
  fam('permit', 'law', {
    en: english('permit|building permit|construction permit|planning permission|event permit'),
    vi: 'giấy phép|giấy phép xây dựng|gpxd|giấy phép sửa chữa|giấy phép con',
  }),
  fam('consent-form', 'law', {
    en: english(
      'consent form|permission slip|waiver|liability waiver|release form|parental consent|photo release|medical consent form',
    ),
    vi: 'giấy đồng ý|phiếu đồng ý|giấy cam kết|bản cam kết|đơn cam kết|giấy đồng thuận',
  }),
];
