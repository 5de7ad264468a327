// The signs of the selection pen's modes and of the source view.
import type { ReactNode } from 'react';

const TEAL = 'var(--ds-accent)';

interface GlyphProps {
  size?: number;
}

export function CodeBracketIcon(): ReactNode {
  return <Stroked size={14} color={TEAL} d="M8 6l-6 6 6 6M16 6l6 6-6 6" />;
}

/** A frame with a tile on each corner; the style sheet can move the tiles. */
export function MarqueeGlyph({ size = 22 }: GlyphProps): ReactNode {
  // The tiles are centred on the frame's corners: each is 4.5 wide, so half of that, 2.25, is
  // taken off. The tile at 19, 5 begins at 16.75, 2.75. The class names carry the corner, which
  // gives the style sheet a hold on each tile.
  return (
    <svg className="pen-mq" width={size} height={size} viewBox="0 0 24 24" fill="none" aria-hidden="true">
      <rect
        className="pen-mq-frame"
        x="5"
        y="5"
        width="14"
        height="14"
        stroke="currentColor"
        strokeWidth={1.3}
      />
      {CORNERS.map(([corner, x, y]) => (
        <rect
          key={corner}
          className={`pen-mq-tile pen-mq-${corner}`}
          x={x - 2.25}
          y={y - 2.25}
          width="4.5"
          height="4.5"
          fill="#fff"
          stroke="var(--pen-sel, #2563eb)"
          strokeWidth={1.3}
        />
      ))}
    </svg>
  );
}

/**
 * These points must agree with the frame above, which runs from 5 to 19 both ways.
 */
const CORNERS = [
  ['tl', 5, 5],
  ['tr', 19, 5],
  ['bl', 5, 19],
  ['br', 19, 19],
] as const;

export function PencilGlyph({ size = 22 }: GlyphProps): ReactNode {
  return (
    <Stroked
      size={size}
      d="M4 20l1.2-4.6L16.6 4a2 2 0 0 1 2.8 0l.6.6a2 2 0 0 1 0 2.8L8.6 18.8zM14.5 6.1l3.4 3.4"
    />
  );
}

export function LassoGlyph({ size = 18 }: GlyphProps): ReactNode {
  // The path is the loose end of the rope; the dashed loop and the filled knot are children, which
  // take their line colour and width from the svg around them.
  return (
    <Stroked size={size} d="M7.5 17.5c-.6 1.6-1.6 2.8-3 3.5">
      <ellipse cx="12.5" cy="9.5" rx="8.5" ry="6" strokeDasharray="2.6 2.4" />
      <circle cx="8" cy="16" r="1.7" fill="currentColor" />
    </Stroked>
  );
}

/**
 * Shared base of the glyphs that are drawn in lines. Without a colour they follow the text colour
 * of what holds them. Shapes given as children lie over the path, in the same box of 24 units.
 */
function Stroked(props: { size: number; d: string; color?: string; children?: ReactNode }): ReactNode {
  return (
    <svg
      width={props.size}
      height={props.size}
      viewBox="0 0 24 24"
      fill="none"
      stroke={props.color ?? 'currentColor'}
      strokeWidth={2}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      <path d={props.d} />
      {props.children}
    </svg>
  );
}
