/**
 * A proposed plan becomes chips and pairs in the page: each value in the places that it names, two at least, and the
 * blocks that say the same in two languages. One edit holds all of it. Unlinking takes them away again.
 */
import { CHIP } from '#shared/documents/dom/chips.ts';
import type { LinkPlan, LinkValue } from '#shared/documents/intelligence/items.ts';
import {
  LINKED_LABEL_ATTR,
  LINKED_VALUE_ATTR,
  PAIR_ATTR,
  PAIR_LANGUAGE_ATTR,
} from '#shared/documents/linked/markup.ts';
import { findPairs, type LinkPair, type PairBlock } from '#shared/documents/linked/pairs.ts';
import { anchoredPlaces, findPlaces, type Place } from '#shared/documents/linked/places.ts';
import { wordsOf } from './chip-words.ts';
import { type FlatText, flatText } from './flat-text.ts';
import { type LinkedValuesHost, recordedBlocks } from './host.ts';
import { glow } from './look.ts';
import { newChip, newLinkId, wrapPlaces } from './wrap-places.ts';

/**
 * A value with too few places gets no id, so vars can be shorter than the plan's list of values.
 */
export interface LinkedIds {
  vars: string[];
  pairs: string[];
}

/** Answers the ids of the values and pairs that it made or found. */
export function applyPlan(plan: LinkPlan, host: LinkedValuesHost): LinkedIds {
  const made: Element[] = [];
  const ids = host.besideTyping((): LinkedIds => {
    // Values and pairs are both looked up before anything changes, so each search sees the page
    // without the new chips.
    const { places, vars } = placesOf(plan.values, host);
    const matches = pairsOf(plan.pairs, host);
    const touched = [
      ...places.map(({ node }) => node.parentElement!),
      ...matches.flatMap(({ blocks }) => blocks),
    ];
    // Must run before the first chip or attribute is set: the commit at the end hands over this
    // list as the state to go back to.
    const blocks = recordedBlocks(host, touched);
    // Wrapping changes the text node, which would make the offsets of its other places stale. So
    // all places of one node go to wrapPlaces in a single call.
    for (const [node, inNode] of Map.groupBy(places, ({ node }) => node)) {
      made.push(...wrapPlaces(node, inNode, ({ id, label }) => newChip(id, label), true));
    }
    for (const { id, blocks: both, languages } of matches) {
      for (const [index, block] of both.entries()) {
        block.setAttribute(PAIR_ATTR, id);
        if (languages[index]) block.setAttribute(PAIR_LANGUAGE_ATTR, languages[index]);
        made.push(block);
      }
    }
    // A plan that matches nothing leaves no edit behind.
    if (blocks.length) host.commit(blocks, 'Link');
    return { vars, pairs: matches.map(({ id }) => id) };
  });
  // The second argument grows by 45 with each element and stops at 540, from the thirteenth on, so
  // a large plan doesn't drag out.
  for (const [index, el] of made.entries()) glow(el, 45 * Math.min(index, 12));
  return ids;
}

/** Answers in how many blocks something was unlinked. */
export function unlink(vars: readonly string[], pairs: readonly string[], host: LinkedValuesHost): number {
  return host.besideTyping(() => {
    const chips = markedWith(LINKED_VALUE_ATTR, vars);
    const blocks = markedWith(PAIR_ATTR, pairs);
    const recorded = recordedBlocks(host, [...chips, ...blocks]);
    for (const chip of chips) {
      // Kept now, because the chip has no parent once it is replaced.
      const parent = chip.parentNode;
      // Formats and suggestions in it stay.
      chip.replaceWith(...(chip.firstElementChild ? chip.childNodes : [wordsOf(chip)]));
      // Joins the freed words with the text on both sides, which the chip had split.
      parent?.normalize();
    }
    for (const block of blocks) {
      block.removeAttribute(PAIR_ATTR);
      block.removeAttribute(PAIR_LANGUAGE_ATTR);
    }
    if (recorded.length) host.commit(recorded, 'Unlink');
    return recorded.length;
  });
}

type ValuePlace = Place & { node: Text; id: string; label: string };

