// A small page in the colours of a theme.
import type { ReactNode } from 'react';
import './design.css';

export interface PagePalette {
  paper: string;
  heading: string;
  muted: string;
  rule: string;
  ink: string;
  link: string;
}

/** A document without a theme. */
export const PLAIN_PALETTE: PagePalette = {
  paper: '#ffffff',
  heading: '#14201c',
  muted: '#66716c',
  rule: '#dfe3df',
  ink: '#25302c',
  link: '#0c716b',
};

const STROKES: [kind: string, width: string, colour: keyof PagePalette, opacity: number][] = [
  ['heading', '62%', 'heading', 1],
  ['line', '44%', 'muted', 0.9],
  ['rule', '100%', 'rule', 1],
  ['line', '88%', 'ink', 0.8],
  ['line', '80%', 'ink', 0.8],
  ['line', '34%', 'link', 1],
  ['sub-heading', '46%', 'heading', 1],
  ['line', '84%', 'ink', 0.8],
  ['line', '70%', 'ink', 0.8],
];

export function MiniPage({ palette }: { palette: PagePalette }): ReactNode {
  return (
    <span className="dp-mini" style={{ background: palette.paper }} aria-hidden="true">
      {STROKES.map(([kind, width, colour, opacity]) => (
        <span key={kind + width} data-stroke={kind} style={{ width, background: palette[colour], opacity }} />
      ))}
    </span>
  );
}
