/*
 * Both ways into the menu, by mouse and by key, settle which files it is for and where it stands,
 * then write that into the panel's layers through `show`.
 */
import type { MouseEvent } from 'react';
import type { PanelState } from '../panel/use-panel.ts';

type Panel = Pick<PanelState, 'files' | 'picked' | 'chosen' | 'choose' | 'layers' | 'setLayers'>;

/** For all picked files, when the pressed one is among them. */
export function openMenuFor(panel: Panel, ref: string, event: MouseEvent): void {
  event.preventDefault();
  const { picked, choose } = panel;
  const isPicked = picked.refs.includes(ref);
  // A press outside the picked files drops them, and the menu is for the pressed file alone.
  if (!isPicked) picked.clear();
  choose(ref);
  const at = { x: event.clientX, y: event.clientY };
  show(panel, isPicked ? picked.refs : [ref], at, event.currentTarget);
}

/** By key: at the chosen row. False where there is none. */
export function openMenuAtRow(panel: Panel): boolean {
  const { files, picked, chosen } = panel;
  if (chosen === null || !files.some(({ ref }) => ref === chosen)) return false;
  const row = document.querySelector(`[role="option"][data-ref="${CSS.escape(chosen)}"]`);
  // Without a drawn row the corner falls back to 0, 0.
  const { left = 0, bottom = 0 } = row?.getBoundingClientRect() ?? {};
  show(panel, picked.refs.length > 0 ? picked.refs : [chosen], { x: left + 48, y: bottom }, row);
  return true;
}

function show(
  { layers, setLayers }: Panel,
  refs: readonly string[],
  at: { x: number; y: number },
  from: Element | null,
): void {
  // Other layers stay as they are; the files are copied into a list of the menu's own.
  setLayers({ ...layers, menu: { at, from, refs: [...refs] } });
}
