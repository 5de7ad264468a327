// Lines that a person has cut and pastes elsewhere, while others may still be writing in them. Told as a deletion and as new words, these would
// part from what the others write. So the lines first come back to where they were, around all that was written there since, and go to
// their new place from there. Wherever that is, they have the ids that they had: where their words have joined another line, these stand there
// in an element of their own.

import type * as Y from 'yjs';
import {
  elementsById,
  innerOf,
  isBackIn,
  lettersOf,
  type PlacedElement,
  withWordsBack,
} from '#shared/page/carried-line.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { isOfSheet } from '#shared/page/format/page-kind.ts';
import { elementAt, ID_IN_TAG, isInTag } from '#shared/page/mend-blocks.ts';
import { isPartOf } from '#shared/text/is-part-of.ts';
import { mergeMarkup } from '#shared/text/markup-merge.ts';
import { splicesBetween } from '#shared/text/markup-splices.ts';
import { computeMinimalEdit, type TextSplice } from '#shared/text/text-merge.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import { hadWords, isWithin, type LostElement, leftIn, placeOfLost, startTagOf } from './lost-text.ts';
import { TEXT_BLOCK } from './mending/homeless-words.ts';
import { placesOfIds } from './mending/moved-words.ts';
import { linesBackIn } from './mending/words-back.ts';
import type { PageMemory } from './page-memory.ts';
import { fromEnd } from './shared-text.ts';

/** What a page is to say next, by what it has become. */
export type CarryingStep = (now: string) => string;

interface Line {
  id: string;
  lost: LostElement;
  known: string;
}

/**
 * What this person has taken away, and now puts elsewhere: it was cut and is pasted, or dragged. Where it stood, it only comes back. It is
 * known by its ids, which no copy has.
 */
export function linesElsewhere(memory: PageMemory, shared: Y.Text, text: string, next: string): string[] {
  const edit = memory.deleted.size > 0 && !isOfSheet(text) ? computeMinimalEdit(text, next) : null;
  if (!edit) return [];
  const from = Math.max(0, next.lastIndexOf('<', edit.index));
  const changed = next.slice(from, next.indexOf('>', edit.index + edit.insert.length) + 1);
  const known = [...changed.matchAll(ID_IN_TAG)].filter(([, id]) => memory.deleted.has(id!));
  if (known.length === 0) return [];
  const places = placesOfIds(text);
  const back = known.flatMap(({ 0: mark, 1: id, index }) => {
    const [lost, there] = [memory.lost.get(id!), places.get(mark)];
    // Others may have it back, with nothing but their words. What this person has put there has only moved.
    const isBack = lost && !(there !== undefined && memory.hasWritten(shared, there));
    return isBack ? [{ id: id!, lost, there, now: next.lastIndexOf('<', from + index) }] : [];
  });
  // Whatever they have put back isn't deleted any more.
  for (const { id } of back) memory.deleted.delete(id);
  const [first] = back;
  if (!first || linesBackIn(memory, shared, text, next)) return [];
  const { lost, there, now } = first;
  const place = there === undefined ? placeOfLost(shared, lost) : text.lastIndexOf('<', there);
  const between = next.slice(Math.min(place, now), Math.max(place, now)).trim();
  const isWhereItWas = edit.index >= place && (!between || between === leftIn(shared, lost).trim());
  // Words of the line in front of it have come back with it.
  const isBehindWords =
    lettersOf(next.slice(edit.index, now)) !== '' && back.every(({ lost }) => !leftIn(shared, lost).trim());
  const isBack = isWhereItWas || (isBehindWords && isBackAt(text, place, next, now, edit));
  return isBack ? [] : back.map(({ id }) => id);
}

