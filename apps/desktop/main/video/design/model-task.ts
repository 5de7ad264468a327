// How a film's slides are described to a model.

import type { InventoryBox, InventorySlide, SourceInventory } from '#shared/motion/video/inventory.ts';
import type { Storyboard, StoryboardScene } from '#shared/motion/video/storyboard.ts';
import { oneLine } from '#shared/text/one-line.ts';

export interface ModelTask {
  task: string;
  /** The scenes that it asks about. */
  scenes: string[];
}

export type Inventories = ReadonlyMap<string, SourceInventory>;

export function slideOf(
  { sourceId, visual }: StoryboardScene,
  inventories: Inventories,
): InventorySlide | undefined {
  if (visual.kind !== 'slide') return undefined;
  return inventories.get(sourceId)?.slides?.find(({ index }) => index === visual.slide);
}

export function videoLine({ title, lang, brief }: Storyboard): string {
  const audience = brief ? ` audience="${shortened(brief, 200)}"` : '';
  return `<video title="${shortened(title, 120)}" language="${lang}"${audience}/>`;
}

/** Cut behind a word, with a mark where something is missing. */
export function shortened(text: string, length: number): string {
  const line = oneLine(text);
  if (line.length <= length) return line;
  const cut = line.slice(0, length - 1);
  const blank = cut.lastIndexOf(' ');
  return `${(blank > length / 2 ? cut.slice(0, blank) : cut).toWellFormed().trimEnd()}…`;
}

export function hasItem({ items }: InventoryBox, ...kinds: string[]): boolean {
  return items.some(({ kind }) => kinds.includes(kind));
}

/** The entries of a list in an answer; none when it is no list. */
export function entriesOf(answer: unknown, field: string): Record<string, unknown>[] {
  const list = (Object(answer) as Record<string, unknown>)[field];
  return Array.isArray(list) ? list.map((entry) => Object(entry) as Record<string, unknown>) : [];
}
