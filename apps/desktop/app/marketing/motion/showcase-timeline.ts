// The phases of a chat that makes a small page, from the first letter of the request to the page in use.
import { graphemes, revealedChars, typeSteps } from '../../onboarding/scenes/typing.ts';

/** Between two typing steps. */
export const TYPE_MS = 70;

export interface ShowcasePhase {
  id: string;
  at: number;
}

export interface ShowcaseTimeline {
  phases: readonly ShowcasePhase[];
  duration: number;
}

/** What follows the typed request, each so long after the one before. */
const AFTER_TYPING: readonly [id: string, after: number][] = [
  ['send', 420],
  ['sent', 140],
  ['think', 420],
  ['reply', 950],
  ['card', 520],
  ['build-1', 450],
  ['build-2', 560],
  ['build-3', 560],
  ['built', 620],
  ['aim-open', 320],
  ['open', 820],
  ['use', 1250],
  ['rest', 600],
  ['fade', 2000],
];
/** Vyr reads an attached file first. */
const READING_MS = 350;
const FADE_MS = 420;

export function showcaseTimeline(steps: number, hasFile: boolean): ShowcaseTimeline {
  const phases: ShowcasePhase[] = [{ id: 'idle', at: 0 }];
  if (hasFile) phases.push({ id: 'attach', at: 500 });
  const typeFrom = hasFile ? 1400 : 500;
  const count = Math.max(1, steps);
  for (let step = 1; step <= count; step++) {
    phases.push({ id: `type-${step}`, at: typeFrom + (step - 1) * TYPE_MS });
  }
  let at = typeFrom + count * TYPE_MS + 200;
  phases.push({ id: 'typed', at });
  for (const [id, after] of AFTER_TYPING) {
    at += after + (id === 'reply' && hasFile ? READING_MS : 0);
    phases.push({ id, at });
  }
  return { phases, duration: at + FADE_MS };
}

/** How many typing steps the request takes. */
export function showcaseTypeSteps(text: string): number {
  return typeSteps(graphemes(text).length);
}

/** How many of them have been taken in that phase. */
export function showcaseTypedSteps(timeline: ShowcaseTimeline, phase: string): number {
  const last = placeOf(timeline, phase);
  return timeline.phases.filter(({ id }, place) => place <= last && id.startsWith('type-')).length;
}

/** What of the request stands in the field. */
export function showcaseTyped(timeline: ShowcaseTimeline, phase: string, text: string): string {
  const letters = graphemes(text);
  const steps = showcaseTypeSteps(text);
  const taken = Math.min(showcaseTypedSteps(timeline, phase), steps);
  return letters.slice(0, revealedChars(taken, steps, letters.length)).join('');
}

/** Is that phase the one of now, or over? */
export function showcaseReached(timeline: ShowcaseTimeline, phase: string, id: string): boolean {
  const place = placeOf(timeline, id);
  return place >= 0 && place <= placeOf(timeline, phase);
}

/** The example that follows, in a circle. */
export function nextShowcase(index: number, count: number): number {
  return count > 0 ? (index + 1) % count : 0;
}

function placeOf({ phases }: ShowcaseTimeline, phase: string): number {
  return phases.findIndex(({ id }) => id === phase);
}
