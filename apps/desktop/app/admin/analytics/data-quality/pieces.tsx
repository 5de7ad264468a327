// The small pieces of the data section.
import type { ReactNode } from 'react';
import { SERIES_COLORS } from '../sheet/colors.ts';
import { labelFor } from '../sheet/labels.ts';
import './data-quality.css';

/**
 * The colours are picked by position, and the `!` only quiets the compiler. `SERIES_COLORS` must
 * keep at least eight entries, and a new order there recolours the tags, lines and bars that use
 * these names.
 */
export const BLUE = SERIES_COLORS[2]!;
/** Dark enough for words. */
export const AMBER = 'light-dark(#8a5d08, #e7b765)';
export const VIOLET = SERIES_COLORS[4]!;
export const GREEN = SERIES_COLORS[5]!;
export const MAGENTA = SERIES_COLORS[6]!;
export const SLATE = SERIES_COLORS[7]!;
export const TEAL = SERIES_COLORS[0]!;
const GREY = 'var(--ds-ink-3)';

/**
 * Subjects that aren't listed get grey.
 */
const SUBJECT_COLOR: Readonly<Record<string, string>> = {
  math: BLUE,
  science: GREEN,
  language: MAGENTA,
  social: AMBER,
};
/**
 * Looks at own keys only. The subject is a free string, and a name such as "constructor" would
 * otherwise find what all objects inherit.
 */
export const subjectColor = (subject: string): string =>
  Object.hasOwn(SUBJECT_COLOR, subject) ? SUBJECT_COLOR[subject]! : GREY;

/** Its text and its border have the colour. */
export function Tag({ text, color }: { text: string; color: string }): ReactNode {
  return (
    <span className="dq-tag" style={{ color }}>
      {text}
    </span>
  );
}

/**
 * An error outranks the result: with `errored` set, `passed` isn't looked at, so a run that broke
 * off is shown neither as passed nor as failed.
 */
export function ResultChip({ passed, errored }: { passed: boolean; errored: boolean }): ReactNode {
  if (errored) return <Tag text="ERROR" color="var(--ds-warn)" />;
  return passed ? <Tag text="PASS" color="var(--ds-good)" /> : <Tag text="FAIL" color="var(--ds-danger)" />;
}

const FIX_CLASS: Readonly<Record<string, { label: string; color: string }>> = {
  structure: { label: 'Structure', color: BLUE },
  links: { label: 'Links', color: GREEN },
  contrast: { label: 'Contrast', color: AMBER },
  scripts: { label: 'Scripts', color: VIOLET },
  media: { label: 'Media', color: MAGENTA },
};

/** What the repair had to mend. */
export function FixClassBadge({ fixClass }: { fixClass: string }): ReactNode {
  // A class that isn't listed is still shown, under its raw name and in slate, so a new one
  // appears before it has an entry here.
  const { label, color } = Object.hasOwn(FIX_CLASS, fixClass)
    ? FIX_CLASS[fixClass]!
    : { label: fixClass, color: SLATE };
  // Has the same class as `Tag` and so its look; `data-filled` is what the stylesheet can tell the
  // two by.
  return (
    <span className="dq-tag" data-filled style={{ color }}>
      {label}
    </span>
  );
}

const GRADE_LABEL = {
  adult: 'adults',
  high: 'high school',
  middle: 'middle school',
  primary: 'primary school',
};
export const gradeLabel = (band: string): string => labelFor(GRADE_LABEL, band);
