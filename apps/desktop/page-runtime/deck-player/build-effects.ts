/** Plays one effect on a box or a paragraph. Most are key frames; typing, counting and drawing do more. */
import type { Build } from '#shared/motion/builds.ts';
import { effectEasing, effectFrames, type MotionReach } from '#shared/motion/effect-frames.ts';
import { motionEffect } from '#shared/motion/effects.ts';
import { countedTo } from './counted-number.ts';
import { keepStance } from './kept-stance.ts';
import { prefersCalm, progressOf } from './played.ts';

export interface PlayedEffect {
  animations: Animation[];
  /** Shows what styles can't; called for each picture of the screen. */
  draw?(): void;
  /** Puts back what `draw` has changed. */
  end?(): void;
}

export interface EffectMoment {
  /** In milliseconds from now. */
  delay: number;
  /** Nothing of it is on the screen yet. */
  isHidden: boolean;
}

/** The text of a slide that isn't typed yet. */
export const UNTYPED = 'lxp-untyped';

export function playEffect(
  el: HTMLElement,
  slide: HTMLElement,
  { step }: Pick<Build<unknown>, 'step'>,
  moment: EffectMoment,
): PlayedEffect {
  const kind = motionEffect(step.effect)?.kind;
  const animate = (frames: Keyframe[], easing: string, target: Element = el) =>
    target.animate(keepStance(frames, target), {
      duration: step.duration,
      delay: moment.delay,
      easing,
      fill: kind === 'entrance' && moment.isHidden ? 'both' : 'forwards',
    });
  const play = (effect: string) =>
    animate(effectFrames(effect, reachOf(el, slide)) as Keyframe[], effectEasing(effect));

  if (prefersCalm()) {
    const calm = { entrance: 'fade-in', exit: 'fade-out', emphasis: '' };
    return { animations: [play(kind ? calm[kind] : '')] };
  }
  if (step.effect === 'typewriter' && typeof Highlight === 'function') return typed(el, animate);
  if (step.effect === 'count-up' && /\d/.test(el.textContent)) return counted(el, animate);
  if (step.effect === 'draw-in' && el.querySelector(OUTLINES)) {
    return { animations: [play('appear'), ...drawn(el, animate)] };
  }
  return { animations: [play(step.effect)] };
}

type Animate = (frames: Keyframe[], easing: string, target?: Element) => Animation;

const THERE_AT_ONCE: Keyframe[] = [{ opacity: 0 }, { opacity: 1, offset: 0.001 }, { opacity: 1 }];

/** The words stand where they will stand from the start, so no line moves while they are typed. */
function typed(el: HTMLElement, animate: Animate): PlayedEffect {
  const texts = textsIn(el);
  const length = texts.reduce((sum, { data }) => sum + data.length, 0);
  const waiting = document.createRange();
  waiting.selectNodeContents(el);
  const shown = CSS.highlights.get(UNTYPED) ?? new Highlight();
  CSS.highlights.set(UNTYPED, shown);
  shown.add(waiting);
  const animation = animate(THERE_AT_ONCE, 'linear');
  return {
    animations: [animation],
    draw() {
      let left = Math.round(progressOf(animation) * length);
      for (const text of texts) {
        if (left <= text.data.length) {
          waiting.setStart(text, left);
          return;
        }
        left -= text.data.length;
      }
    },
    end: () => shown.delete(waiting),
  };
}

function counted(el: HTMLElement, animate: Animate): PlayedEffect {
  const texts = textsIn(el).map((text) => ({ text, written: text.data }));
  const animation = animate(THERE_AT_ONCE, 'cubic-bezier(0.2, 0.6, 0.3, 1)');
  return {
    animations: [animation],
    draw() {
      for (const { text, written } of texts) text.data = countedTo(written, progressOf(animation));
    },
    end() {
      for (const { text, written } of texts) text.data = written;
    },
  };
}

const OUTLINES = ['path', 'line', 'polyline', 'polygon', 'rect', 'circle', 'ellipse']
  .map((name) => `svg ${name}:not(defs *, marker *, clipPath *, mask *)`)
  .join(', ');

function drawn(el: HTMLElement, animate: Animate): Animation[] {
  return [...el.querySelectorAll<SVGGeometryElement>(OUTLINES)].map((line) => {
    // Lines that keep their width however the drawing is stretched are measured on the screen.
    const { a = 1, d = 1 } = line.getScreenCTM() ?? {};
    const isStretched = getComputedStyle(line).vectorEffect === 'non-scaling-stroke';
    const length =
      Math.ceil(line.getTotalLength() * (isStretched ? Math.max(Math.abs(a), Math.abs(d)) : 1)) + 1;
    const dashes = { strokeDasharray: `${length} ${length}` };
    const bare = { fillOpacity: 0, markerStart: 'none', markerEnd: 'none' };
    return animate(
      [
        { ...dashes, ...bare, strokeDashoffset: length },
        { ...bare, offset: 0.6 },
        { ...dashes, strokeDashoffset: 0 },
      ],
      'ease-in-out',
      line,
    );
  });
}

function textsIn(el: HTMLElement): Text[] {
  const walker = document.createTreeWalker(el, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode())
    if (!walker.currentNode.parentElement?.closest('script, style')) texts.push(walker.currentNode as Text);
  return texts;
}

/** Told in parts of the element's own size, which hold at every zoom. */
function reachOf(el: HTMLElement, slide: HTMLElement): MotionReach {
  const own = el.getBoundingClientRect();
  const around = slide.getBoundingClientRect();
  const across = (px: number) => `${((px / (own.width || 1)) * 102).toFixed(1)}%`;
  const down = (px: number) => `${((px / (own.height || 1)) * 102).toFixed(1)}%`;
  return {
    left: across(around.left - own.right),
    right: across(around.right - own.left),
    top: down(around.top - own.bottom),
    bottom: down(around.bottom - own.top),
    near: down(around.height * 0.05),
  };
}
