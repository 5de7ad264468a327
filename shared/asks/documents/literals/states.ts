// What a document says of itself: that it is a draft, that it was paid, that it is void.

import { fold } from '#shared/text/fold.ts';
import { alternation, phraseRe } from '#shared/text/phrase-patterns.ts';
import { allMatches } from '../../fields/value-forms.ts';
import { TakenSpans } from '../../text/taken-spans.ts';

/**
 * One phrase made ready for the search. Both its pattern and its text are in folded form, so they
 * fit only a text that was folded too.
 */
export interface StatePhrase {
  re: RegExp;
  /** How many words the phrase has. */
  words: number;
  /**
   * Also the key under which FIRST holds the words that must occur before the pattern is tried.
   */
  phrase: string;
  def: { axis: string; state: string };
}

/**
 * Counted in the text as it came, before normalizing and folding, which may change its length.
 */
export const STATE_TEXT_MAX = 4000;

/** Axis and state, with the phrases by which documents declare it. */
const STATES: readonly [axis: string, state: string, phrases: string][] = [
  [
    'signature',
    'unsigned',
    "haven't signed|have not signed|hasn't signed|hasn't been signed|not been signed|isn't signed|" +
      'pas signé|pas encore signé|pas signée|no firmado|no firmada|no hemos firmado|non firmata|niet getekend|nicht unterzeichnet|nicht unterschriebene|' +
      'nicht unterschriebener|nicht unterschriebenen|' +
      'unsigned|not signed|not yet signed|awaiting signature|signature required|signature pending|chưa ký|chờ ký|sin firmar|non signé|nicht unterschrieben|non firmato|não assinado|niet ondertekend|niepodpisany|niepodpisana|niepodpisane|не подписан|не подписано|неподписанный|imzasız|belum ditandatangani|未署名|서명 전|미서명|未签署|未簽署',
  ],
  [
    'signature',
    'signed',
    'signed|digitally signed|electronically signed|digitally signed by|electronically signed by|signed by|countersigned|fully executed|executed|đã ký|đã ký bởi|ký bởi|ký điện tử bởi|firmado|firmado digitalmente|firmado por|signé|signé par|unterschrieben|digital signiert|unterzeichnet|unterschriebene|unterschriebener|unterschriebenen|unterzeichneter|unterzeichneten|firmada|signée|firmato|firmata|assinado|assinada|ondertekend|ondertekende|getekend|podpisany|podpisana|podpisaną|podpisane|подписан|подписано|подписанный|подписанная|подписанную|imzalı|imzalandı|imzalanmış|ditandatangani|署名済み|署名済|締結済み|서명된|서명 완료|서명한|已签署|已签字|签过字|已簽署|已簽名|簽咗名',
  ],
  [
    'stage',
    'draft',
    'draft|draft version|working draft|preliminary draft|not final|subject to change|bản nháp|bản thảo|dự thảo|borrador|brouillon|entwurf|bozza|rascunho|taslak|draf|черновик|проект договора|wersja robocza|下書き|草案|초안|草稿|草擬本',
  ],
  [
    'stage',
    'final',
    'final version|final copy|bản chính thức|bản cuối cùng|versión definitiva|version définitive|endfassung',
  ],
  [
    'approval',
    'approved',
    'approved|approved by|đã duyệt|đã phê duyệt|phê duyệt bởi|aprobado|approuvé|genehmigt|freigegeben',
  ],
  [
    'approval',
    'rejected',
    'rejected|declined|denied|not approved|bị từ chối|không được duyệt|rechazado|refusé|abgelehnt',
  ],
  [
    'payment',
    'unpaid',
    "haven't paid|have not paid|hasn't paid|hasn't been paid|haven't been paid|not been paid|isn't paid|aren't paid|" +
      'not yet paid|still to be paid|yet to be paid|nicht bezahlt|noch nicht bezahlt|pas payé|pas payée|pas payées|pas encore payé|' +
      'pas encore payée|pas encore payées|no pagada|no pagadas|no pagado|no hemos pagado|sin pagar|non abbiamo pagato|' +
      'non ancora pagato|non ancora pagata|non ancora pagate|niet betaald|nog niet betaald|não pagamos|nie zapłacona|nie zapłacone|' +
      'unpaid|not paid|past due|overdue|payment overdue|final notice|second notice|chưa thanh toán|quá hạn thanh toán|chưa trả|impagado|pendiente de pago|impayé|en retard|unbezahlt|überfällig|mahnung|zahlungserinnerung|unbezahlte|unbezahlten|open invoice|open invoices|open bill|open bills|outstanding invoice|outstanding invoices|offene rechnung|offene rechnungen|offenen rechnungen|ausstehende rechnung|ausstehende rechnungen|factura pendiente|facturas pendientes|fatura pendente|faturas pendentes|impagada|impagadas|impayée|impayées|non pagato|non pagata|non pagate|não pago|não paga|não pagas|em atraso|onbetaald|onbetaalde|openstaand|openstaande|nieopłacona|nieopłacone|nieopłaconą|niezapłacona|niezapłacone|не оплачен|не оплачено|неоплаченный|неоплаченные|неоплаченная|просрочен|ödenmemiş|ödenmedi|belum dibayar|belum lunas|未払い|未払|未入金|미납|미결제|未付款|未支付|未繳|未畀錢',
  ],
  [
    'payment',
    'paid',
    'paid|paid in full|payment received|balance paid|no payment due|đã thanh toán|đã trả|đã thu tiền|đã đóng|pagado|payé|acquittée|acquitté|bezahlt|betrag erhalten|bezahlte|bezahlten|pagada|pagadas|payée|payées|pagato|pagata|pagate|betaald|betaalde|opłacona|opłacone|opłaconą|zapłacona|zapłacone|оплачен|оплачено|оплаченный|оплаченная|оплаченные|ödendi|ödenmiş|lunas|sudah dibayar|支払済み|支払済|支払い済み|入金済み|납부 완료|결제 완료|已付款|已支付|已繳|已畀錢',
  ],
  [
    'validity',
    'expired',
    'expired|has expired|no longer valid|hết hạn|đã hết hạn|hết hiệu lực|caducado|expiré|abgelaufen',
  ],
  [
    'validity',
    'cancelled',
    'void|voided|cancelled|canceled|terminated|revoked|null and void|đã hủy|đã huỷ|bị hủy|anulado|cancelado|annulé|storniert|ungültig',
  ],
  [
    'copy',
    'certified',
    'certified copy|certified true copy|notarized|notarised|sao y bản chính|chứng thực|công chứng|copia compulsada|copie certifiée conforme|beglaubigte kopie',
  ],
  ['copy', 'copy', 'duplicate copy|customer copy|file copy|bản sao|duplicado|duplicata|zweitschrift'],
];

