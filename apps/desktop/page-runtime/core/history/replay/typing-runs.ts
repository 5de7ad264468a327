/**
 * What a person has typed in a run of paragraphs, as the paragraphs before and after it. Others may have joined, split or
 * written in them since: undo then takes the person's own words and breaks out of the run as it stands now, wherever in it
 * they have got to, and leaves all else.
 */
import { authoredChildren, authoredParent } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { takeBack } from '#shared/text/markup-merge.ts';
import { withWordsApart } from '#shared/text/words-apart.ts';
import { type Block, blocksOf, idOfMarkup, joinBlocks } from '../../collaboration/blocks.ts';
import { remoteGeneration } from '../../collaboration/report-stamp.ts';
import { buildCssSelector, buildDomPath } from '../../identity/element-selectors.ts';
import { liveElementsByIds } from '../../identity/live-elements.ts';
import { emitOperation } from '../../operations/emit-operation.ts';
import { innerPieces, joinPieces } from '../../operations/inner-markup.ts';
import { putInner } from '../../operations/put-inner.ts';
import { keepingStage } from '../page-snapshot.ts';
import { hasArrivedSince, joinedInto, wasPartedFrom } from './moved-words.ts';
import { withLinesOpen } from './open-lines.ts';
import { withWordsWhole } from './whole-words.ts';

/** One change of some of an element's children, nothing of others in between. */
interface Run {
  parent: string;
  /** The children that it has changed, taken away or made, in the order of the page, and perhaps what stands beside them. */
  order: readonly string[];
  before: ReadonlyMap<string, string>;
  after: ReadonlyMap<string, string>;
  generation: number;
}

/** To be told right after the change, when the page is as it has left it. */
export function noteTypingRun(step: UndoEntry): void {
  const run = runOf(step.type === 'composite' ? step.operations : [step]);
  // Of whole lines, nothing is left beside which they could come back.
  if (run?.after.size) made.set(step, [run]);
}

/** A step goes on with another one, and both are one now. */
export function joinTypingRuns(joined: UndoEntry, first: UndoEntry, next: UndoEntry): void {
  const [earlier, later] = [made.get(first), made.get(next)];
  if (earlier && later) made.set(joined, [...earlier, ...later]);
}

/** Answers whether the page changed; null when it isn't known what the step has made of which paragraphs. */
export function takeBackTypingRuns(step: UndoEntry): boolean | null {
  const back = takeBackRuns(made.get(step));
  if (back) takenBack.set(step, back);
  return back && back.length > 0;
}

/** The step was taken back on the page that it had left: nobody else had written there. */
export function noteTakenBack(step: UndoEntry): void {
  const runs = made.get(step);
  const generation = remoteGeneration();
  const turned = ({ before, after, ...run }: Run) => ({ ...run, before: after, after: before, generation });
  if (runs) takenBack.set(step, runs.toReversed().map(turned).map(withNeighbours));
}

/** What stands in front of its paragraphs tells where these come back when they have gone. */
function withNeighbours(run: Run): Run {
  const order = [...run.order];
  const there = liveElementsByIds(run.order);
  const add = (beside: Element | null | undefined, place: () => number) => {
    const id = beside && elementIdOf(beside);
    if (id && !order.includes(id)) order.splice(place(), 0, id);
  };
  for (const el of there) add(el.previousElementSibling, () => order.indexOf(elementIdOf(el)!));
  if (!there[0]?.previousElementSibling) add(there.at(-1)?.nextElementSibling, () => order.length);
  return { ...run, order };
}

/** The step has left its neighbours alone: they are as they stand there now. */
function withThoseNow({ before, after, ...run }: Run, now: readonly Block[]): Run {
  const beside = now.filter(({ id }) => run.order.includes(id) && !before.has(id) && !after.has(id));
  const known = beside.map(({ id, markup }) => [id, markup.trimEnd()] as const);
  return known.length
    ? { ...run, before: new Map([...before, ...known]), after: new Map([...after, ...known]) }
    : { ...run, before, after };
}

/** The same for a step that was taken back here. */
export function redoTypingRuns(step: UndoEntry): boolean | null {
  const again = takeBackRuns(takenBack.get(step), true);
  if (!again?.length) return again && false;
  takenBack.delete(step);
  made.set(step, again);
  return true;
}

const made = new WeakMap<UndoEntry, readonly Run[]>();
/** What undo has made of the page. */
const takenBack = new WeakMap<UndoEntry, readonly Run[]>();

