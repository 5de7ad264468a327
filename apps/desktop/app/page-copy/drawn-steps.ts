// Where scripts draw, the file is not what the page shows. A step that is taken back leads to what was shown before it, with all
// that scripts had drawn there; the author's own markup of that moment is remembered here, and stands in the file again.

interface Step {
  /** The element before the step, as the page showed it and as the copy had it. */
  shown: string;
  authored: string;
  /** The copy's after it. */
  made: string;
}

interface Told {
  /** By what the page showed after them. */
  steps: Map<string, Step>;
  /** By element id, what the page showed last. */
  last: Map<string, string>;
}

const told = new WeakMap<Document, Told>();

/** What the copy had before the step that leads from `now` to `shown`, if that is the very step which is taken back. */
export function authoredBack(copy: Document, authored: string, shown: string, now: string): string | null {
  const step = told.get(copy)?.steps.get(shown);
  return step?.shown === now && step.made === authored ? step.authored : null;
}

/** The element with that id has gone from `shown` to `now`, and in the copy from `authored` to `made`. */
export function noteStep(copy: Document, id: string, now: string, step: Step): void {
  const { steps, last } = told.get(copy) ?? { steps: new Map<string, Step>(), last: new Map<string, string>() };
  told.set(copy, { steps, last });
  const before = last.get(id);
  last.set(id, now);
  steps.delete(now);
  // The copy may have heard of a part of it already.
  const isWhole = before === undefined || before === step.shown;
  if (!isWhole || step.shown === step.authored) return;
  steps.set(now, step);
  while (steps.size > 1 && (steps.size > MOST_STEPS || lengthOf(steps) > MOST_LETTERS)) {
    steps.delete(steps.keys().next().value!);
  }
}

const MOST_STEPS = 50;

/** A step may hold a whole page three times. */
const MOST_LETTERS = 10_000_000;

function lengthOf(steps: ReadonlyMap<string, Step>): number {
  let length = 0;
  for (const { shown, authored, made } of steps.values())
    length += shown.length + authored.length + made.length;
  return length;
}
