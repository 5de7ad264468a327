// What can lie over the list of files.
import type { OpenSet } from '../results/all/open-set.ts';
import type { MenuPlace } from './menu-place.ts';

export interface Layers {
  /** The chosen file is shown beside the list. */
  preview: boolean;
  /** The file for which a recipient is being picked. */
  sendFor: string | null;
  /** Recipients are picked for the destination. */
  picker: boolean;
  /** Files are with another program. */
  handed: boolean;
  menu: MenuPlace | null;
  /** Everything of a kind, in place of the first files. */
  whole: OpenSet | null;
}

export const NO_LAYERS: Layers = {
  preview: false,
  sendFor: null,
  picker: false,
  handed: false,
  menu: null,
  whole: null,
};

/** Closes what was opened last. Null when nothing lies over the list. */
export function withoutTop(layers: Layers): Layers | null {
  if (layers.menu) return { ...layers, menu: null };
  if (layers.sendFor !== null) return { ...layers, sendFor: null };
  if (layers.picker) return { ...layers, picker: false };
  if (layers.handed) return { ...layers, handed: false };
  if (layers.preview) return { ...layers, preview: false };
  return layers.whole ? { ...layers, whole: null } : null;
}
