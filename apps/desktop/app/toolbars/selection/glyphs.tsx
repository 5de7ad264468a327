// The small drawings of the selection bar.
import type { ReactNode } from 'react';
import { strokes } from '../bar/save-glyphs.tsx';
import type { Align } from '../format/format-readout.ts';

const LENGTHS = [14, 18, 14, 18];

/**
 * The four lines lie at heights 3, 8, 13 and 18 in a box of 21. A line of 14 starts at 1.5 for
 * left, 3.5 for center and 5.5 for right; one of 18 starts at 1.5 in each case. Justified, each
 * line is 18 long, so both edges are even.
 */
export function AlignGlyph({ align }: { align: Align }): ReactNode {
  const startOf = (length: number) =>
    ({ left: 1.5, justify: 1.5, center: (21 - length) / 2, right: 19.5 - length })[align];
  return (
    <svg {...strokes(15, 2)} viewBox="0 0 21 21">
      {LENGTHS.map((each, row) => {
        const length = align === 'justify' ? 18 : each;
        return <path key={row} d={`M${startOf(length)} ${3 + row * 5}h${length}`} />;
      })}
    </svg>
  );
}

export function FormatGlyph(): ReactNode {
  return (
    <svg {...strokes(22, 1.9)}>
      <path d="M6 8V5h12v3M12 5v14M9.5 19h5" />
    </svg>
  );
}

/**
 * Digits stand on baselines 7, 14 and 21, while dots have their centres at 5, 12 and 19, level
 * with the lines beside them. Both are filled and have no stroke, or the stroke of the drawing
 * would thicken them.
 */
export function ListGlyph({ ordered }: { ordered?: boolean }): ReactNode {
  return (
    <svg {...strokes(15, 2)}>
      <path d="M9 5h12M9 12h12M9 19h12" />
      {[1, 2, 3].map((digit) =>
        ordered ? (
          <text key={digit} x={1} y={digit * 7} fontSize={8} fill="currentColor" stroke="none">
            {digit}
          </text>
        ) : (
          <circle key={digit} cx={3} cy={digit * 7 - 2} r={1.6} fill="currentColor" stroke="none" />
        ),
      )}
    </svg>
  );
}

export function LinkGlyph(): ReactNode {
  return (
    <svg {...strokes(15, 2)}>
      <path d="M10 14a5 5 0 0 0 7.1 0l3-3A5 5 0 0 0 13 4l-1.5 1.5M14 10a5 5 0 0 0-7.1 0l-3 3A5 5 0 0 0 11 20l1.5-1.5" />
    </svg>
  );
}

export function ClearFormatGlyph(): ReactNode {
  return (
    <svg {...strokes(15, 2)}>
      <path d="M5 5h13M12.5 5 9 17M4 20h9M17 15l5 5M22 15l-5 5" />
    </svg>
  );
}
