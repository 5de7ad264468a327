// How the boxes of a slide move, as it stands in their markup:
//   data-lx-anim="fade-in click 500ms; pulse after 300ms #2 sound:pop"
import { EFFECT_IDS, type MotionSound } from './effects.ts';
import { formatMotionDuration, MOTION_DEFAULT_ANIM_MS, parseMotionDuration, soundWord } from './words.ts';

export const MOTION_ATTR = 'data-lx-anim';

export interface MotionStep {
  effect: string;
  /** On the next click, with the step before, or when that has ended. */
  start: 'click' | 'with' | 'after';
  /** In milliseconds. */
  duration: number;
  /** Its place in the slide, where it isn't the written one. */
  order: number | null;
  /** The paragraphs of the box one after another. */
  byParagraph: boolean;
  sound: MotionSound | null;
}

/** Effects that there aren't are passed over, and so are words without a meaning. */
export function parseMotionSteps(text: string | null | undefined): MotionStep[] {
  return (text ?? '').split(';').flatMap((part) => {
    const [effect = '', ...words] = part.trim().toLowerCase().split(/\s+/);
    if (!EFFECT_IDS.has(effect)) return [];
    const step: MotionStep = {
      effect,
      start: 'click',
      duration: MOTION_DEFAULT_ANIM_MS,
      order: null,
      byParagraph: false,
      sound: null,
    };
    for (const word of words) readWord(step, word);
    return step;
  });
}

/** Null when there is nothing to write. */
export function serializeMotionSteps(steps: readonly MotionStep[]): string | null {
  const written = steps.map(({ effect, start, duration, order, byParagraph, sound }) =>
    [
      ...[effect, start, formatMotionDuration(duration)],
      ...(order === null ? [] : [`#${order}`]),
      ...(byParagraph ? ['by-paragraph'] : []),
      ...(sound ? [`sound:${sound}`] : []),
    ].join(' '),
  );
  return written.join('; ') || null;
}

/** The steps of a slide as they play: numbered ones first, the others as they stand. */
export function slideMotionSequence<Key>(
  boxes: readonly { key: Key; steps: readonly MotionStep[] }[],
): { key: Key; stepIndex: number; step: MotionStep }[] {
  return boxes
    .flatMap(({ key, steps }) => steps.map((step, stepIndex) => ({ key, stepIndex, step })))
    .sort((a, b) => placeOf(a.step) - placeOf(b.step) || 0);
}

function placeOf({ order }: MotionStep): number {
  return order ?? Number.POSITIVE_INFINITY;
}

function readWord(step: MotionStep, word: string): void {
  const duration = parseMotionDuration(word);
  if (word === 'click' || word === 'with' || word === 'after') step.start = word;
  else if (word === 'by-paragraph') step.byParagraph = true;
  else if (/^#\d+$/.test(word)) step.order = Number(word.slice(1));
  else if (word.startsWith('sound:')) step.sound = soundWord(word);
  else if (duration !== null) step.duration = duration;
}
