// What both have moved stands once in the page that comes of it.
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { VOID_ELEMENTS } from '#shared/page/markup-tags.ts';
import { elementAt } from '#shared/page/mend-blocks.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import type { Versions } from './merge-pieces.ts';

/**
 * Both have moved paragraphs or pictures, or slides and whatever else holds some, and one stands in two places now: it stays where `mine` has it,
 * with what was changed in it, which `mergeWithin` brings together.
 */
export function withoutMovedTwice(
  both: string,
  versions: Versions,
  mergeWithin: (base: string, mine: string, theirs: string) => string | null,
): string {
  const all = elementsOf(both);
  const places = Map.groupBy(all, ({ id }) => id);
  if (places.size === all.length) return both;
  const { base, mine, theirs } = versions;
  const [old, my, their] = [base, mine, theirs].map((text) => Map.groupBy(elementsOf(text), ({ id }) => id));
  const order = [...my!.keys()];
  const isAsMine = (one: Named) => all[all.indexOf(one) - 1]?.id === order[order.indexOf(one.id) - 1];
  const whole = (text: string, one?: Named) => (one && wholeAt(text, one)) ?? '';
  // Another program may have copied it, a thousand times.
  const isMoved = ({ id }: Named) => my!.get(id)?.length === 1 && their!.get(id)?.length === 1;
  const splices: TextSplice[] = [];
  let end = 0;
  // What stands in one of them goes with it.
  const twice = all.filter((one) => {
    if (one.index < end || places.get(one.id)!.length < 2 || !isMoved(one)) return false;
    end = one.index + whole(both, one).length;
    return true;
  });
  for (const [id, copies] of Map.groupBy(twice, (one) => one.id)) {
    // A row needs all of its cells.
    if (copies.length < 2 || /^t[dhr]/i.test(copies[0]!.name)) continue;
    const before = whole(base, old!.get(id)?.[0]);
    const changed = copies.filter((one) => whole(both, one) !== before);
    const left = changed.length > 0 ? changed : copies;
    const kept = left.find(isAsMine) ?? left[0]!;
    const markup = whole(both, kept);
    const isOne = left.every((one) => whole(both, one) === markup);
    const [here, there] = [whole(mine, my!.get(id)![0]), whole(theirs, their!.get(id)![0])];
    const isPart = before !== '' && here.length < mine.length;
    const together = isOne ? markup : isPart && mergeWithin(before, here, there);
    if (!markup || !together) continue;
    for (const one of copies) {
      const insert = one === kept ? together : '';
      splices.push({ index: one.index, deleteCount: whole(both, one).length, insert });
    }
  }
  if (splices.length === 0) return both;
  const next = withSplices(
    both,
    splices.sort((one, other) => other.index - one.index),
  );
  const standing = elementsOf(next);
  const ids = new Set(standing.map(({ id }) => id));
  // Something else may have got into one of them, and stand nowhere else.
  if (all.some(({ id }) => !ids.has(id) && my!.has(id) && their!.has(id))) return both;
  // What was in one of them may have been moved out of it.
  return standing.length < all.length ? withoutMovedTwice(next, versions, mergeWithin) : next;
}

function wholeAt(text: string, { name, index }: Named): string | null {
  return VOID_ELEMENTS.has(name.toLowerCase())
    ? text.slice(index, text.indexOf('>', index) + 1)
    : elementAt(text, index);
}

interface Named {
  name: string;
  id: string;
  index: number;
}

/** Those that have an id, as they begin. */
function elementsOf(text: string): Named[] {
  return Array.from(text.matchAll(WITH_ID), ({ 1: name, 2: id, index }) => ({ name: name!, id: id!, index }));
}

const WITH_ID = new RegExp(`<([a-z][\\w-]*)\\b[^<>]* ${ELEMENT_ID_ATTR}="([^"]*)"`, 'gi');
