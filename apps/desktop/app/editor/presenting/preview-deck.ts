// Drives the player of a deck that is shown in a frame of the shell, and asks it where it is. Where the shell may look into
// the frame it calls the player itself; every other frame is sent a message.
import { reachableDocument } from '../frame/frame-reveal.ts';
import { editorFrame, type FrameTarget, isFrameTarget, sendToFrame } from '../frame/frame-target.ts';
import { frameAnswer } from '../reports/frame-answer.ts';

export interface DeckPosition {
  /** Counts the slides that a reader sees, from 0. */
  index: number;
}

type PlayerElement = HTMLElement & { __lxpGo?(index: number): void; __lxpStep?(direction: number): void };

const COUNTER = '.lxp-counter-text';
const PLAYER = '[data-lumivex-presentation]';
const ANSWER_MS = 1000;

/** The newest frame that shows a page as its readers see it. Frames in which pictures are taken don't count. */
export function findPreviewFrame(root: ParentNode = document): HTMLIFrameElement | null {
  const frames = [...root.querySelectorAll('iframe')];
  return (
    frames.findLast((frame) => {
      const query = new URLSearchParams(addressOf(frame).split('#')[0]!.split('?').slice(1).join('&'));
      return /^(?:preview|published)$/.test(query.get('mode') ?? '') && query.get('capture') !== '1';
    }) ?? null
  );
}

/** True when the key was handed over. */
export function forwardKeyToDeck(frame: HTMLIFrameElement | null, key: string, shift = false): boolean {
  const view = playerDocument(frame)?.defaultView;
  if (view) {
    try {
      const event = new view.KeyboardEvent('keydown', {
        key,
        shiftKey: shift,
        bubbles: true,
        cancelable: true,
      });
      view.dispatchEvent(event);
      return true;
    } catch {
      return false;
    }
  }
  return sendDrive(frame, { key, shift });
}

export async function readDeckPosition(frame: HTMLIFrameElement | null): Promise<DeckPosition | null> {
  const doc = playerDocument(frame);
  if (doc) return positionIn(doc.querySelector(COUNTER)?.textContent);
  // Only the newest frame is heard; one that is on its way out would never be.
  return isFrameTarget(frame) && frame === editorFrame() ? positionIn(await askCounter(frame)) : null;
}

/** True when the player was reached, or the request was sent. */
export function goToDeckSlide(frame: HTMLIFrameElement | null, index: number): boolean {
  const go = Math.max(0, Math.floor(index)) || 0;
  return call(frame, '__lxpGo', go) ?? sendDrive(frame, { go });
}

export function stepDeck(frame: HTMLIFrameElement | null, delta: number): boolean {
  const step = delta < 0 ? -1 : 1;
  return call(frame, '__lxpStep', step) ?? sendDrive(frame, { step });
}

/** "3 / 9" is the third slide. */
export function positionIn(counter: string | null | undefined): DeckPosition | null {
  const number = Number(/^\s*(\d+)\s*\//.exec(counter ?? '')?.[1]);
  return number >= 1 ? { index: number - 1 } : null;
}

/** The counter, where the shell may look into the frame. */
export function reachableCounter(frame: HTMLIFrameElement | null): Element | null {
  return playerDocument(frame)?.querySelector(COUNTER) ?? null;
}

function addressOf(frame: HTMLIFrameElement): string {
  try {
    const address = frame.contentWindow?.location.href;
    if (address && address !== 'about:blank') return address;
  } catch {
    // It is another origin's.
  }
  return frame.getAttribute('src') ?? '';
}

function playerDocument(frame: HTMLIFrameElement | null): Document | null {
  return frame && reachableDocument(frame);
}

/** Null when the shell can't look into the frame. */
function call(frame: HTMLIFrameElement | null, name: '__lxpGo' | '__lxpStep', value: number): boolean | null {
  const doc = playerDocument(frame);
  if (!doc) return null;
  try {
    const player = doc.querySelector<PlayerElement>(PLAYER);
    if (!player?.[name]) return false;
    player[name](value);
    return true;
  } catch {
    return false;
  }
}

function sendDrive(
  frame: HTMLIFrameElement | null,
  drive: Parameters<typeof sendToFrame<'deck:drive'>>[2],
): boolean {
  if (!isFrameTarget(frame)) return false;
  sendToFrame(frame, 'deck:drive', drive);
  return true;
}

let asked = 0;

async function askCounter(frame: FrameTarget): Promise<string | null> {
  const id = `deck-${++asked}`;
  const answer = await frameAnswer(() => sendToFrame(frame, 'deck:drive', { read: id }), {
    channel: 'deck:counter',
    withinMs: ANSWER_MS,
    isOurs: (counter) => counter.id === id,
  });
  return answer?.text ?? null;
}
