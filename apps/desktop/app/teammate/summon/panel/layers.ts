// What can lie over the list of files, and which keys belong to it while it does.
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
}

export const NO_LAYERS: Layers = { preview: false, sendFor: null, picker: false, handed: false, menu: null };

/** Closes what was opened last. Null when nothing lies over the list. */
export function withoutTop(layers: Layers): Layers | null {
  if (layers.menu) return { ...layers, menu: null };
  if (layers.sendFor !== null) return { ...layers, sendFor: null };
  if (layers.picker) return { ...layers, picker: false };
  if (layers.handed) return { ...layers, handed: false };
  return layers.preview ? { ...layers, preview: false } : null;
}

export type LayerAct = 'back' | 'next' | 'previous' | 'close-preview' | 'open';

/** What a key does there; null when it isn't the layer's. */
export function layerKey(
  layers: Layers,
  key: string,
  { onButton, inLine }: { onButton: boolean; inLine: boolean },
): LayerAct | null {
  if (layers.sendFor !== null) return key === 'Escape' ? 'back' : null;
  if (layers.picker) return key === 'Escape' || (key === 'Enter' && !onButton) ? 'back' : null;
  if (!layers.preview) return null;
  if (key === 'Escape') return 'back';
  if (key === 'ArrowDown') return 'next';
  if (key === 'ArrowUp') return 'previous';
  if (key === ' ' && !onButton && !inLine) return 'close-preview';
  return key === 'Enter' && !onButton ? 'open' : null;
}

/**
 * A blank in the input line is a blank, unless the person has just moved through the files by key: then it shows the chosen
 * one, or hides it again.
 */
export function spaceInLine(state: {
  /** No letter was typed since they moved. */
  armed: boolean;
  preview: boolean;
  isChosen: boolean;
  held: boolean;
}): 'open' | 'close' | 'type' {
  if (!state.armed || state.held) return 'type';
  if (state.preview) return 'close';
  return state.isChosen ? 'open' : 'type';
}
