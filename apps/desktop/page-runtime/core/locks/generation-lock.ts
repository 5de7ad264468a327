/**
 * While an AI generation writes this page, nobody else works on it: presses, clicks and the keys that press something
 * are swallowed before the page or the editor hears them, and a hint at the pointer says why. A press that began
 * before the lock came on may still end.
 */
import { __genInteractionLocked, __genLockMessage, setGenerationLock } from '../frame/frame-state.ts';
import { i18n } from '../frame/frame-strings.ts';
import { onHostMessage } from '../frame/host-link.ts';
import { chromeElement, elementOf } from '../frame/runtime-chrome.ts';
import { placeTool } from '../input/view-zoom.ts';
import { shouldAbsorbPausedKey } from './paused-keys.ts';

/**
 * The message is stored with the lock, for the next hint to read. Unlocking takes down a hint that
 * still shows.
 */
export function installGenerationLock(): void {
  onHostMessage('gen-lock:set', ({ locked, message }) => {
    setGenerationLock(Boolean(locked), message);
    if (!locked) removeHint();
  });
}

/** Must run before any other listener of the runtime and of the page is there. */
export function installGenLockBlockers(frame: Window = window): void {
  // Whether the press going on began while the page was unlocked; only then may its end get
  // through.
  let pressPassed = false;
  let lastHintAt = Number.NEGATIVE_INFINITY;

  // A pointerdown begins a new press, so it overwrites the answer of the last one.
  const notePointer = () => {
    pressPassed = !__genInteractionLocked;
  };
  // This may only add permission: if the lock comes on between pointerdown and mousedown, the
  // press still counts as begun before it.
  const noteMouse = () => {
    pressPassed ||= !__genInteractionLocked;
  };
  const block = (event: Event) => {
    if (!__genInteractionLocked) return;
    if (pressPassed && ENDS_A_PRESS.has(event.type)) {
      // The click is the end of the press, so a further click under the lock needs a new press
      // begun without it.
      if (event.type === 'click') pressPassed = false;
      return;
    }
    swallow(event);
    if (!SHOWS_THE_HINT.has(event.type)) return;
    const now = performance.now();
    // Keeps the pointerdown and mousedown of one press from building the hint twice. Presses
    // within this time do not prolong it.
    if (now - lastHintAt < HINT_EVERY_MS) return;
    lastHintAt = now;
    const { clientX = innerWidth / 2, clientY = innerHeight / 2 } = event as MouseEvent;
    showHint(clientX, clientY);
  };
  const blockKeys = (event: KeyboardEvent) => {
    if (!__genInteractionLocked) return;
    const target = elementOf(event.target);
    // Enter and Space count as a press only on something they can activate; elsewhere
    // `shouldAbsorbPausedKey` decides.
    const isPress = PRESSING_KEYS.has(event.key) && target?.closest(PRESSED_BY_KEYS);
    if (isPress || shouldAbsorbPausedKey(event, target)) swallow(event);
  };

  // These two must be registered before `block`: its `stopImmediatePropagation` would keep a
  // locked pointerdown from them, and `pressPassed` could stay true from an earlier press that
  // ended without a click.
  frame.addEventListener('pointerdown', notePointer, true);
  frame.addEventListener('mousedown', noteMouse, true);
  for (const type of BLOCKED) frame.addEventListener(type, block, true);
  frame.addEventListener('keydown', blockKeys, true);
}

const BLOCKED = [
  'click',
  'auxclick',
  'dblclick',
  'mousedown',
  'mouseup',
  'pointerdown',
  'pointerup',
  'submit',
  'dragstart',
];
const ENDS_A_PRESS = new Set(['pointerup', 'mouseup', 'click']);
const SHOWS_THE_HINT = new Set(['pointerdown', 'mousedown', 'click']);
const PRESSING_KEYS = new Set(['Enter', ' ', 'Spacebar']);
const PRESSED_BY_KEYS =
  'a[href], button, [role="button"], [role="link"], input, select, textarea, [onclick], summary, label';

const HINT_EVERY_MS = 450;
const HINT_STAYS_MS = 2300;
const HINT_FADES_MS = 180;

let hint: HTMLElement | null = null;
/**
 * Holds first the wait and then the fade, so `removeHint` cancels whichever is running.
 */
let hintTimer = 0;

/**
 * Stops both the browser's own action and the listeners registered later, on the same target too.
 */
function swallow(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

function showHint(x: number, y: number): void {
  removeHint();
  try {
    const width = Math.min(280, Math.max(180, innerWidth - 24));
    // Keeps the hint 8 px inside the frame: at x = 990 in a frame 1000 px wide, 1004 is cut to
    // 1000 - 280 - 8 = 712.
    const left = between(x + 14, 8, Math.max(8, innerWidth - width - 8));
    const top = between(y + 14, 8, Math.max(8, innerHeight - 60));
    const bubble = chromeElement('div', 'gen-lock-hint');
    bubble.setAttribute('role', 'status');
    bubble.textContent = __genLockMessage || i18n('generationRunning');
    // Assigning `cssText` replaces all inline styles, so the place has to be set after it.
    bubble.style.cssText = `${HINT_CSS};max-width:${width}px`;
    placeTool(bubble, left, top);
    document.body.append(bubble);
    hint = bubble;
    requestAnimationFrame(() => {
      bubble.style.opacity = '1';
      bubble.style.transform = 'none';
    });
    hintTimer = window.setTimeout(() => {
      bubble.style.opacity = '0';
      hintTimer = window.setTimeout(removeHint, HINT_FADES_MS);
    }, HINT_STAYS_MS);
  } catch {
    // The lock holds without its hint.
  }
}

function removeHint(): void {
  clearTimeout(hintTimer);
  hint?.remove();
  hint = null;
}

/**
 * If `high` were below `low`, `high` would win; that is why the callers raise it to at least 8.
 */
function between(value: number, low: number, high: number): number {
  return Math.min(Math.max(value, low), high);
}

/**
 * `all:initial` must stay first, since it would reset what is declared before it.
 * `pointer-events:none` lets presses go through the hint to what lies under it.
 */
const HINT_CSS = [
  'all:initial',
  'position:fixed',
  'z-index:2147483647',
  'box-sizing:border-box',
  'padding:8px 12px',
  'border-radius:8px',
  'background:#1c1f23',
  'color:#f5f6f7',
  'font:13px/1.45 system-ui,sans-serif',
  'box-shadow:0 4px 16px rgba(0,0,0,0.24)',
  'pointer-events:none',
  'opacity:0',
  'transform:translateY(2px)',
  'transition:opacity 130ms ease-out,transform 130ms ease-out',
].join(';');
