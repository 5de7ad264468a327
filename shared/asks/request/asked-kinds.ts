// The kinds of file that an ask is really after. A "document" may be any file, a "door code" is none.

import { foldText } from '#shared/text/fold.ts';
import { matchFamilies } from '../families/match-families.ts';
import { firstMatch } from '../text/all-matches.ts';
import type { Span } from './generic-words.ts';
import { CODE_LANG_RE, type ParserKind } from './kind-tables.ts';
import { detectKinds } from './kinds-of-ask.ts';
import { blanked, withoutLeftOut } from './without-left-out.ts';

/** Sheets of paper. */
export const BARE_SHEET_RE =
  /(?<!\p{L})(?:sign-?(?:in|up)|answer|work|call|score|crib|contact|info|information|instruction|tip|spec)[\s-]?sheets?(?!\p{L})|(?<!\p{L})sheets?\s{1,3}of\s{1,3}paper/iu;
/** Words for any file. */
export const BARE_DOC_RE =
  /(?<![\p{L}\p{N}])(?:files?|docs?|documents?|papers?|copy|copies|attachments?|tài\s{1,3}liệu|tai\s{1,3}lieu|tệp|tep|tập\s{1,3}tin)(?![\p{L}\p{N}])/giu;
/** "Anh" typed for "ảnh", "hinh" for "hình": a picture, by the words around it. */
export const BARE_ANH_RE =
  /(?<!\p{L})(?:(?:nhung|cac|may|tam|buc|file|album|bo|cai)\s{1,3}anh|anh(?=\s{1,3}(?:tet|noel|giang\s{1,3}sinh|dam\s{1,3}cuoi|hom\s{1,3}(?:qua|nay|kia)|(?:tuan|thang|nam)\s{1,3}(?:truoc|roi|nay|ngoai|kia|\d)|mua\s{1,3}(?:he|dong|xuan|thu)|chup|cuoi|selfie|gia\s{1,3}dinh|di\s|o\s|luc|cua\s{1,3}(?:toi|minh|con|be)|hoi\s|sinh\s{1,3}nhat|du\s{1,3}lich|con\s|be\s|cho\s{1,3}con|ho\s{1,3}chieu|the(?!\s{1,3}nao)))|(?<!(?:man|tinh|mo|truyen|dia|loai|dien)\s{1,3})hinh(?!\s{1,3}(?:thuc|nhu|dung|su|phat|thanh|xam)(?!\p{L})))(?!\p{L})/iu;
/** Codes that are typed in, not written. */
export const BARE_CODE_RE = /(?<!\p{L})codes?(?!\p{L})/iu;
/** What makes a program of a bare "code". */
export const BARE_CODE_OWN_RE =
  /(?<!\p{L})(?:source|my|our|his|her|their|project|python|sample|example|written)\s{1,3}codes?(?!\p{L})|(?<!\p{L})codes?\s{1,3}(?:files?|i\s{1,3}wrote|we\s{1,3}wrote|snippets?|samples?|base|repo|review|from\s{1,3}the\s{1,3}(?:project|repo))(?!\p{L})|^codes?$/iu;

/** Programs that are named by more than the word "code". */
const PROGRAM =
  /(?<!\p{L})(?:scripts?|repo|repository|notebooks?|snippets?|query|json|html|css|js|ts|py|sql|xml|yaml|ipynb|mã\s{1,3}nguồn)(?!\p{L})/iu;

export function askedKinds(text: string, locales: readonly string[], lang: string): ParserKind[] {
  // A kind inside a paper's name is a part of it: "transcript", "vé xem ca nhạc". A "passport scan" is a scan.
  const papers = matchFamilies(text)
    .filter((hit) => hit.lang !== 'en' || !hit.text.includes(' '))
    .map(({ start, end }): Span => [start, end]);
  const { kinds, held } = detectKinds(blanked(withoutLeftOut(text), papers), locales);
  const asked = kinds.filter((kind) => {
    if (kind === 'doc' || kind === 'text') return held.includes(kind);
    if (kind === 'sheet') return !BARE_SHEET_RE.test(text);
    return kind !== 'code' || isProgram(text);
  });
  if (lang === 'vi' && !asked.includes('image') && saysBareAnh(text)) asked.unshift('image');
  return asked;
}

/** Whether a Vietnamese ask, typed without accents, is after pictures. */
export function saysBareAnh(text: string): boolean {
  return text.toLowerCase() === foldText(text) && BARE_ANH_RE.test(text);
}

function isProgram(text: string): boolean {
  const isOnlyCode = BARE_CODE_RE.test(text) && !PROGRAM.test(text) && !hasLanguage(text);
  return !isOnlyCode || BARE_CODE_OWN_RE.test(text);
}

function hasLanguage(text: string): boolean {
  return firstMatch(CODE_LANG_RE, text) !== null;
}
