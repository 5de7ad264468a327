// The end of an answer that is still being written: marks whose other half has yet to come already mean what they will, so that no
// stars and brackets flicker by.
import type { Block, Inline } from './parse-markdown.ts';

export function withOpenMarks(blocks: readonly Block[]): readonly Block[] {
  const last = blocks.at(-1);
  if (!last) return blocks;
  if ('c' in last) return blocks.with(-1, { ...last, c: finished(last.c) });
  if (!('items' in last) || last.items.length === 0) return blocks;
  return blocks.with(-1, { ...last, items: last.items.with(-1, finished(last.items.at(-1)!)) });
}

/** "…timetable](https://exam" */
const OPEN_ADDRESS = /\]\(\S*$/;
/** "**nine o’clo", or with one of the two closing stars. */
const OPEN_STRONG = /\*\*([^\s*][^*]*)\*?$/;
const OPEN_CODE = /`([^`]+)$/;

function finished(runs: Inline[]): Inline[] {
  // An address is read as a link by itself, too.
  const end = runs.findLastIndex((_, place) => OPEN_ADDRESS.test(textAt(runs, place)));
  if (end >= 0 && runs.slice(end + 1).every(isOfAddress)) {
    const shown = runs
      .slice(0, end + 1)
      .with(end, { t: 'text', v: textAt(runs, end).replace(OPEN_ADDRESS, '') });
    const start = shown.findLastIndex((_, place) => textAt(shown, place).includes('['));
    if (start < 0) return runs;
    return shown.with(start, { t: 'text', v: textAt(shown, start).replace(/!?\[([^[]*)$/, '$1') });
  }
  const text = textAt(runs, runs.length - 1);
  const mark = OPEN_CODE.exec(text) ?? OPEN_STRONG.exec(text);
  if (!mark) return runs;
  const words: Inline = { t: mark[0].startsWith('`') ? 'code' : 'text', v: mark[1]! };
  const marked: Inline = words.t === 'code' ? words : { t: 'strong', c: [words] };
  return [...runs.slice(0, -1), { t: 'text', v: text.slice(0, mark.index) }, marked];
}

function isOfAddress(run: Inline): boolean {
  return run.t === 'link' || (run.t === 'text' && !/\s/.test(run.v));
}

function textAt(runs: readonly Inline[], place: number): string {
  const run = runs[place];
  return run?.t === 'text' ? run.v : '';
}
