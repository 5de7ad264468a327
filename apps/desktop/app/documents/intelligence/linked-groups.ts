// The linked values and translation pairs of the open page, as lists show them.

import { useEffect, useState } from 'react';
import { type PlaceAround, placeAround } from '#shared/documents/dom/place-around.ts';
import type { PageIntelItem } from '#shared/documents/intelligence/items.ts';
import {
  LINKED_LABEL_ATTR,
  LINKED_VALUE_ATTR,
  PAIR_ATTR,
  PAIR_LANGUAGE_ATTR,
} from '#shared/documents/linked/markup.ts';
import { findPlaces } from '#shared/documents/linked/places.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { onSourceDocChanged } from '../../page-copy/source-document.ts';

/** One value in all its places, or all pairs together. */
export interface LinkedGroup {
  kind: 'value' | 'pairs';
  ids: string[];
  label: string;
  value: string;
  /** Of the pairs; two at most. */
  langs: string[];
  places: LinkedPlace[];
}

export interface LinkedPlace extends PlaceAround {
  index: number;
  pairId?: string;
  text: string;
}

/** Each pair is one place: its first block. */
export function linkedGroupsOf(page: Document): LinkedGroup[] {
  if (!page.body) return [];
  const values = new Map<string, LinkedGroup>();
  for (const chip of page.body.querySelectorAll(`[${LINKED_VALUE_ATTR}]`)) {
    const id = chip.getAttribute(LINKED_VALUE_ATTR)!;
    const text = squashed(chip.textContent);
    const group = values.get(id) ?? {
      kind: 'value',
      ids: [id],
      langs: [],
      places: [],
      label: chip.getAttribute(LINKED_LABEL_ATTR)?.trim() || text,
      value: text,
    };
    values.set(id, group);
    group.places.push({ index: group.places.length, ...placeAround(chip), text });
  }
  const pairs: LinkedGroup = { kind: 'pairs', ids: [], label: '', value: '', langs: [], places: [] };
  for (const block of page.body.querySelectorAll(`[${PAIR_ATTR}]`)) {
    const pairId = block.getAttribute(PAIR_ATTR)!;
    const lang = block.getAttribute(PAIR_LANGUAGE_ATTR)?.trim().toLowerCase();
    if (lang && pairs.langs.length < 2 && !pairs.langs.includes(lang)) pairs.langs.push(lang);
    if (pairs.ids.includes(pairId)) continue;
    const text = shortened(squashed(block.textContent));
    pairs.places.push({ index: pairs.ids.length, pairId, text, before: '', after: '' });
    pairs.ids.push(pairId);
  }
  return [...values.values(), ...(pairs.ids.length ? [pairs] : [])];
}

/** How many values and pairs are linked. */
export function linkedGroups(page: Document | null): number {
  return [LINKED_VALUE_ATTR, PAIR_ATTR].reduce((count, attr) => {
    const marked = [...(page?.querySelectorAll(`[${attr}]`) ?? [])];
    return count + new Set(marked.map((el) => el.getAttribute(attr))).size;
  }, 0);
}

/** Whether a proposal would only link what is linked. */
export function isLinkedAlready({ change }: PageIntelItem, page: Document): boolean {
  if (change?.kind !== 'link' || change.link.pairs.length) return false;
  const chips = [...page.querySelectorAll(`[${LINKED_VALUE_ATTR}]`)].map((chip) => squashed(chip.textContent));
  const text = page.body.textContent ?? '';
  return change.link.values.every(({ spots }) =>
    spots.every((spot) => findPlaces(text, spot).length <= chips.filter((chip) => chip === spot).length),
  );
}

/** Kept current while they are shown. `look` is whether the page marks them. */
export function useLinkedGroups(readPage: () => Document | null, look: boolean): LinkedGroup[] {
  const [groups, setGroups] = useState<LinkedGroup[]>([]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: they are read again when the look is switched.
  useEffect(() => {
    const read = () => setGroups(groupsIn(readPage));
    return followPage(read);
  }, [readPage, look]);
  return groups;
}

/** Runs `read` now, and again whenever the copy of the open page has changed and rests for a moment. */
export function followPage(read: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  read();
  const end = onSourceDocChanged(() => {
    clearTimeout(timer);
    timer = setTimeout(read, REST_MS);
  });
  return () => {
    clearTimeout(timer);
    end();
  };
}

const LONGEST_TEXT = 60;
const REST_MS = 300;

function groupsIn(readPage: () => Document | null): LinkedGroup[] {
  try {
    const page = readPage();
    return page ? linkedGroupsOf(page) : [];
  } catch {
    return [];
  }
}

function squashed(text: string | null): string {
  return oneLine(text ?? '');
}

function shortened(text: string): string {
  if (text.length <= LONGEST_TEXT) return text;
  const kept = text.slice(0, LONGEST_TEXT);
  return `${kept.slice(0, Math.max(kept.lastIndexOf(' '), 0) || LONGEST_TEXT)}…`;
}