/** Answers from what the page can be brought back in turn. */
function takeBackRuns(runs: readonly Run[] | undefined, isRedo = false): Run[] | null {
  // A script has put a card around the first paragraph, and others have parted that: its second half stands beside the card.
  if (!runs || runs.some(({ parent }) => parent !== runs[0]!.parent)) return null;
  const parents = new Map<string, Block[]>();
  /** What the step made later, and others have kept. */
  const later = new Set<string>();
  for (const [at, run] of [...runs.entries()].reverse()) {
    const now = parents.get(run.parent) ?? childrenOf(run.parent);
    if (!now) return null;
    const known = withJoined(withParted(withThoseNow(run, now), now), now, runs.slice(0, at));
    parents.set(run.parent, known ? withoutRun(known, now, later, isRedo) : now);
    for (const id of run.after.keys()) if (!run.before.has(id)) later.add(id);
  }
  return [...parents].flatMap(([parent, blocks]) => show(parent, blocks) ?? []);
}

function runOf(operations: readonly UndoEntry[]): Run | null {
  const [before, after] = [new Map<string, string>(), new Map<string, string>()];
  const parents = new Set<string | null>();
  const inserted = new Set<string>();
  const deleted: { id: string; index: number }[] = [];
  for (const operation of operations) {
    if (operation.type === 'textEdit' || operation.type === 'elementReplace') {
      const id = operation.elementId;
      const el = id ? liveElementsByIds([id])[0] : undefined;
      const parent = el && authoredParent(el);
      if (!id || !parent) return null;
      parents.add(elementIdOf(parent));
      if (!before.has(id) && !inserted.has(id)) before.set(id, operation.previousOuterHTML);
      after.set(id, operation.newOuterHTML);
    } else if (operation.type === 'elementInsert') {
      const id = idOfMarkup(operation.insertedOuterHTML);
      if (!id) return null;
      parents.add(operation.elementId ?? null);
      inserted.add(id);
      after.set(id, operation.insertedOuterHTML);
    } else if (operation.type === 'elementDelete') {
      const id = idOfMarkup(operation.deletedOuterHTML);
      if (!id) return null;
      parents.add(operation.elementId ?? null);
      deleted.push({ id, index: operation.childIndex });
      before.set(id, operation.deletedOuterHTML);
    } else return null;
  }
  const [parent] = parents;
  const el = parent && parents.size === 1 ? liveElementsByIds([parent])[0] : undefined;
  if (!parent || !el) return null;
  // Letters in one paragraph, as nearly always: a book has thousands of others.
  const isOne = after.size === 1 && !inserted.size && !deleted.length;
  const all = isOne ? [...after.keys()] : orderOf(el, inserted, deleted);
  const isChanged = (id: string | undefined) => id !== undefined && (before.has(id) || after.has(id));
  // What went along from elsewhere, as the notes of deleted words do, has its own place to come back to.
  const wentAlone = ({ id }: { id: string }) => {
    const at = all.indexOf(id);
    return !isChanged(all[at - 1]) && (!isChanged(all[at + 1]) || all.slice(0, at).some(isChanged));
  };
  if (deleted.some(wentAlone)) return null;
  const order = all.filter(isChanged);
  return { parent, order, before, after, generation: remoteGeneration() };
}

/** The ids of all children, with those that have gone where they were. */
function orderOf(
  parent: Element,
  inserted: ReadonlySet<string>,
  deleted: readonly { id: string; index: number }[],
): string[] {
  const now = authoredChildren(parent).map((child) => elementIdOf(child) ?? '');
  const order = now.filter((id) => !inserted.has(id));
  for (const { id, index } of deleted.toReversed()) order.splice(index, 0, id);
  for (const [at, id] of now.entries()) {
    if (inserted.has(id)) order.splice(at ? order.indexOf(now[at - 1]!) + 1 : 0, 0, id);
  }
  return order;
}

function childrenOf(parent: string): Block[] | null {
  const el = liveElementsByIds([parent])[0];
  return el ? blocksOf(joinPieces(innerPieces(el))) : null;
}

/**
 * The run with the paragraphs, as they were, to which others have joined some of it since. Null when it can't be told what these
 * held.
 */
function withJoined(run: Run, now: readonly Block[], earlier: readonly Run[]): Run | null {
  let { order, before, after } = run;
  for (const id of run.order) {
    const into = after.has(id) && !now.some((block) => block.id === id) ? joinedInto(id) : null;
    const intoId = into && elementIdOf(into);
    if (!intoId || order.includes(intoId)) continue;
    const markup = now.find((block) => block.id === intoId)?.markup;
    const was =
      earlier.findLast((other) => other.after.has(intoId))?.after.get(intoId) ??
      (markup && cutBefore(markup, after.get(id)!));
    if (!was) return null;
    order = order.toSpliced(order.indexOf(id), 0, intoId);
    [before, after] = [new Map(before).set(intoId, was), new Map(after).set(intoId, was)];
  }
  return { ...run, order, before, after };
}

