/**
 * Shows a deck slide by slide, each as large as the window allows. A step plays what comes next on the slide before it
 * turns to the next one, and a step back takes that back. Keys, presses at the edges and swipes do both. Hidden slides are
 * passed over. The presentation element offers the same to other scripts: `__lxpGo` and `__lxpStep`.
 */
import { awayParts } from '#shared/motion/dom/away-parts.ts';
import { parseMotionTransition, TRANSITION_ATTR } from '#shared/motion/transitions.ts';
import { PRESENTATION_ROOT_SELECTOR } from '#shared/page/format/visual-contracts.ts';
import { SKIP_ATTR } from '#shared/page/slide-operations.ts';
import { keepKeyboard } from './kept-keyboard.ts';
import { hushMedia, playOwnMedia } from './left-media.ts';
import { watchPlay } from './played.ts';
import { drawControls } from './player-controls.ts';
import { MOTION_CSS, PLAYER_CSS } from './player-look.ts';
import { playerFor } from './slide-motion.ts';
import { startTransition } from './slide-transitions.ts';
import { playSound } from './sounds.ts';

export interface DeckPlayer {
  /** Counts shown slides from 0; past either end it stays there. The slide begins anew. */
  go(index: number): void;
  step(direction: number): void;
  scrollBy(x: number, y: number): void;
  /** "2 / 9" */
  counter(): string;
  /** What the slide isn't showing at the moment. */
  away(): number[];
  /** Each is told at once, and whenever it changes: the slide, or how much of it has been shown. */
  onTurn(hear: () => void): void;
  onScroll(hear: (x: number, y: number) => void): void;
  /** "escape" ends the presentation, "present-toggle" starts or ends it. */
  onLeave(hear: (type: 'escape' | 'present-toggle') => void): void;
}

export type PresentationElement = HTMLElement & {
  __lxpGo?(index: number): void;
  __lxpStep?(direction: number): void;
};

export const NOW_ATTR = 'data-lxp-now';
/** On the slide that is on its way out. */
export const GHOST_ATTR = 'data-lxp-ghost';

/** Null for a page that is no deck. */
export function playDeck(doc: Document, first = 0): DeckPlayer | null {
  const stage = doc.querySelector<PresentationElement>(PRESENTATION_ROOT_SELECTOR);
  const slides = [...(stage?.querySelectorAll<HTMLElement>('[data-lumivex-slide]') ?? [])].filter(
    (slide) => !slide.parentElement!.closest('[data-lumivex-slide]'),
  );
  const open = slides.filter((slide) => !slide.hasAttribute(SKIP_ATTR));
  // Whoever hides every slide still wants to see something.
  const shown = open.length ? open : slides;
  if (!stage || !shown.length) return null;

  const style = doc.createElement('style');
  style.textContent = PLAYER_CSS + MOTION_CSS;
  doc.head.append(style);
  doc.documentElement.setAttribute('data-lxp-playing', '');

  let now = -1;
  let endTransition = () => {};
  const turned: (() => void)[] = [];
  const left: ((type: 'escape' | 'present-toggle') => void)[] = [];
  const leave = (type: 'escape' | 'present-toggle') => {
    for (const hear of left) hear(type);
  };
  const tellAll = () => {
    for (const hear of turned) hear();
  };
  const motion = () => playerFor(shown[now]!, true);

  /** A slide that one comes back to stands there complete, and nothing moves. */
  const turnTo = (index: number, isBack: boolean) => {
    const next = Math.min(shown.length - 1, Math.max(0, index));
    if (next === now) return;
    endTransition();
    const old = shown[now];
    const slide = shown[next]!;
    const transition = old && next > now ? parseMotionTransition(slide.getAttribute(TRANSITION_ATTR)) : null;
    const place = transition && old!.getBoundingClientRect();
    if (old) {
      old.removeAttribute(NOW_ATTR);
      hushMedia(old);
      playOwnMedia(slide);
    }
    slide.setAttribute(NOW_ATTR, '');
    now = next;
    stage.scrollTo({ top: 0, left: 0, behavior: 'instant' });
    if (isBack) motion().finishAll();
    else motion().reset();
    const begin = () => {
      // Another script may have begun already.
      if (!isBack && motion().autoCount && motion().isFresh) motion().play(0);
    };
    if (transition) {
      const layOver = (ghost: HTMLElement) => layAt(ghost, place!);
      const written = old!.getAttribute('style');
      layOver(old!);
      const { animations, end } = startTransition(old!, slide, transition, layOver);
      if (transition.sound) playSound(transition.sound);
      const stop = watchPlay(animations, () => endTransition());
      endTransition = () => {
        endTransition = () => {};
        stop();
        end();
        old!.removeAttribute(GHOST_ATTR);
        if (written === null) old!.removeAttribute('style');
        else old!.setAttribute('style', written);
        begin();
      };
    } else begin();
    tellAll();
  };

  const player: DeckPlayer = {
    go: (index) => turnTo(Math.trunc(index) || 0, false),
    step(direction) {
      endTransition();
      const isBack = direction < 0;
      if (isBack ? motion().back() : motion().next()) tellAll();
      else turnTo(now + (isBack ? -1 : 1), isBack);
    },
    scrollBy: (left, top) => stage.scrollBy({ left, top, behavior: 'instant' }),
    counter: () => `${now + 1} / ${shown.length}`,
    away: () => awayParts(shown[now]!),
    onTurn(hear) {
      turned.push(hear);
      hear();
    },
    onScroll(hear) {
      const tell = () => hear(stage.scrollLeft, stage.scrollTop);
      stage.addEventListener('scroll', tell, { passive: true });
      tell();
    },
    onLeave: (hear) => left.push(hear),
  };
  stage.__lxpGo = player.go;
  stage.__lxpStep = player.step;
  player.go(first);
  // What plays by itself waits for its slide.
  for (const slide of slides) if (slide !== shown[now]) hushMedia(slide);
  drawControls(doc, player, () => ({
    isFirst: now === 0 && !motion().canGoBack,
    isLast: now === shown.length - 1 && motion().isDone,
  }));
  // On paper and in a file, a slide holds everything that it says.
  addEventListener('beforeprint', () => {
    endTransition();
    motion().finishAll();
  });
  turnByKeys(player, shown.length, leave);
  keepKeyboard(doc);
  turnBySwipes(stage, player);
  return player;
}

