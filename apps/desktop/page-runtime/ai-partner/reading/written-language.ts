/** The language in which a page is written, told by its letters, else by what the page and the program say. */

const LOOKED_AT = 4000;
const ENOUGH = 8;

/** Without "â", "ê" and "ô", which are as common in French. */
const VIETNAMESE = /[ăắằẳẵặấầẩẫậđếềểễệốồổỗộơớờởỡợưứừửữựạảẹẻẽịỉọỏụủỵỷỹ]/giu;

const SCRIPTS: [RegExp, (page: string, own: string) => string][] = [
  [VIETNAMESE, () => 'vi'],
  [/[\u3040-\u30ff]/g, () => 'ja'],
  [/[\uac00-\ud7af]/g, () => 'ko'],
  [/[\u4e00-\u9fff]/g, (page, own) => (own === 'yue' || /zh-hk|zh-mo|hant/i.test(page) ? 'yue' : 'zh')],
  [/[\u0600-\u06ff]/g, (_page, own) => (own === 'ur' ? 'ur' : 'ar')],
  [/[\u0900-\u097f]/g, (_page, own) => (own === 'mr' ? 'mr' : 'hi')],
  [/[\u0980-\u09ff]/g, () => 'bn'],
  [/[\u0b80-\u0bff]/g, () => 'ta'],
  [/[\u0c00-\u0c7f]/g, () => 'te'],
  [/[\u0400-\u04ff]/g, () => 'ru'],
];

/** `locale` is the language of the interface; `hasLexicon` says for which languages words can be completed. */
export function writtenLang(text: string, locale: string, hasLexicon: (lang: string) => boolean): string {
  const looked = text.slice(0, LOOKED_AT);
  const page = document.documentElement.lang;
  const own = baseOf(page);
  const found = SCRIPTS.find(([letters]) => (looked.match(letters)?.length ?? 0) >= ENOUGH);
  if (found) return found[1](page, own);
  return [own, baseOf(locale)].find((lang) => lang && hasLexicon(lang)) ?? 'en';
}

function baseOf(tag: string): string {
  return tag.toLowerCase().split('-')[0]!;
}
