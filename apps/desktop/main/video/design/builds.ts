// What comes in, or is stressed, at which phrase: as a model has designed it, else where the narration clearly speaks of
// one thing after another.
import type { InventoryBox, InventorySlide } from '#shared/motion/video/inventory.ts';
import type { ClickBuild } from '#shared/motion/video/timeline.ts';
import { numbersIn } from '../plan/mentions.ts';
import { partsOf } from '../plan/spoken-text.ts';
import { alignClicks } from './align-clicks.ts';
import { MATCH_MIN, matchScore } from './match-score.ts';
import { hasItem } from './model-task.ts';
import { type MotionDesign, playsByPart } from './motion-design.ts';

/**
 * In suggestBuilds, byParagraph also tells the two kinds apart: true marks a reveal, false an
 * emphasis.
 */
const REVEAL = { effect: 'fade-in', ms: 500, byParagraph: true } as const;
const EMPHASIS = { effect: 'pulse', ms: 800, byParagraph: false } as const;

/**
 * Boxes claim phrases in slide order, and a box tries for a reveal before it tries for an
 * emphasis. A slide that already has groups gets nothing.
 */
export function suggestBuilds({ groups, boxes }: InventorySlide, phrases: readonly string[]): ClickBuild[] {
  if (groups.length || !phrases.length) return [];
  const used = new Set<number>();
  const builds = boxes.flatMap((box): ClickBuild[] => {
    const reveal = revealOf(box, phrases);
    // One phrase taken by an earlier box is enough to rule out the whole reveal; the box may still
    // get an emphasis below.
    if (reveal && used.isDisjointFrom(new Set(reveal))) {
      for (const phrase of reveal) used.add(phrase);
      return [{ boxId: box.id, ...REVEAL, phrases: reveal }];
    }
    // Asks for one point more than a reveal does: two shared words (2) don't suffice, one shared
    // number (3) does.
    const stressed = isData(box) ? onlyBest(box.text, phrases, MATCH_MIN + 1) : null;
    if (stressed === null || used.has(stressed)) return [];
    used.add(stressed);
    return [{ boxId: box.id, ...EMPHASIS, phrases: [stressed] }];
  });
  // Has to wait until the boxes are through, since the reveal around an emphasis may belong to a
  // later box. With a list at phrases 0, 2 and 3, a chart at 1 is dropped.
  const reveals = builds.filter(({ byParagraph }) => byParagraph);
  const isWithin = (at: number) => reveals.some((one) => at > one.phrases[0]! && at < one.phrases.at(-1)!);
  return builds.filter((build) => build.byParagraph || !isWithin(build.phrases[0]!));
}

export function designedBuilds(
  { boxes }: InventorySlide,
  { steps }: MotionDesign,
  phrases: readonly string[],
): ClickBuild[] {
  const clicks = steps.flatMap((step) => {
    const box = boxes.find(({ id }) => id === step.box);
    if (!box) return [];
    const texts = step.byParagraph
      ? partsOf(box).map(({ text }, part) => (part ? text : `${step.cue} ${text}`))
      : [`${step.cue} ${step.cue} ${box.text.slice(0, 200)}`];
    return texts.length ? [{ step, box, texts }] : [];
  });
  // The texts of the steps are aligned in one run, so that no step lands before the one ahead of
  // it. The splice below hands the numbers back in the same order: a step with three parts takes
  // three.
  const aligned = alignClicks(
    clicks.flatMap(({ texts }) => texts),
    phrases,
  );
  return clicks.map(({ step: { effect, byParagraph }, box, texts }) => {
    return {
      boxId: box.id,
      effect,
      ms: stepMs(effect, box),
      byParagraph,
      phrases: aligned.splice(0, texts.length),
    };
  });
}

/** Long enough to be seen: what is typed or counted takes its time. */
export function stepMs(effect: string, { text }: Pick<InventoryBox, 'text'>): number {
  // At 30 ms a character, 50 characters take 1500 ms; up to 20 stay at 600, and from 84 on it is
  // 2500.
  if (effect === 'typewriter') return Math.min(2500, Math.max(600, text.length * 30));
  if (effect === 'count-up' || effect === 'draw-in') return 1400;
  return effect === 'appear' ? 100 : 600;
}

/** The phrase of each part, when every part has its own and they come in order. */
function revealOf(box: InventoryBox, phrases: readonly string[]): number[] | null {
  const parts = partsOf(box);
  if (!playsByPart(box) || parts.some(({ kind }) => kind !== 'list-item')) return null;
  const found = parts.map(({ text }) => onlyBest(text, phrases, MATCH_MIN));
  // One row without a clear phrase, or out of turn, rejects the list: [0, 1, 2] passes, [3, 2, 1]
  // fails at its second part.
  return found.every((at, part): at is number => at !== null && (part === 0 || at > (found[part - 1] ?? at)))
    ? (found as number[])
    : null;
}

function isData(box: InventoryBox): boolean {
  const hasFigures = hasItem(box, 'chart', 'table') || box.items.some(({ numbers }) => numbers?.length);
  return hasFigures && numbersIn(box.text).length > 0;
}

/** The phrase that speaks of it more clearly than any other. */
function onlyBest(text: string, phrases: readonly string[], least: number): number | null {
  // A tie gives null: in [5, 0, 5] the best stands first at 0 and last at 2. Without phrases the
  // best is -Infinity, which is below any least.
  const scores = phrases.map((phrase) => matchScore(phrase, text));
  const best = Math.max(...scores);
  const at = scores.indexOf(best);
  return best >= least && scores.lastIndexOf(best) === at ? at : null;
}