function placesOf(
  values: readonly LinkValue[],
  host: LinkedValuesHost,
): { places: ValuePlace[]; vars: string[] } {
  if (!values.length) return { places: [], vars: [] };
  // Built once for all values. Text that the host counts to no block is left out and can't be
  // linked.
  const flat = flatText(document.body, (node) => host.blockOf(node) !== null);
  const places: ValuePlace[] = [];
  const vars: string[] = [];
  for (const value of values) {
    const linked = linkedAlready(value);
    // Places that lead to no node are dropped, and so are those that overlap one taken by an
    // earlier value. The order of the values therefore decides who gets a disputed place.
    const found = textPlaces(flat, value)
      .flatMap((place) => flat.find(place) ?? [])
      .filter((place) => !places.some((taken) => taken.node === place.node && overlap(taken, place)));
    // Chips already in the page count as well: one new place and one chip make two and pass, while
    // a single new place alone is skipped.
    if (found.length + linked.length < 2) continue;
    // The id and label of an existing chip win over new ones, so that old and new places stay one
    // value.
    const id = linked[0]?.getAttribute(LINKED_VALUE_ATTR) ?? newLinkId('v');
    const label = linked[0]?.getAttribute(LINKED_LABEL_ATTR) ?? value.label;
    places.push(...found.map((place) => ({ ...place, id, label })));
    vars.push(id);
  }
  return { places, vars };
}

/** Within its phrases when it has some, else wherever one of its texts stands. */
function textPlaces({ text }: FlatText, { spots, near }: LinkValue): Place[] {
  if (near?.length) return near.flatMap((anchor) => anchoredPlaces(text, anchor, spots));
  const places: Place[] = [];
  // Longer texts go first, so a shorter one can't claim a part of them: with '120 USD' taken, the
  // '120' inside it overlaps and is dropped. Sorting a copy leaves the plan's own list in its
  // order.
  for (const spot of [...spots].sort((a, b) => b.length - a.length)) {
    places.push(...findPlaces(text, spot).filter((place) => !places.some((taken) => overlap(taken, place))));
  }
  return places;
}

/** The chips of the value that the page already has: new places join them. */
function linkedAlready({ label, spots }: LinkValue): Element[] {
  const chips = [...document.querySelectorAll(CHIP)];
  // One chip with the same label and one of the value's texts is enough to know the value. All
  // chips with its id are then returned, whatever words they hold.
  const own = chips.find(
    (chip) => chip.getAttribute(LINKED_LABEL_ATTR) === label && spots.includes(wordsOf(chip).trim()),
  );
  const id = own?.getAttribute(LINKED_VALUE_ATTR);
  return id ? chips.filter((chip) => chip.getAttribute(LINKED_VALUE_ATTR) === id) : [];
}

function pairsOf(pairs: readonly LinkPair[], host: LinkedValuesHost) {
  if (!pairs.length) return [];
  // The selector also finds elements that merely surround blocks or lie inside one. Only those
  // that the host takes for a block themselves remain, and empty ones go.
  const blocks = [...document.body.querySelectorAll<HTMLElement>(PAIRED_BLOCKS)].filter(
    (block) => block.textContent.trim() && host.blockOf(block) === block,
  );
  // Keeps the order of blocks, since findPairs answers with indexes that are used on blocks below.
  const records = blocks.map(
    (block): PairBlock => ({
      text: block.textContent,
      tag: block.localName,
      depth: depthOf(block),
      paired: block.hasAttribute(PAIR_ATTR),
    }),
  );
  return findPairs(records, pairs).map(({ a, b, la, lb }) => ({
    id: newLinkId('p'),
    blocks: [blocks[a]!, blocks[b]!],
    languages: [la, lb],
  }));
}

const PAIRED_BLOCKS = 'p, h1, h2, h3, h4, h5, h6, li, blockquote, td, th, figcaption, dt, dd, div';

/**
 * Counts the ancestors: a paragraph directly in the body has 2, the body and the html element.
 */
function depthOf(el: Element): number {
  let depth = 0;
  for (let at = el.parentElement; at; at = at.parentElement) depth++;
  return depth;
}

function markedWith(attribute: string, ids: readonly string[]): HTMLElement[] {
  const marked = ids.length ? document.querySelectorAll<HTMLElement>(`[${attribute}]`) : [];
  // The ids are compared here and not put into the selector, so they need no escaping.
  return [...marked].filter((el) => ids.includes(el.getAttribute(attribute)!));
}

function overlap(one: Place, other: Place): boolean {
  // The end is exclusive, so places that only touch don't overlap: one at 0 with length 3 leaves 3
  // free.
  return one.at < other.at + other.len && other.at < one.at + one.len;
}
