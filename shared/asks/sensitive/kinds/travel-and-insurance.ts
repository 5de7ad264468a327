// Boarding passes and insurance cards, by what is printed on them.

import { family } from './identity-papers.ts';
import { type PaperText, positions } from './paper-text.ts';
import { bestBlock } from './term-blocks.ts';
import { compile, hitsOf, skeleton } from './terms.ts';

export const BOARDING = compile(
  'boarding pass|boarding card|thẻ lên máy bay|thẻ lên tàu bay|tarjeta de embarque|pase de abordar|carte d’embarquement|carte d’accès à bord|bordkarte|' +
    'cartão de embarque|carta d’imbarco|instapkaart|karta pokładowa|посадочный талон|biniş kartı|pas masuk pesawat|登机牌|登機證|搭乗券|탑승권|بطاقة صعود الطائرة',
  'flight|gate|seat|boarding time|boarding at|boards at|gate closes|terminal|boarding group|sequence|seq no|record locator|pnr|e-ticket no|frequent flyer|' +
    'chuyến bay|cửa ra máy bay|cửa khởi hành|số ghế|giờ lên máy bay|vuelo|puerta|asiento|vol|porte|siège|flug|flugsteig|sitzplatz|voo|portão|volo|uscita|posto|' +
    '航班|登机口|座位|便名|搭乗口|座席|편명|탑승구|좌석',
);
const FLIGHT_RE = /(?<![\p{L}\p{N}])(?:[a-z]{2}|[a-z]\d|\d[a-z]) ?\d{2,4}(?![\p{L}\p{N}])/gu;
const SEAT_RE = /(?<![\p{L}\p{N}])\d{1,2}[a-k](?![\p{L}\p{N}])/gu;

export function isBoardingPass(paper: PaperText): boolean {
  const hits = hitsOf(BOARDING, paper.words);
  if (hits.length === 0) return false;
  const values = [...positions(paper.folded, FLIGHT_RE), ...positions(paper.folded, SEAT_RE)].sort(
    (a, b) => a - b,
  );
  return bestBlock(paper.text, hits, values).some(
    ({ titles, fields, values: held, prose }) =>
      !prose && ((titles > 0 && (fields > 0 || held > 0 || paper.isShort)) || (fields >= 3 && held > 0)),
  );
}

const BAR_CODE_RE =
  /(?<![A-Z0-9])M[1-4][A-Z][A-Z .'-]{0,18}\/[A-Z .'-]{0,18}E?[A-Z0-9]{5,7} {0,2}[A-Z]{6}[A-Z0-9]{2}/;
const CITY_PAIR_RE = /(?<![A-Z])([A-Z]{3}) {0,3}(?:-|–|→|>|✈|to|TO) {0,3}(?!\1)[A-Z]{3}(?![A-Z])/;
const TIME_RE = /(?<![\d:])\d{1,2}:\d{2}(?![\d:])/;
const LAYOUT_TEXT = 1200;

/** What the bar code of a pass holds, or a short text with a route, a flight, a seat and a time. */
export function boardingLayout(paper: PaperText): boolean {
  const { text, folded } = paper;
  if (BAR_CODE_RE.test(text)) return true;
  return (
    text.length <= LAYOUT_TEXT &&
    CITY_PAIR_RE.test(text) &&
    TIME_RE.test(text) &&
    positions(folded, FLIGHT_RE).length > 0 &&
    positions(folded, SEAT_RE).length > 0
  );
}

export const INSURANCE = compile(
  'health insurance card|insurance card|insurance identification card|insurance id card|proof of insurance|evidence of insurance|evidence of liability insurance|' +
    'medicare health insurance|european health insurance card|health plan id card|dental insurance card|thẻ bảo hiểm y tế|thẻ bhyt|giấy chứng nhận bảo hiểm|' +
    'tarjeta sanitaria|tarjeta sanitaria europea|carte vitale|carte européenne d’assurance maladie|elektronische gesundheitskarte|gesundheitskarte|versichertenkarte|' +
    'tessera sanitaria|cartão nacional de saúde|полис обязательного медицинского страхования|kartu indonesia sehat|医保卡|健保卡|健康保険証|健康保険被保険者証|건강보험증',
  'member id|member no|member number|member name|member since|subscriber id|subscriber name|group no|group number|rx bin|rxbin|rx pcn|rxpcn|rx grp|rxgrp|copay|co-pay|' +
    'deductible|payer id|policy no|policy number|policyholder|coverage period|mã số bhyt|nơi đk kcb bđ|nơi đăng ký kcb ban đầu|thời điểm đủ 05 năm liên tục|số hợp đồng bảo hiểm|' +
    'número de póliza|numéro de sécurité sociale|organisme de rattachement|versichertennummer|krankenkasse|versicherungsnummer|被保険者|記号番号',
);
/** Gyms and shops have members, too. */
const MEMBER_ONLY = new Set(
  ['member id', 'member no', 'member number', 'member name', 'member since'].flatMap((term) => [
    term,
    skeleton(term),
  ]),
);

export function isInsuranceCard(paper: PaperText): boolean {
  const hits = hitsOf(INSURANCE, paper.words);
  const isMemberOnly = ({ term, title }: (typeof hits)[number]): boolean =>
    !title && MEMBER_ONLY.has(term.replace('~', '').replace(/\s+/g, ' '));
  if (hits.every(isMemberOnly)) return false;
  const values = [...paper.dates, ...paper.ids].sort((a, b) => a - b);
  return family(
    INSURANCE,
    paper,
    values,
    ({ titles, fields, values: held }) =>
      (titles > 0 && (held > 0 || paper.isShort)) || (fields > 0 && held > 0),
  );
}
