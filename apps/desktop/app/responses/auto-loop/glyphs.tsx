// The small pictures of the auto-loop and of a responses screen without answers.
import type { ReactNode } from 'react';

/**
 * Paths are drawn on a grid of 24 units and scaled to `size`, the stroke with them: 1.9 at size 17
 * comes out about 1.35 pixels wide. The colour is that of the surrounding text. Screen readers
 * skip the picture, so the label has to come from the element around it.
 */
function Glyph({ d, size, stroke = 1.9 }: { d: string; size: number; stroke?: number }): ReactNode {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={stroke}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      <path d={d} />
    </svg>
  );
}

/**
 * Shared by the first stage and `SubmitGlyph`, so a change shows in both.
 */
const SHEET =
  'M12 4H6.5A1.5 1.5 0 0 0 5 5.5v13A1.5 1.5 0 0 0 6.5 20h11a1.5 1.5 0 0 0 1.5-1.5V13M8.5 12h3M8.5 16h6M13.5 10.5 14 8l5-5 2 2-5 5z';
/**
 * Shared by the second stage and `ResultsGlyph`.
 */
const RISING_BARS = 'M4 4v16h16M8.5 16v-3M13 16V9.5M17.5 16V6';
const RAYS =
  'M12 9a3 3 0 1 0 0 6 3 3 0 0 0 0-6M12 3v2.5M12 18.5V21M3 12h2.5M18.5 12H21M5.6 5.6l1.8 1.8M16.6 16.6l1.8 1.8M5.6 18.4l1.8-1.8M16.6 7.4l1.8-1.8';
const PLUS = 'M12 5v14M5 12h14';

/**
 * `i` counts from 0 like the engine's steps. Three pictures are listed, and step 3, like any other
 * number, falls through to the plus.
 */
export function StageGlyph({ i }: { i: number }): ReactNode {
  return <Glyph d={[SHEET, RISING_BARS, RAYS][i] ?? PLUS} size={17} />;
}

export function PageGlyph(): ReactNode {
  return (
    <Glyph
      d="M13.5 3H7a1.5 1.5 0 0 0-1.5 1.5v15A1.5 1.5 0 0 0 7 21h10a1.5 1.5 0 0 0 1.5-1.5V8zM13.5 3v5h5M9 13h6M9 17h4"
      size={17}
      stroke={1.8}
    />
  );
}

/**
 * Runs from 9,5 to 16,12 and back to 9,19, so it points right.
 */
export function ChevronGlyph(): ReactNode {
  return <Glyph d="m9 5 7 7-7 7" size={15} stroke={2} />;
}

export function EyeGlyph(): ReactNode {
  return (
    <Glyph
      d="M2.5 12S6 5.5 12 5.5 21.5 12 21.5 12 18 18.5 12 18.5 2.5 12 2.5 12M12 9.2a2.8 2.8 0 1 0 0 5.6 2.8 2.8 0 0 0 0-5.6"
      size={15}
      stroke={2}
    />
  );
}

export function SubmitGlyph(): ReactNode {
  return <Glyph d={SHEET} size={15} stroke={2} />;
}

/**
 * Three separate bars, 7, 16 and 11 units high, without the axes of `RISING_BARS`.
 */
export function ChartGlyph(): ReactNode {
  return <Glyph d="M6 20v-7M12 20V4M18 20v-11" size={15} stroke={2} />;
}

export function FlaskGlyph(): ReactNode {
  return <Glyph d="M9 3h6M10 3v6.5L4.8 18a2 2 0 0 0 1.7 3h11a2 2 0 0 0 1.7-3L14 9.5V3M7.2 15h9.6" size={14} />;
}

/** The picture of the results, in the size of a button's. */
export function ResultsGlyph(): ReactNode {
  return <Glyph d={RISING_BARS} size={16} />;
}
