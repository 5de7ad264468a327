// What the drawings of the first run are made of. All of them stand on one stage of 480 by 180; what comes later in a scene
// arrives a moment later.
import type { CSSProperties, ReactNode } from 'react';
import { BRAND } from '../../brand-mark.ts';
import './pictures.css';

export function Scene({ children }: { children: ReactNode }): ReactNode {
  return (
    <svg className="tmo-scene" viewBox="0 0 480 180" aria-hidden="true">
      {children}
    </svg>
  );
}

export interface PlacedProps {
  x: number;
  y: number;
  /** In degrees, around its own middle. */
  turn?: number;
  scale?: number;
  /** Its place in the order in which things arrive. */
  at?: number;
  children?: ReactNode;
}

export function Placed({ x, y, turn = 0, scale = 1, at = 0, children }: PlacedProps): ReactNode {
  return (
    <g transform={`translate(${x} ${y}) rotate(${turn}) scale(${scale})`}>
      <g className="tmo-arrives" style={{ '--tmo-at': at } as CSSProperties}>
        {children}
      </g>
    </g>
  );
}

type Tone = 'accent' | 'quiet';

/** A page with a few lines on it, around the point where it is placed. */
export function Paper({ tone, lines = 4, ...place }: PlacedProps & { tone?: Tone; lines?: number }): ReactNode {
  const widths = [22, 44, 40, 44, 30, 42];
  return (
    <Placed {...place}>
      <rect className="tmo-paper" data-tone={tone} x={-32} y={-42} width={64} height={84} rx={6} />
      {widths.slice(0, lines).map((width, line) => (
        <path
          key={line}
          className="tmo-words"
          data-tone={line === 0 ? 'accent' : undefined}
          d={`M-22 ${-27 + line * 12}h${width}`}
        />
      ))}
      {place.children}
    </Placed>
  );
}

export function Folder({ tone, ...place }: PlacedProps & { tone?: Tone }): ReactNode {
  return (
    <Placed {...place}>
      <path
        className="tmo-folder-back"
        data-tone={tone}
        d="M-48 -30a7 7 0 0 1 7 -7h24l9 9h49a7 7 0 0 1 7 7v50a7 7 0 0 1 -7 7h-82a7 7 0 0 1 -7 -7z"
      />
      {place.children}
      <rect className="tmo-folder" data-tone={tone} x={-48} y={-16} width={96} height={52} rx={7} />
    </Placed>
  );
}

export function Person({ tone, ...place }: PlacedProps & { tone?: Tone }): ReactNode {
  return (
    <Placed {...place}>
      <circle className="tmo-face" data-tone={tone} r={24} />
      <circle className="tmo-face-ink" cy={-6} r={7.5} />
      <path className="tmo-face-ink" d="M-14 15a14 11.5 0 0 1 28 0a24 24 0 0 1 -28 0z" />
    </Placed>
  );
}

/** What somebody says: lines, with the corner at the speaker's side. */
export function Bubble({ words, tone, ...place }: PlacedProps & { words: number[]; tone?: Tone }): ReactNode {
  const width = Math.max(...words) + 32;
  const height = words.length * 13 + 19;
  return (
    <Placed {...place}>
      <path
        className="tmo-paper"
        data-tone={tone}
        d={`M0 ${height}V14a14 14 0 0 1 14 -14h${width - 28}a14 14 0 0 1 14 14v${height - 28}a14 14 0 0 1 -14 14z`}
      />
      {words.map((length, line) => (
        <path key={line} className="tmo-words" data-tone={tone} d={`M16 ${16 + line * 13}h${length}`} />
      ))}
    </Placed>
  );
}

/** A computer, open; what it shows is drawn around the middle of its screen. */
export function Laptop(place: PlacedProps): ReactNode {
  return (
    <Placed {...place}>
      <rect className="tmo-paper" x={-80} y={-54} width={160} height={102} rx={9} />
      <path className="tmo-paper" d="M-98 48h196v4a8 8 0 0 1 -8 8h-180a8 8 0 0 1 -8 -8z" />
      {place.children}
    </Placed>
  );
}

export function Done(place: PlacedProps): ReactNode {
  return (
    <Placed {...place}>
      <circle className="tmo-spot" r={14} />
      <path className="tmo-spot-mark" d="M-6 0.5l4 4l8 -9" />
    </Placed>
  );
}

export function Lock(place: PlacedProps): ReactNode {
  return (
    <Placed {...place}>
      <circle className="tmo-spot" r={14} />
      <path className="tmo-spot-mark" d="M-3.5 -1.5v-2.5a3.5 3.5 0 0 1 7 0v2.5" />
      <rect className="tmo-spot-fill" x={-5.5} y={-1.5} width={11} height={8} rx={2} />
    </Placed>
  );
}

/** The way that something takes. */
export function Way({ d, at = 0 }: { d: string; at?: number }): ReactNode {
  return <path className="tmo-way" d={d} style={{ '--tmo-at': at } as CSSProperties} />;
}

/** The product's mark, with both halves level once it is closed. */
export function Mark({ closed, ...place }: PlacedProps & { closed?: boolean }): ReactNode {
  return (
    <Placed {...place}>
      <g transform="scale(6) translate(-5.5 -6.5)">
        <path className="tmo-mark" d={BRAND.mine} />
        <path className="tmo-mark" data-theirs="" data-closed={closed || undefined} d={BRAND.theirs} />
      </g>
    </Placed>
  );
}

export interface BtnProps {
  x: number;
  y: number;
  width: number;
  label: string;
  primary?: boolean;
  /** The one to press. */
  ring?: boolean;
}

/** A button as other programs draw it. */
export function Btn({ x, y, width, label, primary, ring }: BtnProps): ReactNode {
  return (
    <g className="tmo-btn" data-primary={primary || undefined}>
      {ring && <rect className="tmo-btn-ring" x={x - 6} y={y - 6} width={width + 12} height={42} rx={21} />}
      <rect x={x} y={y} width={width} height={30} rx={15} />
      <text x={x + width / 2} y={y + 19.5} textAnchor="middle">
        {label}
      </text>
    </g>
  );
}
