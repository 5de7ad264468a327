// What keys do on a slide in the rail.
import type { KeyboardEvent } from 'react';
import { commandLetter } from '#shared/frame/command-letter.ts';
import { letterOf } from '../view/page-presses.ts';
import { typeInPage } from '../view/type-in-page.ts';
import type { OnSlideOp } from './deck-rail.tsx';
import type { SlideSteps } from './slide-steps.ts';

interface PressedOn {
  /** How many slides the deck has. */
  count: number;
  canEdit: boolean;
  /** The slide on stage was made a moment ago, and its title is open. */
  isMade: boolean;
  steps: SlideSteps;
  onOp: OnSlideOp;
  onHistory?(way: 'undo' | 'redo'): void;
  onMenu(index: number, tile: Element): void;
}

export function pressOnSlide(event: KeyboardEvent<HTMLElement>, on: PressedOn): void {
  const { canEdit, steps, onOp } = on;
  const tile = Number((event.target as Element).closest('[data-slide]')?.getAttribute('data-slide') ?? -1);
  if (tile < 0) return;
  const index = steps.meantAt(tile);
  const isMod = event.ctrlKey || event.metaKey;
  const by = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }[event.key];
  if (by && event.altKey && canEdit) steps.move(index, tile + by);
  else if (by && !isMod) steps.go(tile + by);
  else if (event.key === 'Home') steps.go(0);
  else if (event.key === 'End') steps.go(on.count - 1);
  else if (canEdit && /^(?:Delete|Backspace)$/.test(event.key)) onOp('delete', index);
  else if (canEdit && isMod && commandLetter(event) === 'd') onOp('duplicate', index);
  else if (canEdit && isMod && commandLetter(event) === 'z') on.onHistory?.(event.shiftKey ? 'redo' : 'undo');
  else if (canEdit && isMod && commandLetter(event) === 'y') on.onHistory?.('redo');
  else if (event.key === 'ContextMenu' || (event.key === 'F10' && event.shiftKey)) {
    on.onMenu(index, event.target as Element);
  } else if (on.isMade && letterOf(event.nativeEvent).trim()) typeInPage([letterOf(event.nativeEvent)]);
  else return;
  event.preventDefault();
  event.stopPropagation();
}
