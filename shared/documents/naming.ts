// Names that nobody has given yet, and when a page holds enough to be given one.
import { oneLine } from '../text/one-line.ts';
import { isBlankPageText, OUTLINE_TAB_LINE } from './intelligence/outline-text.ts';

/** Characters of text, without spaces, that tell what a page is about. */
export const NAME_TEXT_MIN = 120;

/** "Untitled document 3.html" or "Untitled document-3.html", in the words of any language that the program uses for it. */
export function isUntitledName(name: string, labels: readonly string[]): boolean {
  const plain = name
    .replace(/\.html?$/i, '')
    .trim()
    .toLowerCase();
  return [...labels, 'untitled', 'untitled document', 'untitled presentation', 'untitled sheet'].some(
    (label) => {
      const word = label.trim().toLowerCase();
      return (
        word !== '' && plain.startsWith(word) && /^(?:(?:\s*\(?|-)\d+\)?)?$/.test(plain.slice(word.length))
      );
    },
  );
}

/** Whether a title reads as one that somebody has finished, and not as a placeholder or a first word. */
export function finishedTitle(title: string): boolean {
  const text = oneLine(title);
  if (!text || DEFAULT_TITLE.test(text)) return false;
  return text.includes(' ') || (!/\p{Script=Latin}/u.test(text) && [...text].length >= 6);
}

export function enoughToName(kind: string, pageText: string, title = ''): boolean {
  if (finishedTitle(title)) return true;
  const written = pageText
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line && !STRUCTURE.test(line));
  if (written.join('').replace(/\s/g, '').length < NAME_TEXT_MIN) return false;
  return kind === 'deck' || !isBlankPageText(pageText);
}

const DEFAULT_TITLE =
  /^(?:untitled.*|(?:document|presentation|page|file|new|tài liệu|bài trình bày|trang)(?:\s+\d+)?)$/iu;

/** What the outline says about the page, and not the page itself. */
const STRUCTURE = new RegExp(`${OUTLINE_TAB_LINE.source}|^\\[what it does:|^#+$`, 'i');
