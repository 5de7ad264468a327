/**
 * New words in the place of quoted ones. Linked values and formulas can stand among these: what both say stays as it is, and a
 * value changes only where the difference lies in it.
 *
 *   It is [120 USD] now    "It is 135 USD now"    It is [135 USD] now
 *   It is [120 USD] now    "We ask for 120 USD"   We ask for [120 USD]
 */
import { CHIP } from '#shared/documents/dom/chips.ts';
import { placeAlone } from '#shared/text/standing-words.ts';
import { type TextPart, textsIn } from '../editing/blocks/range-nodes.ts';
import { replaceRange } from '../editing/review/proofing.ts';
import { insertAt, suggestWords } from '../editing/review/suggestion-edits.ts';
import { suggestingAs } from '../editing/review/suggestions.ts';
import { sharedEnds } from '../editing/session/text-offsets.ts';

/** Answers whether it was done: what can't be written in is not replaced. */
export function replaceQuote(quote: Range, text: string): boolean {
  const runs = runsIn(quote);
  // All new words look like the first of the old ones: those that stay the same keep their links and formats.
  const part = onlyDifference(runs, text) ?? (runs.length > 1 ? null : { old: runs, text });
  const parts = part ? [part] : aroundWhatStays(runs, text);
  if (!parts || parts.some(({ old }) => old.some(({ holder }) => holder && !isValue(holder)))) return false;
  for (const each of parts) write(each);
  return true;
}

/** Neighbouring texts that one linked value or formula holds, or none. */
interface Run {
  holder: Element | null;
  texts: readonly TextPart[];
  words: string;
}

/** New words for some runs; without any, for the place beside what stays. */
interface Part {
  old: readonly Run[];
  text: string;
  beside?: { holder: Element; side: 'before' | 'after' } | undefined;
}

function runsIn(range: Range): Run[] {
  const holderOf = ({ text }: TextPart) => text.parentElement!.closest(`${CHIP}, [contenteditable="false"]`);
  const runs: { holder: Element | null; texts: TextPart[] }[] = [];
  for (const part of textsIn(range)) {
    const holder = holderOf(part);
    if (runs.length && runs.at(-1)!.holder === holder) runs.at(-1)!.texts.push(part);
    else runs.push({ holder, texts: [part] });
  }
  return runs.map((run) => ({
    ...run,
    words: run.texts.map(({ text, from, to }) => text.data.slice(from, to)).join(''),
  }));
}

function isValue(holder: Element): boolean {
  return holder.matches(CHIP);
}

/** The words that differ, when they all stand in one run. Words that only come belong to no value. */
function onlyDifference(runs: readonly Run[], text: string): Part | null {
  const was = runs.map(({ words }) => words).join('');
  const same = sharedEnds(was, text);
  const [start, end] = [same.start, was.length - same.end];
  let at = 0;
  for (const run of runs) {
    const [from, to] = [start - at, end - at];
    at += run.words.length;
    if (from < 0 || to > run.words.length || (start === end && run.holder)) continue;
    // Whole words can be read when they are struck.
    const head = run.words.slice(0, from).replace(/\S+$/, '').length;
    const tail = to + /^\S*/.exec(run.words.slice(to))![0].length;
    if (head === tail) return null;
    const behind = was.length - (at - run.words.length + tail);
    const words = text.slice(at - run.words.length + head, text.length - behind);
    return { old: [partOf(run, head, tail)], text: words };
  }
  return null;
}

function partOf({ holder, texts, words }: Run, from: number, to: number): Run {
  let at = 0;
  const within = texts.flatMap((part) => {
    const start = at;
    at += part.to - part.from;
    const cut = {
      ...part,
      from: part.from + Math.max(0, from - start),
      to: Math.min(part.to, part.from + to - start),
    };
    return cut.to > cut.from ? cut : [];
  });
  return { holder, texts: within, words: words.slice(from, to) };
}

/** Null when something would have to go that can't. A value that the new words don't name goes with the old ones. */
function aroundWhatStays(runs: readonly Run[], text: string): Part[] | null {
  const parts: Part[] = [];
  let old: Run[] = [];
  let at = 0;
  let last: Element | null = null;
  for (const run of runs) {
    // What follows it would come behind words that aren't quoted.
    if (run.holder && run.words !== run.holder.textContent) return null;
    const found = run.holder ? placeAlone(text.slice(at), run.words) : -1;
    if (!run.holder || found < 0) {
      old.push(run);
      continue;
    }
    parts.push({ old, text: text.slice(at, at + found), beside: { holder: run.holder, side: 'before' } });
    at += found + run.words.length;
    old = [];
    last = run.holder;
  }
  parts.push({ old, text: text.slice(at), beside: last ? { holder: last, side: 'after' } : undefined });
  // What is suggested can be refused: the value would be gone all the same.
  const loses = parts.some((part) => part.old.some(({ holder }) => holder));
  return loses && suggestingAs !== null ? null : parts;
}

function write({ old, text, beside }: Part): void {
  if (old.map(({ words }) => words).join('') === text) return;
  const texts = old.flatMap((run) => run.texts);
  const [first, last] = [texts[0], texts.at(-1)];
  if (!first || !last) {
    if (beside) writeBeside(beside.holder, beside.side, text);
    return;
  }
  // A value of which only this place is meant is none here any more, nor is one that says nothing.
  for (const { holder, words } of old) {
    const isEmptied = !text && suggestingAs === null && words === holder?.textContent;
    if (old.length > 1 || isEmptied) holder?.replaceWith(...holder.childNodes);
  }
  const stretch = document.createRange();
  stretch.setStart(first.text, first.from);
  stretch.setEnd(last.text, last.to);
  if (suggestingAs === null) replaceRange(stretch, text);
  else suggestWords(stretch, text, suggestingAs);
}

function writeBeside(holder: Element, side: 'before' | 'after', text: string): void {
  if (suggestingAs === null) {
    holder[side](text);
    return;
  }
  const offset = [...holder.parentNode!.childNodes].indexOf(holder) + (side === 'after' ? 1 : 0);
  insertAt({ node: holder.parentNode!, offset }, text, suggestingAs);
}