/** The element at `now` stands between the same words as `place` does in the text, of which this edit has made `next`. */
export function isBackAt(text: string, place: number, next: string, now: number, edit: TextSplice): boolean {
  // Both texts may begin or end alike in the middle of a tag.
  const from = isInTag(text, edit.index) ? text.lastIndexOf('<', edit.index - 1) : edit.index;
  const last = edit.index + edit.deleteCount;
  const end = isInTag(text, last) ? text.indexOf('>', last) + 1 : last;
  const nextEnd = end + next.length - text.length;
  if (lettersOf(text.slice(place, from) + text.slice(end, place))) return false;
  const behind = now + (elementAt(next, now) ?? '').length;
  // Else its words go on in the line in front of it.
  const isLine = !next.startsWith('<span', now);
  return (
    isLine &&
    isPartOf(lettersOf(text.slice(from, place)), lettersOf(next.slice(from, now))) &&
    isPartOf(lettersOf(text.slice(place, end)), lettersOf(next.slice(behind, nextEnd)))
  );
}

/** The steps that lead from the text to the next one. Null while nothing is pasted that was cut. */
export function stepsToCarry(
  memory: PageMemory,
  shared: Y.Text,
  text: string,
  next: string,
  cut: readonly string[],
): CarryingStep[] | null {
  const all = linesCut(memory, cut);
  const [before, after] = [placesOf(text, all), placesOf(next, all)];
  const lines = all.filter(({ id, known }) => {
    const [there] = before.get(id)!;
    const here = pastedIn(after.get(id)!, there);
    // Nobody has taken it away, or it is back as a whole: it has only moved, unless its words are in another line now.
    const isBack = there && isBackIn(known, there.markup);
    return here && (!isBack || here.markup.startsWith('<span'));
  });
  if (lines.length === 0) return null;
  return [
    (now) => withSplices(now, backIn(shared, now, lines)),
    // What has parted a line and moved another at once would be no move for others.
    (now) => besidePaste(text, now, pasted(text, now, next, lines, true), lines),
    // Others know it for a move by its tags.
    (now) => pasted(text, now, next, lines, true),
    (now) => pasted(text, now, next, lines, false),
  ];
}

/** All else that the paste has changed, while the lines still stand where they were. As it was where that can't be told apart from them. */
function besidePaste(text: string, now: string, next: string, lines: readonly Line[]): string {
  const placed = (html: string) => [...placesOf(html, lines).values()].flat();
  const without = (html: string) => {
    const gone = placed(html).map(({ at, markup }) => ({ index: at, deleteCount: markup.length, insert: '' }));
    return withSplices(html, fromEnd(gone));
  };
  const [before, after] = [text, next].map(without) as [string, string];
  if (before === after || without(now) !== before) return now;
  const there = placed(now).sort((one, other) => one.at - other.at);
  const placeNow = (place: number) =>
    there.reduce((index, { at, markup }) => (at <= index ? index + markup.length : index), place);
  const splices = splicesBetween(before, after).flatMap((one) => {
    const index = placeNow(one.index);
    const isAround = placeNow(one.index + one.deleteCount) !== index + one.deleteCount;
    return isAround ? [] : { ...one, index };
  });
  const changed = withSplices(now, fromEnd(splices));
  const [is, wanted] = [without(changed), after].map((html) => html.replace(/\s/g, ''));
  return is === wanted ? changed : now;
}

function placesOf(html: string, lines: readonly Line[]): ReadonlyMap<string, readonly PlacedElement[]> {
  return elementsById(
    html,
    lines.map(({ id }) => id),
  );
}

/** In the order of the page. */
function linesCut(memory: PageMemory, cut: readonly string[]): Line[] {
  const all = [...new Set(cut)].flatMap((id) => {
    const lost = memory.lost.get(id);
    return lost && (TEXT_BLOCK.test(startTagOf(lost)) || HOLDS_LINES.test(startTagOf(lost))) && hadWords(lost)
      ? [{ id, lost }]
      : [];
  });
  return all
    .filter(({ lost }) => !all.some((other) => other.lost !== lost && isWithin(lost, other.lost)))
    .map(({ id, lost }) => ({ id, lost, known: lost.from.text.slice(lost.inner, lost.innerEnd) }))
    .sort((one, other) => one.lost.start - other.lost.start);
}

/** Somebody may have gone on in what had come back of it, just as it was pasted. */
function pastedIn(all: readonly PlacedElement[], there: PlacedElement | undefined): PlacedElement | undefined {
  return all.find(({ markup }) => markup !== there?.markup) ?? all[there ? 1 : 0];
}

