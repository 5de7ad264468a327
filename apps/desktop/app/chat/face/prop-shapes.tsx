// How the things that Vyr works with are drawn. The engine shows, places and fills them.

import type { ReactNode } from 'react';

/**
 * One path for each block, in the order they appear. Their number has to agree with SHEET_BLOCKS
 * in props.ts, which counts how many stand. The strings also serve as React keys, so no two may be
 * alike.
 */
const SHEET_LINES = ['M27.4 22.6H31.6', 'M27.4 25.6H34', 'M27.4 28.4H33.2', 'M27.4 31.2H34', 'M27.4 34H30.8'];
/**
 * As many as PICTURE_BLOCKS. The third ends its arc at 27.19 instead of 27.2, because SVG leaves
 * out an arc that ends exactly where it starts.
 */
const PICTURE_STROKES = [
  'M23.4 34.2L27.4 29.2L30.8 33.2',
  'M29.4 31.8L32.3 28.5L36 33.4',
  'M27.2 26.2A1.2 1.2 0 1 1 27.19 26.2',
  'M31.4 25.6Q32.2 24.8 32.9 25.6Q33.6 24.8 34.4 25.6',
];

/**
 * Each data-prop is one of PROP_KINDS. The middles of lens, sheet, picture and doc agree with
 * HOMES, which mirroring relies on: the sheet's is 24.6 + 12.2 / 2 = 30.7. Move a shape and its
 * home must move too.
 */
export function MarkProps(): ReactNode {
  // A pathLength of 1 lets a dash be given as a share of the line, whatever its real length. The
  // pen's line and the five rays have no path data here, and the nib's tip lies at 0 0, so that an
  // offset puts the tip itself in place.
  return (
    <>
      <g className="zam-prop" data-prop="lens">
        <path className="zam-handle" d="M26 21L32.4 27.4" />
        <circle className="zam-glass" cx="20.8" cy="15.8" r="7.4" />
      </g>
      <g className="zam-prop" data-prop="pen">
        <path className="zam-pen-line" pathLength="1" />
        <g className="zam-pen-nib">
          <path className="zam-pen" d="M0 0L1 -3.4L6.6 -9A1.7 1.7 0 0 1 9 -6.6L3.4 -1Z" />
        </g>
      </g>
      <g className="zam-prop" data-prop="sheet">
        <rect className="zam-paper" x="24.6" y="19.4" width="12.2" height="17.4" rx="2.4" />
        {SHEET_LINES.map((line, block) => (
          <path key={line} data-block={block} pathLength="1" d={line} />
        ))}
      </g>
      <g className="zam-prop" data-prop="picture">
        <rect className="zam-paper" x="21" y="22.2" width="17.4" height="14.4" rx="2.4" />
        {PICTURE_STROKES.map((stroke, block) => (
          <path key={stroke} data-block={block} pathLength="1" d={stroke} />
        ))}
      </g>
      <g className="zam-prop" data-prop="doc">
        <rect className="zam-paper" x="6" y="24.5" width="20" height="13" rx="2.4" />
        <path className="zam-words" d="M9.5 28.2H17M9.5 31H22.5M9.5 33.8H20" />
      </g>
      <g className="zam-prop" data-prop="query">
        <path
          className="zam-query-hook"
          pathLength="1"
          d="M30.2 -3.4C30.2 -8.4 37.2 -8 36.6 -3.6C36.2 -1 33.4 -1.2 33.3 2"
        />
        <circle className="zam-query-dot" cx="33.3" cy="5.6" r="1.4" />
      </g>
      <g className="zam-prop" data-prop="sparks">
        <path />
        <path />
        <path />
        <path />
        <path />
      </g>
    </>
  );
}
