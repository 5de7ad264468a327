// Where a document says something in a whole sentence: letterheads, dates and greetings stand first, and tell little.
import { type Span, wordsIn } from './salient-line.ts';

const READ = 3000;
const MOST = 5;
const FEWEST_WORDS = 6;
const LONGEST = 300;
/** A line so long ends where the paper does, not the sentence. */
const WRAPPED = /(?<=[^\n]{45})\r?\n(?=\S)/g;

let segmenter: Intl.Segmenter | undefined;

export function tellingPassages(text: string): Span[] {
  segmenter ??= new Intl.Segmenter('und', { granularity: 'sentence' });
  // Each place stays where it was.
  const running = text.slice(0, READ).replace(WRAPPED, (end) => ' '.repeat(end.length));
  const spans: Span[] = [];
  for (const { segment, index } of segmenter.segment(running)) {
    const sentence = segment.trim();
    const isWhole = /[.!?…。！？]["'”»)]?$/.test(sentence) && sentence.length <= LONGEST;
    if (isWhole && wordsIn(sentence.replace(/\s+/g, ' ')) >= FEWEST_WORDS)
      spans.push([index, index + segment.length]);
    if (spans.length === MOST) break;
  }
  return spans;
}