/** Each where it was. Somebody may have it back already, with nothing but what they are writing. */
function backIn(shared: Y.Text, now: string, lines: readonly Line[]): TextSplice[] {
  const arriving = new Map<number, string>();
  const grown: TextSplice[] = [];
  const places = placesOf(now, lines);
  for (const { id, lost, known } of lines) {
    const [there] = places.get(id)!;
    if (there) {
      const others = innerOf(there.markup);
      const index = there.at + there.markup.indexOf('>') + 1;
      grown.push({ index, deleteCount: others.length, insert: withWordsBack(known, others) });
    } else {
      const place = placeOfLost(shared, lost);
      const markup = lost.from.text.slice(lost.start, lost.end);
      // A space that somebody has just typed in it stands there alone, and is to come into it again.
      const left = leftIn(shared, lost);
      const isSpace = !left.replaceAll('&nbsp;', ' ').trim();
      const behind = place >= 0 && isSpace && now.startsWith(left, place) ? place + left.length : place;
      if (place >= 0) arriving.set(behind, (arriving.get(behind) ?? '') + markup);
    }
  }
  return fromEnd([...grown, ...[...arriving].map(([index, insert]) => ({ index, deleteCount: 0, insert }))]);
}

/** `next` with all that stands in the lines by now. `areApart`: what has become a part of another line is still one of its own. */
function pasted(text: string, now: string, next: string, lines: readonly Line[], areApart: boolean): string {
  const [before, atNow, after] = [placesOf(text, lines), placesOf(now, lines), placesOf(next, lines)];
  const splices = lines.flatMap(({ id, known }): TextSplice[] => {
    const [[there], [line]] = [before.get(id)!, atNow.get(id)!];
    const all = after.get(id)!;
    const here = pastedIn(all, there);
    if (!line || !here) return [];
    const [theirs, mine] = [innerOf(line.markup), innerOf(here.markup)];
    const insert = inserted(known, there ? innerOf(there.markup) : '', mine, theirs);
    const left = there ? all.filter(({ at }) => at !== here.at) : [];
    const words = { index: here.at + here.markup.indexOf('>') + 1, deleteCount: mine.length, insert };
    return [
      ...(areApart && here.markup.startsWith('<span') ? apart(next, here, line.markup, id) : [words]),
      ...left.map((one) => ({ index: one.at, deleteCount: one.markup.length, insert: '' })),
    ];
  });
  return withSplices(next, fromEnd(splices));
}

/** What is to stand in the line, which said this when it was cut, and of which something else had come back when it was pasted. */
function inserted(known: string, back: string, mine: string, theirs: string): string {
  const base = withWordsBack(known, back);
  const [words, all] = [mine, base].map(lettersOf) as [string, string];
  // Nobody else has written in it. It may have got another look.
  if (theirs === known && words === all) return mine;
  return isPartOf(words, all) ? theirs : (mergeMarkup(base, mine, theirs)?.html ?? mine);
}

const HOLDS_LINES = /^<(?:(?:table|ul|ol)[\s>]|[^<>]* data-lumivex-box[\s=>])/i;
/** The line stands beside the one that is to take in its words, or between its halves. */
function apart(next: string, { at, markup }: PlacedElement, line: string, id: string): TextSplice[] {
  const [start] = [...next.slice(0, at).matchAll(START_OF_BLOCK)].slice(-1);
  const around = start && elementAt(next, start.index);
  const gone = { index: at, deleteCount: markup.length, insert: '' };
  if (!around) return [gone];
  const end = start.index + around.length;
  if (!textOf(next.slice(start.index, at))) return [gone, { index: start.index, deleteCount: 0, insert: line }];
  if (!textOf(next.slice(at + markup.length, end))) return [{ index: end, deleteCount: 0, insert: line }, gone];
  const name = start[1]!;
  return [{ ...gone, insert: `</${name}>${line}<${name} ${ELEMENT_ID_ATTR}="${id}-rest">` }];
}

/** With its spaces: one that came behind the line at once could come between the letters of a word that is being written there. */
function textOf(markup: string): string {
  return markup.replace(/<[^<>]*>/g, '');
}

const START_OF_BLOCK = /<(p|h[1-6]|li|td|th|blockquote|pre|figcaption)(?=[\s>])[^<>]*>/gi;
