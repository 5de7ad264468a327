// Which shapes of a written slide move, in which order, and when each begins: what the motion steps of a deck's boxes become.
import type { MotionSound } from '#shared/motion/effects.ts';
import { parseMotionSteps, slideMotionSequence } from '#shared/motion/steps.ts';
import { EFFECTS, type EffectSpec } from './effects.ts';

/** Shapes of moving boxes are found by their names. */
const MOTION_NAME = 'lx-motion-';

export function motionImageName(box: number): string {
  return `${MOTION_NAME}${box}-picture`;
}

export function motionTextName(box: number, index: number): string {
  return `${MOTION_NAME}${box}-text-${index}`;
}

export interface MotionShape {
  id: number;
  /** How many paragraphs it has. */
  paras: number;
  isText: boolean;
}

export interface SlideEffect {
  start: 'click' | 'with' | 'after';
  spec: EffectSpec;
  /** In milliseconds. */
  ms: number;
  target: { spid: number; para?: number };
  sound: MotionSound | null;
}

/** The shapes of moving boxes in the markup of a slide, by their names. */
export function namedShapes(slideXml: string): Map<string, MotionShape> {
  const shapes = new Map<string, MotionShape>();
  for (const [shape, , kind] of slideXml.matchAll(/<(p:(sp|pic))>.*?<\/\1>/gs)) {
    const [, id, name = ''] = /<p:cNvPr id="(\d+)" name="([^"]*)"/.exec(shape) ?? [];
    if (!name.startsWith(MOTION_NAME)) continue;
    const paras = shape.match(/<a:p[\s/>]/g)?.length ?? 0;
    shapes.set(name, { id: Number(id), paras, isText: kind === 'sp' });
  }
  return shapes;
}

const MOST_TEXTS = 64;

/** In the order in which they play. */
export function slideEffects(
  slide: { boxes: readonly { k: number; anim: string }[] },
  shapes: ReadonlyMap<string, MotionShape>,
): SlideEffect[] {
  const boxes = slide.boxes.map(({ k, anim }) => ({ key: k, steps: parseMotionSteps(anim) }));
  return slideMotionSequence(boxes).flatMap(({ key, step }) => {
    const spec = Object.hasOwn(EFFECTS, step.effect) ? EFFECTS[step.effect] : undefined;
    if (!spec) return [];
    const later = step.start === 'click' ? 'click' : 'after';
    return unitsOf(key, step.byParagraph, shapes).flatMap((targets, unit) =>
      targets.map((target, at): SlideEffect => {
        const start = at ? 'with' : unit ? later : step.start;
        return { start, spec, ms: step.duration, target, sound: at ? null : step.sound };
      }),
    );
  });
}

type Target = SlideEffect['target'];

/** What begins together. */
function unitsOf(box: number, byParagraph: boolean, shapes: ReadonlyMap<string, MotionShape>): Target[][] {
  const picture = shapes.get(motionImageName(box));
  const texts: MotionShape[] = [];
  for (let index = 0; index < MOST_TEXTS; index++) {
    const text = shapes.get(motionTextName(box, index));
    if (text) texts.push(text);
    else if (index) break;
  }
  const whole = texts.map(({ id }): Target => ({ spid: id }));
  const parts = texts.flatMap(({ id, paras }): Target[] =>
    paras > 1 ? Array.from({ length: paras }, (_, para) => ({ spid: id, para })) : [{ spid: id }],
  );
  const units = byParagraph && parts.length > 1 ? parts.map((part) => [part]) : [whole];
  if (picture) units[0]!.unshift({ spid: picture.id });
  return units;
}
