/** What the writer is told of a slide when it may offer its next boxes: what stands on it, and how boxes of the deck look. */
import { BOX, boxesOn, clearAreaBelow, isPattern, rectOf, SLIDE, type SlideRect } from './geometry.ts';
import { classesOf, slotLine, structure, textLine } from './slots.ts';

export interface BoxContext {
  kind: 'slide' | 'grid';
  slide: HTMLElement;
  /** The box with the caret. */
  current: HTMLElement;
  /** On a grid page in its lines, counted from 1. */
  area: SlideRect;
  /** On a grid page, the row behind the last one on phones. */
  mobileEnd?: number;
  patterns: Map<string, HTMLElement>;
  ask: { slide: string; patterns: string; refs: string[] };
}

const MOST_PATTERNS = 12;

export function boxContext(el: Element): BoxContext | null {
  const slide = el.closest<HTMLElement>(SLIDE);
  const current = el.closest<HTMLElement>(BOX);
  const area = slide && current && clearAreaBelow(slide, current);
  if (!slide || !current || !area) return null;
  const lines = boxesOn(slide).map((box, at) => {
    const { x, y, w, h } = rectOf(box, slide);
    const [left, top, width, height] = [x, y, w, h].map(Math.round);
    const caret = box === current ? '⟨CURSOR⟩' : '';
    return `b${at + 1} (${left},${top} ${width}×${height}) ${structure(box)}: ${textLine(box)}${caret}`;
  });
  lines.push(`empty area: (${area.x},${area.y} ${area.w}×${area.h})`);

  const root =
    slide.closest('[data-lumivex-presentation], [data-lx-visual="presentation@v1"]') ??
    slide.parentElement ??
    slide;
  const others = [...root.querySelectorAll<HTMLElement>(SLIDE)].filter((other) => other !== slide);
  const candidates = [slide, ...others].flatMap(boxesOn);
  return { kind: 'slide', slide, current, area, ...patternsFrom(candidates, current, lines) };
}

/** Boxes that are built and styled alike count once. */
export function patternsFrom(
  candidates: readonly HTMLElement[],
  current: HTMLElement,
  slideLines: readonly string[],
): Pick<BoxContext, 'patterns' | 'ask'> {
  const patterns = new Map<string, HTMLElement>();
  const lines: string[] = [];
  const seen = new Set<string>();
  for (const box of candidates) {
    if (patterns.size >= MOST_PATTERNS) break;
    if (box === current || !isPattern(box)) continue;
    const key = `${box.getAttribute('class') ?? ''}|${structure(box)}`;
    if (seen.has(key)) continue;
    seen.add(key);
    const id = `p${patterns.size + 1}`;
    patterns.set(id, box);
    const slide = box.closest(SLIDE);
    const { w, h } = slide ? rectOf(box, slide) : { w: 0, h: 0 };
    const classes = classesOf(box);
    const size = slide ? ` (${Math.round(w)}×${Math.round(h)})` : '';
    const look = classes.length ? ` .${classes.join('.')}` : '';
    lines.push(`${id}: ${structure(box)}${look}${size} — ${slotLine(box)}`);
  }
  if (!patterns.size) {
    patterns.set('p1', current);
    lines.push(`p1: ${structure(current)} — ${slotLine(current)}`);
  }
  const ask = { slide: slideLines.join('\n'), patterns: lines.join('\n'), refs: [...patterns.keys()] };
  return { patterns, ask };
}
