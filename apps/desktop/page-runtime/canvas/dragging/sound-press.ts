/**
 * Browsers keep every press on the player of a sound to it. Where sounds are placed by hand, only one on the Play button is meant for
 * the player: at any other place the player lets the mouse through to its box, which is selected and moved by it.
 */
import { RUNTIME_ATTR_PREFIX } from '#shared/page/editor-marks.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { chromeStyle, elementOf } from '../../core/frame/runtime-chrome.ts';
import { isMediaControlClick } from '../../core/input/media-controls.ts';
import { coordinateOwnerFor } from '../layout/coordinate-owner.ts';

export function installSoundPress(): void {
  document.addEventListener('pointermove', onMove, { capture: true, passive: true });
}

const THROUGH_ATTR = `${RUNTIME_ATTR_PREFIX}through`;
let through: Element | null = null;

function onMove(event: PointerEvent): void {
  // A press goes on where it began, and a finger only ever presses.
  if (event.buttons || event.pointerType === 'touch') return;
  if (through && !(holds(through, event) && isForBox(through, event))) {
    through.removeAttribute(THROUGH_ATTR);
    through = null;
  }
  const player = elementOf(event.target)?.closest('audio');
  if (!player || player === through || !isForBox(player, event)) return;
  chromeStyle('lx-sound-press', 'sound-press', `[${THROUGH_ATTR}] { pointer-events: none !important; }`);
  player.setAttribute(THROUGH_ATTR, '');
  through = player;
}

function isForBox(player: Element, at: PointerEvent): boolean {
  const box = __EDITOR_READONLY ? null : coordinateOwnerFor(player);
  return box !== null && box !== player && !isMediaControlClick(player, at);
}

function holds(player: Element, { clientX, clientY }: PointerEvent): boolean {
  const { left, top, right, bottom } = player.getBoundingClientRect();
  return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
}
