/**
 * A paste of which the shell hasn't heard yet: in the version of the page that it sends, what was cut still stands in its old place, with what
 * a colleague has just written in it.
 */
import { elementsWithId, innerOf, ownWordsIn, withAllBack } from '#shared/page/carried-line.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { TagReader, VOID_ELEMENTS } from '#shared/page/markup-tags.ts';
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import { hasMoved } from '#shared/page/moved-elements.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import { mergeTyping } from '../../core/collaboration/merge-typing.ts';
import { linesOnTheirWay, noteHeardOfCarried } from './cut-lines.ts';

type Versions = [base: string, mine: string, theirs: string];

/** Answers all three with its words where it was pasted, and there alone; null when there is nothing like that. */
export function withCarried(base: string, mine: string, theirs: string): Versions | null {
  const ids = linesOnTheirWay();
  const isKnown = (id: string) => {
    const [was, is] = [base, mine].map((html) => markupWith(html, id)?.split(' ', 1)[0]);
    return was !== undefined && was === is;
  };
  const known = ids.find(isKnown);
  // What has changed beside the lines doesn't carry them once more.
  if (known && !hasMoved(base, mine) && isHeldAlike(base, mine, known)) {
    noteHeardOfCarried();
    return null;
  }
  const there = new Set(ids.length > 0 ? Array.from(theirs.matchAll(ID_IN_TAG), ([, id]) => id) : []);
  const versions = ids
    .filter((id) => there.has(id))
    .reduce<Versions>((all, id) => withLineCarried(all, id) ?? all, [base, mine, theirs]);
  return versions[2] === theirs ? null : versions;
}

function withLineCarried([base, mine, theirs]: Versions, id: string): Versions | null {
  const [was, here, there] = [base, mine, theirs].map((html) => markupWith(html, id));
  if (!here || !there || placeIn(base, id) === placeIn(mine, id)) return null;
  // It has come back with nothing but what the colleague is writing, or whole.
  const words = was ? withTyped(was, here, there) : withAllBack(innerOf(here), innerOf(there));
  if (words === null) return null;
  const line = here.slice(0, here.indexOf('>') + 1) + words + here.slice(here.lastIndexOf('<'));
  return [was ? base.replace(was, '') : base, mine.replace(here, () => line), theirs.replace(there, '')];
}

/** What has just been typed at the end of a point stands in front of the points below it, which only the pasted one may have. */
function withTyped(was: string, here: string, there: string): string | null {
  const [base, mine, theirs] = [ownWordsIn(was), ownWordsIn(here), ownWordsIn(there)];
  const areKnown = theirs.size > 0 && [...theirs.keys()].every((id) => base.has(id) && mine.has(id));
  if (!areKnown || base.size !== theirs.size)
    return mergeTyping(innerOf(was), innerOf(here), innerOf(there), true);
  const splices: TextSplice[] = [];
  for (const [id, place] of theirs) {
    const [index, end] = mine.get(id)!;
    const words = [was.slice(...base.get(id)!), here.slice(index, end), there.slice(...place)] as const;
    const insert = mergeTyping(...words, true);
    if (insert === null) return null;
    splices.push({ index, deleteCount: end - index, insert });
  }
  return innerOf(
    withSplices(
      here,
      splices.sort((one, other) => other.index - one.index),
    ),
  );
}

function markupWith(html: string, id: string): string | undefined {
  return elementsWithId(html, id)[0]?.markup;
}

/** What stands before it, and what it is itself. */
function placeIn(html: string, id: string): string | null {
  const mark = html.indexOf(markOf(id));
  if (mark < 0) return null;
  const start = html.lastIndexOf('<', mark);
  const before = html.lastIndexOf(` ${ELEMENT_ID_ATTR}="`, start);
  return html.slice(before, html.indexOf('>', before)) + html.slice(start, html.indexOf(' ', start));
}

/** In the same order, a line may have gone into the list or the cell that ended before it. */
function isHeldAlike(base: string, mine: string, id: string): boolean {
  return placeIn(base, id) === placeIn(mine, id) || depthIn(base, id) === depthIn(mine, id);
}

function depthIn(html: string, id: string): number {
  const mark = html.indexOf(markOf(id));
  const tags = new TagReader(html);
  let depth = 0;
  while (tags.next() && tags.end <= mark) {
    if (tags.kind === 'close') depth--;
    else if (tags.kind === 'open' && !VOID_ELEMENTS.has(tags.name)) depth++;
  }
  return depth;
}

function markOf(id: string): string {
  return ` ${ELEMENT_ID_ATTR}="${id}"`;
}
