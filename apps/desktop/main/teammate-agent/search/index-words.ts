// Words as the index has them: folded, and cut apart where a language writes without spaces. What is looked for goes the
// same way, or it would not be found.
import { fold } from '#shared/text/fold.ts';

const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]+/gu;

let segmenter: Intl.Segmenter | undefined;

export function indexText(text: string): string {
  return fold(text.normalize('NFC')).replace(UNSPACED, (run) => {
    segmenter ??= new Intl.Segmenter('und', { granularity: 'word' });
    return ` ${Array.from(segmenter.segment(run), ({ segment }) => segment).join(' ')} `;
  });
}

/** The words of an ask, each once; "Anna's" is "anna". */
export function wordsOf(text: string): string[] {
  return [...new Set(indexText(text.replace(/['’]s(?!\p{L})/gu, ' ')).match(/[\p{L}\p{N}\p{M}]+/gu))];
}

/** As files are numbered; no year. */
export function isCount(word: string): boolean {
  return /^\d{1,3}$/.test(word);
}

/** How a word begins in its other forms: "invoices" and "invoice", "companies" and "company". */
function stemOf(word: string): string {
  if (word.length < 5 || !/^[a-z]+$/.test(word)) return word;
  return word.replace(/(?:ies|y)$|(?<=x|ch|sh|ss)es$|(?<!s)s$/, '');
}

/** "Car" is no beginning of "card": short words are known by their few forms. Null for others. */
function shortForms(word: string): string[] | null {
  if (!/^[a-z]{1,4}$/.test(word)) return null;
  const base = word.replace(/(?<=[a-z]{3})s$/, '');
  return ['', 's', 'es', 'ed', 'ing'].map((ending) => base + ending);
}

/**
 * As SQLite's text index is asked for the forms of a word, or for whatever begins so. One that is still being typed may
 * become any that begins so.
 */
export function matchOf(word: string, isTyped = false): string {
  const forms = shortForms(word);
  const stem = stemOf(word);
  const whole = forms
    ? `(${forms.map((form) => `"${form}"`).join(' OR ')})`
    : stem.length > 2
      ? `"${stem}"*`
      : `"${stem}"`;
  return isTyped && word.length > 1 ? `("${word}"* OR ${whole})` : whole;
}

/** Whether a folded word is a form of one that was asked for. */
export function isFormOf(found: string, word: string): boolean {
  return shortForms(word)?.includes(found) ?? found.startsWith(stemOf(word));
}

/** Where words of the ask stand in a text, counted in its own units. */
export function placesOf(words: readonly string[], text: string, most: number): [start: number, end: number][] {
  const folded = fold(text);
  const places: [number, number][] = [];
  for (const word of words) {
    const forms = shortForms(word);
    const stem = forms?.[0] ?? stemOf(word);
    for (let at = folded.indexOf(stem); at >= 0; at = folded.indexOf(stem, at + 1)) {
      if (!beginsWord(folded, at)) continue;
      const rest = /^[\p{L}\p{N}\p{M}]*/u.exec(folded.slice(at + stem.length))![0];
      if (forms && !forms.includes(stem + rest)) continue;
      // Scripts without spaces: the word itself, not the sentence around it.
      const end = at + stem.length + (/\p{Lo}/u.test(stem) ? 0 : rest.length);
      places.push([at, end]);
      if (places.length > most * 4) break;
    }
  }
  places.sort((a, b) => a[0] - b[0] || b[1] - a[1]);
  let last = 0;
  return places
    .filter(([start, end]) => {
      if (start < last) return false;
      last = end;
      return true;
    })
    .slice(0, most);
}

function beginsWord(text: string, at: number): boolean {
  return at === 0 || !/[\p{Ll}\p{Lu}\p{N}]/u.test(text[at - 1]!) || /\p{Lo}/u.test(text[at]!);
}
