// The cards and large figures that sheets are made of.
import type { CSSProperties, ReactNode } from 'react';
import { Panel, type PanelProps, StatTile, type StatTileProps } from '../../kit/pieces.tsx';
import { rise } from './rise.ts';
import './sheet.css';

export interface CardProps extends PanelProps {
  /** As wide as the sheet, where others stand two by two. */
  wide?: boolean;
  /** Its place in the order in which the cards come in. */
  index?: number;
}

/** Cards stand two by two in the sheet, and one below the other where it is narrow. */
export function Card({ wide = false, index = 0, ...panel }: CardProps): ReactNode {
  return (
    <div {...rise(index, 'sh-card')} data-wide={wide || undefined}>
      <Panel {...panel} />
    </div>
  );
}

/** Cards one below the other, beside a long one. */
export const Column = ({ children }: { children: ReactNode }): ReactNode => (
  <div className="sh-card sh-column">{children}</div>
);

/** A row of figures, as many side by side as there is room for. */
export const Tiles = ({ children }: { children: ReactNode }): ReactNode => (
  <div className="sh-tiles">{children}</div>
);

export interface TileProps {
  label: string;
  value: ReactNode;
  sub?: ReactNode;
  /** The colour of its edge and its dot. */
  accent?: string;
  /** A halo: it is happening now. */
  pulse?: boolean;
  /** The figure is an estimate. Says in which way. */
  approx?: string;
}

export function Tile({ label, value, sub, accent, pulse = false, approx }: TileProps): ReactNode {
  return (
    <div className="sh-tile" style={{ '--sh-accent': accent } as CSSProperties}>
      <span>
        <i aria-hidden="true" data-pulse={pulse || undefined} />
        {label}
        {approx && <abbr title={approx}>APPROX</abbr>}
      </span>
      <strong>{value}</strong>
      {sub && <small>{sub}</small>}
    </div>
  );
}

/** `delta` stands below: how the figure has changed. */
export function Kpi({ delta, sub, ...tile }: StatTileProps & { delta?: ReactNode }): ReactNode {
  const below = delta ? (
    <>
      {sub && <span className="sh-line">{sub}</span>}
      {delta}
    </>
  ) : (
    sub
  );
  return <StatTile {...tile} sub={below} />;
}

export interface StatProps {
  value: ReactNode;
  label: ReactNode;
  sub?: ReactNode;
  color?: string;
}

/** A large number over what it counts. */
export function Stat({ value, label, sub, color }: StatProps): ReactNode {
  return (
    <div className="sh-stat">
      <strong style={{ color }}>{value}</strong>
      <span>{label}</span>
      {sub && <small>{sub}</small>}
    </div>
  );
}
