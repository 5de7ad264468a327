// The figures that dashboards are drawn from: meters, stat tiles, sentences with numbers in them, and empty places.

import { BarChart3, FileText, Inbox, type LucideIcon, Search, Users } from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import { Skeleton } from '../skeletons/skeleton.tsx';
import './figures.css';
import { LiveNumber } from './live-number.tsx';
import { Sparkline, sparkHasShape } from './sparkline.tsx';

/**
 * The share is a fraction, while the drawn width and the values told to screen readers are in
 * hundredths.
 */
interface MeterProps {
  /** From 0 to 1. */
  share: number;
  label?: string;
  tone?: 'muted';
  /** The smallest part that is drawn of a share above zero, so that it can be seen. */
  least?: number;
}

export function Meter({ share, label, tone, least = 0.03 }: MeterProps): ReactNode {
  // NaN and both infinities count as 0, so a division by zero draws an empty bar. Other values are
  // held in range: 1.4 becomes 1, and -0.2 becomes 0.
  const held = Number.isFinite(share) ? Math.min(1, Math.max(0, share)) : 0;
  // A share of 0.01 is drawn 3% wide with the usual least, yet 0 stays at 0, so an empty meter
  // never looks begun. Only the drawing is widened: the value told below is still 1.
  const width = held > 0 ? Math.max(least, held) * 100 : 0;
  // Without a label this spreads to nothing, and the bar is plain decoration with no role.
  const meaning = label && {
    role: 'meter',
    'aria-label': label,
    'aria-valuenow': Math.round(held * 100),
    'aria-valuemin': 0,
    'aria-valuemax': 100,
  };
  return (
    <div className="ds-meter" {...meaning}>
      <span
        style={{
          width: `${width}%`,
          ...(tone === 'muted' ? { background: 'light-dark(#cbd5e1, #56615c)' } : {}),
        }}
      />
    </div>
  );
}

export interface StatTileProps {
  label: string;
  /** Absent while it loads. */
  value?: number | string | null;
  format?(shown: number): string;
  sub?: ReactNode;
  spark?: number[];
  sparkLabel?: string;
  sparkCaption?: string;
  cta?: string;
  onClick?(): void;
  tone?: string;
  leading?: ReactNode;
  trailing?: ReactNode;
  footer?: ReactNode;
  delayMs?: number;
  testId?: string;
  style?: CSSProperties;
  className?: string;
}

/**
 * Shows one figure with its label and, where given, a small line of its course. The parts are
 * built once and then put into a button or a plain box, depending on whether there is an onClick.
 */
export function StatTile(props: StatTileProps): ReactNode {
  const { value, spark, onClick } = props;
  // Zero and an empty string are values and are shown; only null and undefined bring the skeleton.
  const isLoading = value === undefined || value === null;
  const hasSpark = spark !== undefined && !isLoading && sparkHasShape(spark);
  // An empty sparkCaption hides the visible caption, while sparkLabel still goes to the sparkline.
  const caption = props.sparkCaption ?? props.sparkLabel;
  // Shared by both forms below, so a tile keeps its classes, tone and test id whether or not it
  // can be pressed.
  const attributes = {
    className: ['ds-stat', props.className].filter(Boolean).join(' '),
    'data-tone': props.tone,
    'data-testid': props.testId,
    style: props.style,
  };
  const content = (
    <>
      <span className="ds-stat-label">
        {props.leading}
        <span className="ds-stat-label-text">{props.label}</span>
        {hasSpark && caption && <span aria-hidden="true">{caption}</span>}
        {onClick && props.cta && (
          <span className="ds-stat-cta" aria-hidden="true">
            {props.cta} <span className="hubarrow">→</span>
          </span>
        )}
      </span>
      <span className="ds-stat-value">
        {isLoading ? (
          <Skeleton w={64} h={28} />
        ) : (
          <LiveNumber value={value} format={props.format} delayMs={props.delayMs} />
        )}
        {props.trailing}
        {hasSpark && (
          <span className="ds-stat-spark">
            <Sparkline series={spark} label={props.sparkLabel} />
          </span>
        )}
      </span>
      {props.sub && <span className="ds-stat-sub">{props.sub}</span>}
      {props.footer}
    </>
  );
  // The whole tile is the button, so leading, trailing, sub and footer end up inside it and
  // shouldn't hold controls of their own. The cta is only a hint within it, hidden from screen
  // readers, and is left out without an onClick.
  return onClick ? (
    <button type="button" {...attributes} onClick={onClick}>
      {content}
    </button>
  ) : (
    <div {...attributes}>{content}</div>
  );
}

interface RevealProps {
  ready: boolean;
  skeleton: ReactNode;
  children: ReactNode;
  className?: string;
  style?: CSSProperties;
  testId?: string;
}

/**
 * Until ready, the skeleton stands alone without the wrapper: className, style and testId apply
 * only to the finished content. The children are mounted when ready turns true, and lose their
 * state if it turns false again.
 */
export function Reveal({ ready, skeleton, children, className, style, testId }: RevealProps): ReactNode {
  if (!ready) return skeleton;
  return (
    <div className={['ds-reveal', className].filter(Boolean).join(' ')} style={style} data-testid={testId}>
      {children}
    </div>
  );
}

export type ArtKind = 'chart' | 'page' | 'inbox' | 'people' | 'search';

/**
 * Typed as a full record, so a new ArtKind doesn't compile until it has an icon here.
 */
const ART: Record<ArtKind, LucideIcon> = {
  chart: BarChart3,
  page: FileText,
  inbox: Inbox,
  people: Users,
  search: Search,
};

export function QuietArtTile({ kind, big }: { kind: ArtKind; big?: boolean }): ReactNode {
  // Falls back to the page icon when a kind outside the type arrives at run time.
  const Icon = ART[kind] ?? FileText;
  return (
    <span className="ds-art" data-size={big ? 'lg' : undefined} aria-hidden="true">
      <Icon size={big ? 32 : 24} strokeWidth={1.6} />
    </span>
  );
}

interface EmptyStateProps {
  art: ArtKind;
  big?: boolean;
  title?: string;
  children?: ReactNode;
  action?: ReactNode;
  testId?: string;
  className?: string;
}

/** Says what belongs in an empty place, and offers to make it. */
export function EmptyState({
  art,
  big = false,
  title,
  children,
  action,
  testId,
  className,
}: EmptyStateProps): ReactNode {
  // The caller's class comes last and is dropped when absent, so no "undefined" gets into the
  // attribute.
  const classes = ['ds-empty', 'ds-sheet', 'ds-reveal', className].filter(Boolean).join(' ');
  return (
    <div className={classes} data-size={big ? 'lg' : undefined} data-testid={testId}>
      <QuietArtTile kind={art} big={big} />
      <div className="ds-empty-copy">
        {title && <h2 className="ds-empty-title">{title}</h2>}
        {children && <p className="ds-empty-text">{children}</p>}
        {action && <div className="ds-empty-action">{action}</div>}
      </div>
    </div>
  );
}
