// What is selected among the items that are listed, and what the panel with details tells of.

import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { DriveItem } from '../../model/drive-item.ts';

export interface Selection {
  /** Nothing that isn't listed. */
  items: DriveItem[];
  /** The same: what the rows show as selected, and what goes along when one of them is dragged. */
  paths: ReadonlySet<string>;
  /** As it was selected. Another one each time that this changes. */
  chosen: ReadonlySet<string>;
  /** With `range`, all from the item that was selected last. */
  toggle(item: DriveItem, range: boolean): void;
  all(): void;
  clear(): void;
}

const NOTHING: ReadonlySet<string> = new Set();
const NO_ITEMS: DriveItem[] = [];

/** `items` are those that are listed. */
export function useSelection(items: DriveItem[]): Selection {
  const [chosen, setChosen] = useState<ReadonlySet<string>>(NOTHING);
  const lastPicked = useRef<string | null>(null);
  const selected = useMemo(
    () => (chosen.size > 0 ? items.filter(({ path }) => chosen.has(path)) : NO_ITEMS),
    [items, chosen],
  );
  return {
    items: selected,
    paths: useMemo(() => new Set(selected.map(({ path }) => path)), [selected]),
    chosen,
    toggle(item, range) {
      const between = range ? itemsBetween(items, lastPicked.current, item) : [];
      setChosen((before) => toggled(before, item, between));
      lastPicked.current = item.path;
    },
    all: () => setChosen(new Set(items.map(({ path }) => path))),
    clear: useCallback(() => setChosen(NOTHING), []),
  };
}

/** Narrower windows have no room for the panel. */
const DETAILS_FIT = '(min-width: 1180px)';

export interface ShownDetails {
  isOpen: boolean;
  item: DriveItem | null;
  /** How many items they are about. */
  count: number;
  /** Not where there is no room. */
  open?(item: DriveItem): void;
  close(): void;
}

/** They are those of the item that was asked for, until others are selected. */
export function useDetails(items: readonly DriveItem[], selection: Selection): ShownDetails {
  /** Empty once others are selected; null while the panel is closed. */
  const [detailed, setDetailed] = useState<string | null>(null);
  const { items: selected, chosen } = selection;
  const asked = detailed ? (items.find(({ path }) => path === detailed) ?? null) : null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is selected now comes into view.
  useEffect(() => setDetailed((open) => open && ''), [chosen]);
  return {
    isOpen: detailed !== null,
    item: asked ?? selected[0] ?? null,
    count: asked ? 1 : selected.length,
    open: matchMedia(DETAILS_FIT).matches ? ({ path }) => setDetailed(path) : undefined,
    close: () => setDetailed(null),
  };
}

function toggled(before: ReadonlySet<string>, item: DriveItem, range: DriveItem[]): ReadonlySet<string> {
  const after = new Set(before);
  if (range.length > 0) for (const between of range) after.add(between.path);
  else if (!after.delete(item.path)) after.add(item.path);
  return after;
}

function itemsBetween(items: readonly DriveItem[], from: string | null, to: DriveItem): DriveItem[] {
  const places = [from, to.path].map((path) => items.findIndex((item) => item.path === path));
  return places.includes(-1) ? [] : items.slice(Math.min(...places), Math.max(...places) + 1);
}
