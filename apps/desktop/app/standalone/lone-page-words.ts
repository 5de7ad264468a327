// The small pages that have no app around them speak the language of whoever opens them.
import { type ReaderWords, readerWords } from '#shared/page/dom/reader-words.ts';

/** Also writes them where the page names them: `data-says` for a text, `data-hints` for what a field shows while it is empty. */
export async function lonePageWords<Words extends Record<string, string>>(
  english: Words,
): Promise<ReaderWords<Words>> {
  // The page is written in English, which says nothing of its reader.
  document.documentElement.removeAttribute('lang');
  const said = await readerWords(document.documentElement, english);
  const { words } = said;
  // Whoever reads English has the dates of their country.
  const language =
    said.language === 'en' && /^en\b/.test(navigator.language) ? navigator.language : said.language;
  document.documentElement.lang = language;
  document.documentElement.dir = /^(?:ar|he|ur)\b/.test(language) ? 'rtl' : 'ltr';
  for (const place of document.querySelectorAll<HTMLElement>('[data-says]'))
    place.textContent = words[place.dataset.says!]!;
  for (const field of document.querySelectorAll<HTMLInputElement>('[data-hints]'))
    field.placeholder = words[field.dataset.hints!]!;
  return { words, language };
}