/**
 * The run as if the step had left two paragraphs apart that it has joined, where they stand apart again: somebody was writing in one
 * between them.
 */
function withParted(run: Run, now: readonly Block[]): Run {
  const { order, before, after } = run;
  const first = order.findLast((id) => after.has(id) && before.has(id));
  const last = order.findLast((id) => before.has(id));
  const there = now.find(({ id }) => id === last);
  if (!first || !last || after.has(last) || !there) return run;
  const [joined, own] = [after.get(first)!, before.get(last)!].map(partsOf);
  let length = 0;
  while (length < joined!.inner.length && joined!.inner.at(-1 - length) === own!.inner.at(-1 - length))
    length++;
  // What ended the first may have read as what went in front of the rest.
  while (length > 0 && !there.markup.includes(joined!.inner.slice(-length))) length--;
  const rest = joined!.inner.slice(joined!.inner.length - length);
  if (!rest || now.find(({ id }) => id === first)?.markup.includes(`${rest}</`)) return run;
  const start = joined!.inner.slice(0, -rest.length);
  // Whoever has written over both lines may only have ended with the same word, or full stop.
  if (!textOf(partsOf(before.get(first)!).inner).startsWith(textOf(start).trimEnd())) return run;
  const parted = new Map(after)
    .set(first, joined!.start + start + joined!.end)
    .set(last, own!.start + rest + own!.end);
  return { ...run, after: parted };
}

function partsOf(markup: string): { start: string; inner: string; end: string } {
  const [from, to] = [markup.indexOf('>') + 1, markup.lastIndexOf('</')];
  return { start: markup.slice(0, from), inner: markup.slice(from, to), end: markup.slice(to) };
}

/** A paragraph without what begins with the words of another one. Null when they begin in no certain place. */
function cutBefore(markup: string, joined: string): string | null {
  const [beginning = ''] = /(?:[^\s<>&]+[\s<&]*){1,2}/.exec(joined.replace(/^<[^>]*>(?:\s|&nbsp;)*/, '')) ?? [];
  const at = beginning.trim().length > 2 ? markup.indexOf(beginning) : -1;
  const end = markup.lastIndexOf('</');
  return at > 0 && markup.lastIndexOf(beginning) === at ? markup.slice(0, at) + markup.slice(end) : null;
}

function withoutRun(run: Run, now: Block[], later: ReadonlySet<string>, isRedo: boolean): Block[] {
  const { order, before, after, generation } = run;
  const known = new Set(order);
  const isNew = ({ id }: Block) =>
    id !== '' && !known.has(id) && (later.has(id) || hasArrivedSince(id, generation));
  const places = order.map((id) => now.findIndex((block) => block.id === id));
  // Of a paragraph that others have parted, they may have left the second half.
  const placeOfRest = (id: string) => {
    const own = after.get(id) ?? before.get(id) ?? '';
    return now.findIndex((block) => isNew(block) && wasPartedFrom(block.id, id, own));
  };
  const present = places
    .map((place, at) => (place < 0 ? placeOfRest(order[at]!) : place))
    .filter((place) => place >= 0);
  if (!present.length) return now;
  // Others have put them in another order.
  if (present.some((place, at) => at > 0 && place < present[at - 1]!)) return now;
  const start = present[0]!;
  let end = present.at(-1)! + 1;
  while (end < now.length && isNew(now[end]!)) end++;
  const stretch = now.slice(start, end);
  // The step took it away, and it stands there with what others were writing in it.
  const isKept = (id: string) => before.has(id) && !after.has(id);
  const side = (markup: ReadonlyMap<string, string>) => {
    const blocks = stretch.filter(
      (block) => !isNew(block) && (!known.has(block.id) || markup.has(block.id) || isKept(block.id)),
    );
    const texts = blocks.map(({ id, markup: theirs }) => {
      const own = markup.get(id);
      if (own !== undefined && isKept(id)) return { id, markup: withWordsBack(theirs, own) };
      return { id, markup: own === undefined ? theirs : own + theirs.slice(theirs.trimEnd().length) };
    });
    for (const [at, id] of order.entries()) {
      const own = markup.get(id);
      if (own === undefined || places[at]! >= 0) continue;
      const previous = order.slice(0, at).findLast((other) => texts.some((text) => text.id === other));
      const place = texts.findIndex((text) => text.id === previous) + 1;
      texts.splice(place, 0, { id, markup: own });
    }
    return joinBlocks(texts);
  };
  const [wanted, there] = [side(before), joinBlocks(stretch)];
  const full = side(after);
  const taken = takeBack(full, wanted, there);
  if (taken === null) return now;
  const left = withWordsApart(isRedo ? withWordsWhole(taken, there, wanted, full) : taken, there, wanted);
  // Others have taken its words elsewhere, or away.
  const isHollow = ({ id, markup }: Block) =>
    before.has(id) && !after.has(id) && !hasText(markup) && hasText(before.get(id)!);
  const [{ id: firstId }] = stretch as [Block];
  const firstLine = before.get(firstId);
  // Of an empty line, only the break may be left in front of what others have put behind it.
  const asLine = (block: Block) =>
    !block.id && firstLine && BARE_BREAK.test(block.markup) ? { id: firstId, markup: firstLine } : block;
  const blocks = blocksOf(left)
    .map(asLine)
    .filter((block) => !isHollow(block));
  return [...now.slice(0, start), ...named(blocks, stretch), ...now.slice(end)];
}