/**
 * One such character is enough. These phrases also skip the test by first word, because a run like
 * "本請求書は未払いです" counts as a single word there and would hide "未払い".
 */
const UNSPACED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/u;

/**
 * The order matters, because the first phrase to take a span keeps it. "belum lunas" has two words
 * and is tried before "lunas"; the other way round, an unpaid bill would be declared paid. Among
 * phrases of equally many words the longer goes first, and a tie keeps the order of STATES.
 * Spellings of one state that fold alike are merged.
 */
export const COMPILED: readonly StatePhrase[] = STATES.flatMap(([axis, state, phrases]) =>
  [...new Set(phrases.split('|').map(fold))].map((phrase) => ({
    // Without spaces between words, a phrase may stand anywhere.
    re: UNSPACED.test(phrase) ? alternation([phrase])! : phraseRe([phrase]),
    words: phrase.split(' ').length,
    phrase,
    def: { axis, state },
  })),
).sort((a, b) => b.words - a.words || b.phrase.length - a.phrase.length);

/** By a phrase's first word it is known whether to look for it, or by all of them where they were written as one. */
const FIRST: ReadonlyMap<string, readonly string[]> = new Map(
  COMPILED.map(({ phrase }) => [phrase, [phrase.split(/[ ']/)[0]!, phrase.replaceAll(' ', '')]]),
);

/** Beside these words, a state is something that is done: "void the cheque", "to be paid". */
export const ACTION_AFTER = new Set(
  'the a an this that these those your our my his her their its it them all any each every to'.split(' '),
);
/**
 * "been" and "is" are left out on purpose of the test: "has been signed" still declares a
 * signature, while "must be signed" doesn't. With "never" in front, "signed" is passed over and
 * not turned into "unsigned".
 */
export const ACTION_BEFORE = new Set(
  'to have has had will shall must may can could should would please be not never if when once until unless and or we i you they'.split(
    ' ',
  ),
);
/**
 * Only white space may lie between, so in "void. The" the full stop keeps "the" from counting as a
 * neighbour.
 */
const WORD_AFTER = /^\s+(\p{L}+)/u;
const WORD_BEFORE = /(\p{L}+)\s+$/u;

/** "Factures non payées", "noch nicht bezahlte" */
const NOT_BEFORE =
  /(?<!\p{L})(?:not|non|pas|nicht|niet|no|nao|nie|ne|не|inte|ikke)\s(?:(?:yet|encore|ancora|aun|noch|ainda|jeszcze|еще|ennu|enda)\s)?$/u;
/**
 * The states that a negation in front turns round; the keys are spelled as in STATES.
 */
const OPPOSITES: Readonly<Record<string, string>> = { paid: 'unpaid', signed: 'unsigned' };

/** The states that the beginning of a text declares, as "payment:paid". */
export function statesIn(text: string, most = STATE_TEXT_MAX): Set<string> {
  // Cutting first bounds the work on a long text. Curly apostrophes become straight ones since the
  // phrases are written with those; without this step "haven’t paid" would miss its phrase. A
  // missing text counts as empty and declares nothing.
  const folded = fold((text ?? '').slice(0, most).normalize('NFC').replaceAll('’', "'"));
  // Sized by the folded text, because the starts and ends of the matches are offsets into that and
  // not into the original.
  const taken = new TakenSpans(folded.length);
  const states = new Set<string>();
  // An apostrophe splits a word here, "haven't" into "haven" and "t", which is why FIRST cuts its
  // phrases at apostrophes as well. With no word at all the match is null, and the set is empty.
  const said = new Set(folded.match(/[\p{L}\p{N}\p{M}]+/gu));
  for (const { re, words, phrase, def } of COMPILED) {
    // Most phrases stand in no document, and their first word tells.
    if (!FIRST.get(phrase)!.some((word) => said.has(word)) && !UNSPACED.test(phrase)) continue;
    for (const { start, end } of allMatches(folded, re)) {
      // The span is taken before the tests below, so a hit that they rule out still keeps its
      // place from the phrases that follow.
      if (!taken.take(start, end)) continue;
      // Only single words that are plain a to z after folding can be mistaken for an action.
      // Longer phrases and other scripts skip this test.
      if (words === 1 && /^[a-z]+$/.test(phrase) && isAction(folded, start, end)) continue;
      // The longest negation, "nicht jeszcze " by the pattern, has 14 characters, so 16 leave room
      // for the one before it, which must not be a letter. In "nicht bezahlte" the hit is
      // "bezahlte", and the "nicht " before it makes it unpaid.
      const isDenied = NOT_BEFORE.test(folded.slice(Math.max(0, start - 16), start));
      // Without a negation, or for a state that has no opposite, the phrase's own state is added.
      states.add(`${def.axis}:${(isDenied && OPPOSITES[def.state]) || def.state}`);
    }
  }
  // The states stand in the order of COMPILED, not of the text: "Bản nháp, chưa thanh toán" gives
  // payment:unpaid first, from its phrase of three words. Nothing settles a conflict, so a text
  // may declare both paid and unpaid.
  return states;
}

/**
 * Looks at the nearest word on either side, within 24 characters; one match is enough. "draft the
 * letter" is an action by its "the". At an edge of the text the missing neighbour becomes an empty
 * string, which neither set holds.
 */
function isAction(folded: string, start: number, end: number): boolean {
  const after = WORD_AFTER.exec(folded.slice(end, end + 24))?.[1];
  const before = WORD_BEFORE.exec(folded.slice(Math.max(0, start - 24), start))?.[1];
  return ACTION_AFTER.has(after ?? '') || ACTION_BEFORE.has(before ?? '');
}
