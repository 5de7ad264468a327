// Which key does what in the panel. The input line has the first say, then whatever lies over the list, then the panel.
import type { KeyboardEvent } from 'react';
import { keyOf } from '#shared/frame/key-of.ts';
import { trapTab } from '../../settings/sheets/sheet-focus.ts';
import { openMenuAtRow } from '../menu/open-menu.ts';
import { isAll } from '../sending/flow/use-send-flow.ts';
import type { Layers } from './layers.ts';
import type { PanelState } from './use-panel.ts';

const TAB_STOPS = ':is(button, input, [tabindex]):not(:disabled, [tabindex="-1"])';

/** The keys of the input line itself. Whatever isn't its own goes on to the panel. */
export function onLineKey(event: KeyboardEvent<HTMLInputElement>, panel: PanelState): void {
  // A word that is still being composed has its own Enter.
  const key = keyOf(event);
  const { layers, summon, chosen, armed } = panel;
  if (key === null) return;
  if (panel.flow.onKey(event)) return;
  const isHeld = event.ctrlKey || event.metaKey || event.altKey;
  // The files that this line would choose aren't on the screen.
  if ((layers.whole || layers.sendFor !== null) && /^(?:Arrow(?:Up|Down)|Enter)$/.test(key)) {
    document
      .querySelector<HTMLElement>('[data-all-list], .sm-found :is([role="combobox"], .sm-ways button)')
      ?.focus();
  } else if (key === 'ArrowDown' || key === 'ArrowUp') panel.step(key === 'ArrowDown' ? 1 : -1, event.shiftKey);
  else if (key === 'Enter' && !event.shiftKey && !isHeld) panel.go();
  else if (key === 'Tab' && !event.shiftKey && panel.nameRows.length > 0) panel.go();
  else if (key === 'Backspace' && !summon.text && (summon.dest.team || summon.dest.people.length > 0)) {
    summon.changeDest({ people: summon.dest.people.slice(0, -1), team: null });
  } else if (isAll(event) && panel.files.length > 0 && panel.nameRows.length === 0) {
    panel.picked.all();
  } else if (key === ' ') {
    const held = isHeld || event.shiftKey;
    const isFile = panel.files.some(({ ref }) => ref === chosen);
    const act = spaceInLine({ armed, preview: layers.preview, isChosen: isFile, held });
    if (act === 'type') return;
    panel.setLayers({ ...layers, preview: act === 'open' });
  } else return;
  event.preventDefault();
}

/** `sheet` holds Tab, where it lies over other things. */
export function onPanelKey(
  event: KeyboardEvent,
  panel: PanelState,
  line: HTMLInputElement | null,
  sheet: HTMLElement | null,
): void {
  const key = keyOf(event);
  if (key === null || event.defaultPrevented) return;
  const inLine = event.target === line;
  // Behind the list of recipients, a sentence waits.
  if (!inLine && panel.layers.sendFor === null && panel.flow.onKey(event)) return;
  const onButton = event.target instanceof Element && event.target.closest('button') !== null;
  const act = inLine ? null : layerKey(panel.layers, key, { onButton, inLine });
  if (act === 'next' || act === 'previous') panel.step(act === 'next' ? 1 : -1);
  else if (act === 'open' && panel.chosen) void panel.open(panel.chosen);
  else if (act === 'close-preview') panel.setLayers({ ...panel.layers, preview: false });
  else if (act === 'back' || key === 'Escape') panel.back();
  else if ((key === 'ContextMenu' || (key === 'F10' && event.shiftKey)) && openMenuAtRow(panel)) {
    // The row has its menu.
  } else {
    if (sheet) trapTab(event, sheet, TAB_STOPS);
    return;
  }
  event.preventDefault();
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