/** A paragraph of which others have deleted the first half, and which is whole again, is still the one that they have left. */
function named(blocks: Block[], there: readonly Block[]): Block[] {
  const isBare = ({ id, markup }: Block) => !id && markup.startsWith('<p>');
  const [paragraph, ...more] = there.filter(({ id }) => id && !blocks.some((block) => block.id === id));
  if (!paragraph || more.length || blocks.filter(isBare).length !== 1) return blocks;
  const tag = paragraph.markup.slice(0, paragraph.markup.indexOf('>') + 1);
  return blocks.map((block) =>
    isBare(block) && tag.startsWith('<p ')
      ? { id: paragraph.id, markup: tag + block.markup.slice('<p>'.length) }
      : block,
  );
}

const BARE_BREAK = /^<br[^<>]*>\s*$/;

/** What was taken away goes in front of the others' words, unless they have kept it. The shared text puts each in its place. */
function withWordsBack(theirs: string, own: string): string {
  const words = textOf(own).match(/[^\s\u200b]+/g) ?? [];
  const there = new Set(textOf(theirs).match(/[^\s\u200b]+/g));
  if (words.filter((word) => !there.has(word)).length * 2 <= words.length) return theirs;
  const start = theirs.indexOf('>') + 1;
  const inner = own.slice(own.indexOf('>') + 1, own.lastIndexOf('</'));
  return `${theirs.slice(0, start)}${inner.trimEnd()} ${theirs.slice(start)}`;
}

function textOf(markup: string): string {
  return markup.replace(/<[^>]*>|&nbsp;/g, ' ');
}

function hasText(markup: string): boolean {
  return /[^\s\u200b]/.test(markup.replace(/<[^>]*>|&nbsp;/g, ''));
}

/** Answers what has changed, from which it can be taken back in turn. */
function show(parent: string, wanted: readonly Block[]): Run | null {
  const el = liveElementsByIds([parent])[0]!;
  const pieces = innerPieces(el);
  const previousInnerHTML = joinPieces(pieces);
  const next = withLinesOpen(joinBlocks(wanted), previousInnerHTML);
  if (next === previousInnerHTML) return null;
  const was = blocksOf(previousInnerHTML);
  keepingStage(() => putInner(el, next, pieces));
  // A point within the words of another one stands behind it on the page.
  const isAsPut = wanted.filter(({ id }) => id).length === authoredChildren(el).length;
  const newInnerHTML = isAsPut ? next : joinPieces(innerPieces(el));
  const blocks = isAsPut ? wanted : blocksOf(newInnerHTML);
  emitOperation(
    {
      type: 'formatChange',
      timestamp: Date.now(),
      elementId: parent,
      domPath: buildDomPath(el),
      cssSelector: buildCssSelector(el),
      previousInnerHTML,
      newInnerHTML,
    },
    previousInnerHTML,
  );
  const [before, after] = [was, blocks].map(
    (list) => new Map(list.flatMap(({ id, markup }) => (id ? [[id, markup.trimEnd()] as const] : []))),
  ) as [Map<string, string>, Map<string, string>];
  const isChanged = (id: string) => id !== '' && before.get(id) !== after.get(id);
  const order = blocks.map(({ id }) => id);
  for (const [at, { id }] of was.entries()) {
    if (!after.has(id) && id) order.splice(at ? order.indexOf(was[at - 1]!.id) + 1 : 0, 0, id);
  }
  const changed = order.filter(isChanged);
  // As in `withNeighbours`.
  const known = new Set(changed.flatMap((id) => [order[order.indexOf(id) - 1] ?? '', id]));
  if (order[0] === changed[0]) known.add(order[order.indexOf(changed.at(-1) ?? '') + 1] ?? '');
  known.delete('');
  const only = (markup: Map<string, string>) => new Map([...markup].filter(([id]) => isChanged(id)));
  return {
    parent,
    order: order.filter((id) => known.has(id)),
    before: only(before),
    after: only(after),
    generation: remoteGeneration(),
  };
}
