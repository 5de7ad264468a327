// Carries a changed linked value to its other places in a saved page, as the open editor does while somebody types.
import { readChipTokens } from '#shared/documents/linked/chip-tokens.ts';
import { carryValue } from '#shared/documents/linked/figures.ts';
import { LINKED_VALUE_ATTR, PAIR_ATTR } from '#shared/documents/linked/markup.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { readCopies, readSides, tokensOf } from '../page-writing/settle/linked-places.ts';
import { textHolder } from '../page-writing/settle/tree-grid.ts';
import { type AnyNode, type Element, isEl } from '../page-writing/source/page-tree.ts';
import { PatchableHtml } from '../page-writing/source/patchable-html.ts';

/** Writes a block's words in another language; its tokens stay. Null when it can't. */
export type TranslateSide = (side: { words: string; from: string; to: string }) => Promise<string | null>;

export interface Propagated {
  html: string;
  updatedKeys: string[];
  translatedKeys: string[];
  /** Places that still say something else. */
  failed: number;
}

export async function propagateLinkedValues(
  before: string,
  after: string,
  translate: TranslateSide | null,
): Promise<Propagated> {
  // Starts out with the page as saved, so leaving early hands it back untouched.
  const result: Propagated = { html: after, updatedKeys: [], translatedKeys: [], failed: 0 };
  // Spares the parsing of both pages when nothing changed or when no linked place is in the new
  // one.
  if (before === after || !/data-lx-(?:var|pair)/i.test(after)) return result;
  const [earlier, page] = [new PatchableHtml(before), new PatchableHtml(after)];
  // The copies go first: the sides are read from the same tree afterwards, with the carried values
  // already in it.
  carryCopies(earlier, page, result);
  if (translate) await translateSides(earlier, page, translate, result);
  result.html = page.serialize();
  return result;
}

function carryCopies(earlier: PatchableHtml, page: PatchableHtml, result: Propagated): void {
  const copiesOf = (one: PatchableHtml) =>
    readCopies(
      one.all(`[${LINKED_VALUE_ATTR}]`),
      (el, name) => one.attr(el, name),
      (el) => one.text(el),
    );
  const known = new Map(copiesOf(earlier).map((copy) => [copy.key, copy]));
  const groups = Map.groupBy(copiesOf(page), ({ group }) => group);
  for (const [group, copies] of groups) {
    // A copy that stood in another group before has no earlier text here, and so counts as new.
    const wasOf = (key: string) => {
      const was = known.get(key);
      return was?.group === group ? was.text : undefined;
    };
    // A new copy falls back to its own text and is therefore never a change. If A went from 12 to
    // 15 while B still says 12, only A is in this list.
    const changed = copies.filter(({ key, text }) => (wasOf(key) ?? text) !== text);
    const [first] = changed;
    // Two new values at once: nobody can say which one holds.
    if (!first || changed.some(({ text }) => text !== first.text)) continue;
    for (const { key, el, text } of copies) {
      // Leaves alone what already says the new value, and any place whose key is among the changed
      // ones.
      if (text === first.text || changed.some((copy) => copy.key === key)) continue;
      // The earlier text is surely there: without one, the copy wouldn't have been counted as
      // changed.
      const now = carryValue(wasOf(first.key)!, first.text, text);
      if (now === text) continue;
      // The place keeps its old text and is counted, so that the caller can tell that the page
      // doesn't agree with itself.
      if (now === null || isCalculated(el)) {
        result.failed++;
        continue;
      }
      page.setChildren(textHolder(el), [now]);
      result.updatedKeys.push(key);
    }
  }
}

/** A cell with a formula says what its table comes to. Written over, it would soon write that over all other places. */
function isCalculated(el: Element): boolean {
  // Begins with the element itself, then goes up through its parents, since the linked value may
  // lie deeper inside the cell.
  for (let at: AnyNode | null = el; at; at = at.parent)
    if (isEl(at) && at.attribs[GRID_ATTRS.formula] !== undefined) return true;
  return false;
}

async function translateSides(
  earlier: PatchableHtml,
  page: PatchableHtml,
  translate: TranslateSide,
  result: Propagated,
): Promise<void> {
  const sidesOf = (one: PatchableHtml) =>
    readSides(one.all(`[${PAIR_ATTR}]`), (el, name) => one.attr(el, name));
  const known = new Map(sidesOf(earlier).map((side) => [side.key, side]));
  for (const sides of Map.groupBy(sidesOf(page), ({ pair }) => pair).values()) {
    // As with copies, a side that wasn't there before is no change.
    const changed = sides.filter(({ key, masked }) => (known.get(key)?.masked ?? masked) !== masked);
    const [source, ...more] = changed;
    // Exactly one side must have changed to be the source. With two, neither is written over, and
    // nothing counts as failed.
    if (!source || more.length > 0) continue;
    for (const side of sides) {
      if (side === source) continue;
      // One after the other. A translation that throws becomes null, so it fails for this side
      // only and the rest still get their turn.
      const words = await translate({ words: source.words, from: source.lang, to: side.lang }).catch(
        () => null,
      );
      const { chips } = tokensOf(side.el);
      // Told how many chips the side has. Null leaves the block as it was.
      const parts = words === null ? null : readChipTokens(words, chips.length);
      if (!parts) {
        result.failed++;
        continue;
      }
      // Puts the side's own chips between the new words. They are counted from 1 in the tokens, so
      // chip 1 is `chips[0]`.
      page.setChildren(
        side.el,
        parts.map((part) => (typeof part === 'string' ? part : chips[part.chip - 1]!)),
      );
      result.translatedKeys.push(side.key);
    }
  }
}
