/**
 * Keeps the shell's motion panel up to date: which box is selected, always, and how the slide moves, while the panel is
 * open. What settles only after a press is caught by a second look.
 */
import { MOTION_ATTR } from '#shared/motion/steps.ts';
import { TRANSITION_ATTR } from '#shared/motion/transitions.ts';
import { onAttributesChanged } from '../../core/hygiene/page-watch.ts';
import { type DeckMotionDeps, readMotionState } from './motion-state.ts';

/** Sends how the slide moves. Unless `force` is set, only to an open panel, and only what it doesn't know yet. */
export function report(deps: DeckMotionDeps, force = false): void {
  if (!isWatching && !force) return;
  const state = readMotionState(deps);
  const text = JSON.stringify(state);
  const added = justAdded;
  justAdded = null;
  if (!force && text === lastMotion && !added) return;
  lastMotion = text;
  deps.send('deck:motion', { ...state, justAdded: added });
}

export function reportBox(deps: DeckMotionDeps): void {
  if (!deps.slides().length) {
    if (lastBox) deps.send('deck:box', null);
    lastBox = '';
    return;
  }
  const [box] = deps.selectedBoxes();
  const told = box ? { boxId: deps.elementId(box), animated: box.hasAttribute(MOTION_ATTR) } : null;
  const text = JSON.stringify(told);
  if (text === lastBox) return;
  lastBox = text;
  deps.send('deck:box', told);
}

/** The panel has been opened or closed. */
export function setMotionWatch(on: boolean): void {
  isWatching = on;
}

/** The next report names this item as the one that has just been made. */
export function noteAdded(itemId: string): void {
  justAdded = itemId;
}

export function installMotionWatch(deps: DeckMotionDeps): void {
  let boxWaits = false;
  let motionWaits = false;
  const look = () => {
    if (!boxWaits) {
      boxWaits = true;
      setTimeout(() => {
        boxWaits = false;
        reportBox(deps);
      }, BOX_MS);
      setTimeout(reportBox, BOX_AGAIN_MS, deps);
    }
    if (isWatching && !motionWaits) {
      motionWaits = true;
      setTimeout(() => {
        motionWaits = false;
        report(deps);
      }, MOTION_MS);
      setTimeout(report, MOTION_AGAIN_MS, deps);
    }
  };
  for (const type of ['pointerdown', 'pointerup', 'click', 'keyup']) {
    addEventListener(type, look, { capture: true, passive: true });
  }
  document.addEventListener('selectionchange', look);
  onAttributesChanged([MOTION_ATTR, TRANSITION_ATTR], look);
  // Whoever has gone to another slide writes on that one at once.
  onAttributesChanged(['data-lxp-on-stage'], () => {
    report(deps);
    look();
  });
}

const BOX_MS = 160;
const BOX_AGAIN_MS = 500;
const MOTION_MS = 140;
const MOTION_AGAIN_MS = 480;

let isWatching = false;
let justAdded: string | null = null;
let lastMotion = '';
let lastBox = '';
