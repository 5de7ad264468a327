// A shape, small.
import type { ReactNode } from 'react';
import type { ShapeDef } from '#shared/draw/shapes.ts';

/**
 * The view box leaves 4 units free around a square of 0 to 100, so a stroke along the edge isn't
 * cut off. A rotation turns about the middle, 50 50. The line stays 1.6 wide at any `size`, since
 * it doesn't scale.
 */
export function ShapeGlyph({ def, size }: { def: ShapeDef; size: number }): ReactNode {
  return (
    <svg
      className="sp-glyph"
      width={size}
      height={size}
      viewBox="-4 -4 108 108"
      preserveAspectRatio="none"
      aria-hidden="true"
    >
      <path
        d={def.path}
        transform={def.rotate ? `rotate(${def.rotate} 50 50)` : undefined}
        fill={def.strokeOnly ? 'none' : 'currentColor'}
        fillOpacity={def.strokeOnly ? undefined : 0.08}
        fillRule="evenodd"
        stroke="currentColor"
        strokeWidth={1.6}
        strokeLinecap="round"
        strokeLinejoin="round"
        vectorEffect="non-scaling-stroke"
      />
    </svg>
  );
}
