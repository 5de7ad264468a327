// Which topics a folded text speaks of, in English and Vietnamese.
import type { Topic } from '#shared/teammate/standing/topics.ts';
import type { RuleEffect } from './rule-draft.ts';

const PAPERS = '(?:forms?|papers?|paperwork|documents?|docs?|files?|records?|statements?|details|stuff|info)';
const PICTURES = '(?:photos?|pictures?|pics?|snaps?|images?|videos?|albums?)';
const CHILDREN = "(?:kids?|child(?:ren)?|sons?|daughters?|bab(?:y|ies))(?:'?s)?";

/** Whole words, one pattern for each topic. "bank-tax" wants both: papers of a bank are no tax forms. */
export const TOPIC_RES: Readonly<Record<Topic, RegExp>> = {
  invoices: words('invoices?|bills?|hoa don'),
  contracts: words('contracts?|agreements?|hop dong|ban thoa thuan'),
  receipts: words('receipts?|bien lai|bien nhan|phieu thu'),
  'tax-forms': words(
    `tax(?:es)? (?:returns?|${PAPERS})|taxes|1099s?|(?:to khai|ho so|giay to|bao cao|quyet toan|chung tu) thue`,
  ),
  'bank-tax': words(
    `bank(?:ing)?(?: ${PAPERS})?(?: and| or|,| &) tax(?:es)?(?: ${PAPERS})?|tax(?:es)?(?: ${PAPERS})?(?: and| or|,| &) bank(?:ing)?(?: ${PAPERS})?|(?:giay to |ho so )?ngan hang va thue|(?:giay to |ho so )?thue va ngan hang`,
  ),
  'bank-statements': words(
    `bank(?:ing)? ${PAPERS}|(?:account|card|savings) statements?|sao ke(?: ngan hang| the| tai khoan)?|giay to ngan hang`,
  ),
  'w9-ein': words('w-?9s?|ein(?: letters?| numbers?)?|tax ids?|ma so thue'),
  'salary-hr': words(
    'pay ?slips?|pay ?stubs?|pay ?che(?:cks?|ques?)|payrolls?|salar(?:y|ies)|wages?|w-?2s?|hr|personnel|(?:employment|job) (?:contracts?|offers?)|performance reviews?|(?:bang |phieu |tien )?(?<!(?:so|chat|khoi|nang|tru) )luong|nhan su|hop dong lao dong',
  ),
  personal: words(
    'personal|private|passwords?|pin codes?|credentials|log-?ins?|secrets?|diar(?:y|ies)|love letters?|(?:my|the|last) wills?|di chuc|ca nhan|rieng tu|nhat ky|mat khau',
  ),
  health: words(
    "medical|health|clinics?|doctors?'?s?|dentists?'?s?|dental|hospitals?|prescriptions?|diagnos[ei]s|therapy|blood tests?|lab (?:results?|reports?)|x-?rays?|vaccin\\w{1,8}|y te|benh(?: an| vien)?|suc khoe|kham|don thuoc|xet nghiem|tiem chung|vien phi",
  ),
  'id-docs': words(
    "passports?|ids?|id cards?|identity|identification|driv(?:er'?s?|ing) licen[cs]es?|birth certificates?|social security|ssn|visas?|green cards?|residence permits?|ho chieu|can cuoc|cccd|cmnd|chung minh(?: thu| nhan dan)|bang lai|giay phep lai xe|giay khai sinh|giay to tuy than",
  ),
  'family-photos': words(
    `(?:family|wedding|birthday|${CHILDREN}) ${PICTURES}|${PICTURES} of (?:(?:my|our|the) )?(?:family|wedding|${CHILDREN})|(?:hinh|anh|pic|hinh anh|hinh pic|video) (?:cua )?(?:gia dinh|dam cuoi|con|cac con|cac chau)`,
  ),
  minors: words(`${CHILDREN}|minors?|con (?:toi|minh|gai|trai|cai)|cac con|cac chau|tre em`),
};

const TOPICS = Object.entries(TOPIC_RES) as [Topic, RegExp][];
const STATEMENTS = /bank statement|sao ke/;
const TAX_WORD = /(?<![a-z0-9])tax/;
const CHILD = /kid|child|con\s/;

/** In the order of the table, each once. What sends by itself never has the papers of a bank. */
export function topicsIn(text: string, effect: RuleEffect): string[] {
  const topics = new Set<string>(TOPICS.filter(([, pattern]) => pattern.test(text)).map(([topic]) => topic));
  if (topics.has('bank-statements') && STATEMENTS.test(text) && !TAX_WORD.test(text)) topics.delete('bank-tax');
  if (topics.has('family-photos') && CHILD.test(text)) topics.add('minors');
  if (!topics.has('bank-tax')) return [...topics];
  // It stands for both of them.
  if (effect !== 'auto')
    return [...topics].filter((topic) => topic !== 'tax-forms' && topic !== 'bank-statements');
  topics.delete('bank-tax');
  topics.add('tax-forms');
  return [...topics];
}

function words(alternatives: string): RegExp {
  return new RegExp(`(?<![a-z0-9])(?:${alternatives})(?![a-z0-9])`);
}
