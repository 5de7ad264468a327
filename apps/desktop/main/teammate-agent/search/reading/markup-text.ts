/*
 * Turns a page's HTML into readable lines in one parser pass: tag, text and comment callbacks fill
 * shared arrays, which are joined and tidied once the parser has ended. A counter of open unseen
 * elements decides where text goes, and any picture too big for a logo makes the result not whole.
 */
import { Parser } from 'htmlparser2';
import type { FileText } from './file-text.ts';
import { holdsMoreThanLogos } from './logos.ts';

const BLOCKS = new Set(
  'p div li tr h1 h2 h3 h4 h5 h6 br section article table ul ol header footer figure blockquote pre title option'.split(
    ' ',
  ),
);
const UNSEEN = new Set(['script', 'style', 'template', 'noscript']);
/** A smaller picture is a mark or an icon. */
const PICTURE_CHARS = 80_000;

/** The words of a page. What its scripts, comments and attributes hold counts as hidden. */
export function markupText(markup: string): FileText {
  const shown: string[] = [];
  const hidden: string[] = [];
  const hiddenWords: string[] = [];
  let unseen = 0;
  let isStyle = false;
  let hasPicture = false;
  const parser = new Parser({
    onopentag(name, attributes) {
      if (UNSEEN.has(name)) unseen++;
      isStyle = name === 'style';
      if (BLOCKS.has(name)) shown.push('\n');
      else if (name === 'td' || name === 'th') shown.push('\t');
      for (const value of Object.values(attributes)) {
        // Base64 writes 3 bytes as 4 characters, so 80,000 characters carry about 60,000 bytes,
        // the limit for logos.
        if (value.length > PICTURE_CHARS || holdsMoreThanLogos(value)) hasPicture = true;
        else if (value.length > 3) hidden.push(value);
      }
    },
    ontext(text) {
      if (unseen > 0 && holdsMoreThanLogos(text)) hasPicture = true;
      (unseen > 0 ? (isStyle ? hidden : hiddenWords) : shown).push(text);
    },
    oncomment: (text) => void hiddenWords.push(text),
    onclosetag(name) {
      if (UNSEEN.has(name)) unseen--;
      if (BLOCKS.has(name)) shown.push('\n');
    },
  });
  parser.end(markup);
  // Tabs survive the first replacement to keep cells apart, but one beside a line break goes:
  // "\n\tA\tB\n" becomes "A\tB".
  const text = shown
    .join('')
    .replace(/[^\S\n\t]+/g, ' ')
    .replace(/(?<!\s)\s*\n\s*/g, '\n')
    .trim();
  const words = hiddenWords.join('\n');
  return { text, whole: !hasPicture, hidden: [...hidden, words].join('\n'), hiddenWords: words };
}