function layAt(ghost: HTMLElement, { left, top, width, height }: DOMRect): void {
  ghost.setAttribute(GHOST_ATTR, '');
  for (const [name, px] of Object.entries({ left, top, width, height })) {
    ghost.style.setProperty(name, `${px}px`, 'important');
  }
}

const KEYS: Record<string, 'next' | 'prev' | 'first' | 'last'> = {
  ArrowRight: 'next',
  ArrowDown: 'next',
  PageDown: 'next',
  ' ': 'next',
  Spacebar: 'next',
  Enter: 'next',
  ArrowLeft: 'prev',
  ArrowUp: 'prev',
  PageUp: 'prev',
  Backspace: 'prev',
  Home: 'first',
  End: 'last',
};

/** What the person uses on a slide keeps the keys that it answers to itself; all others turn the slides. */
function keepsKey(target: Element, key: string): boolean {
  if (target.closest('input, textarea, select, [contenteditable]')) return true;
  // A presenter's remote control sends these.
  if (target.closest('audio, video')) return key !== 'PageDown' && key !== 'PageUp';
  return /^(?:Enter| |Spacebar)$/.test(key) && target.closest('button, a[href], summary') !== null;
}

function turnByKeys(
  player: DeckPlayer,
  count: number,
  leave: (type: 'escape' | 'present-toggle') => void,
): void {
  addEventListener('keydown', (event) => {
    const { key, target } = event;
    if (event.defaultPrevented || event.ctrlKey || event.metaKey || event.altKey) return;
    if (key === 'Escape') {
      leave('escape');
      return;
    }
    if (target instanceof Element && keepsKey(target, key)) return;
    const action = KEYS[key];
    if (!action) return;
    event.preventDefault();
    if (action === 'first') player.go(0);
    else if (action === 'last') player.go(count - 1);
    else player.step(action === 'prev' || (event.shiftKey && /^(?: |Spacebar)$/.test(key)) ? -1 : 1);
  });
}

const SWIPE_PX = 48;
/** So high is the strip at the foot of a film in which people choose a place of it. */
const TIME_LINE_PX = 60;

function isOnTimeLine(target: EventTarget | null, { clientY }: Touch): boolean {
  const player = (target as Element).closest('audio[controls], video[controls], input');
  return player !== null && clientY > player.getBoundingClientRect().bottom - TIME_LINE_PX;
}

function turnBySwipes(stage: HTMLElement, player: DeckPlayer): void {
  let from: Touch | null = null;
  stage.addEventListener(
    'touchstart',
    ({ touches, target }) => {
      const [touch] = touches;
      from = touch && touches.length === 1 && !isOnTimeLine(target, touch) ? touch : null;
    },
    { passive: true },
  );
  stage.addEventListener('touchend', ({ changedTouches }) => {
    const to = changedTouches[0];
    if (!from || !to) return;
    const x = to.clientX - from.clientX;
    if (Math.abs(x) > SWIPE_PX && Math.abs(x) > 2 * Math.abs(to.clientY - from.clientY)) {
      const backwards = getComputedStyle(stage).direction === 'rtl' ? x < 0 : x > 0;
      player.step(backwards ? -1 : 1);
    }
    from = null;
  });
}
