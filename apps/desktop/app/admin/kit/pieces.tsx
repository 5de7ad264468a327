// What the console's sections are drawn of. Each piece draws what it is given, and asks for nothing.
import { type ReactNode, useId } from 'react';
import './pieces.css';
import { fmtNum } from './numbers.ts';
import { type Tone, toned } from './tones.ts';

export function Num({ value, unit }: { value: number; unit?: string }): ReactNode {
  return (
    <span className="sa-num">
      {fmtNum(value)}
      {unit && <small> {unit}</small>}
    </span>
  );
}

export interface PillProps {
  tone?: Tone;
  /** A mark before the words. */
  dot?: boolean;
  /** Without background and border. */
  subtle?: boolean;
  title?: string;
  children: ReactNode;
}

export function Pill({ tone, dot = true, subtle = false, title, children }: PillProps): ReactNode {
  return (
    <span className="sa-pill" data-subtle={subtle || undefined} title={title} {...toned(tone)}>
      {dot && <i aria-hidden="true" />}
      {children}
    </span>
  );
}

export interface PanelProps {
  title?: string;
  subtitle?: ReactNode;
  count?: number;
  actions?: ReactNode;
  /** False for a table, which reaches the edges. */
  pad?: boolean;
  children?: ReactNode;
}

export function Panel({ title, subtitle, count, actions, pad = true, children }: PanelProps): ReactNode {
  const titleId = useId();
  return (
    <section className="sa-panel" aria-labelledby={title && titleId}>
      {(title || actions) && (
        <header>
          <div>
            <h2 id={titleId}>{title}</h2>
            {count !== undefined && <span className="sa-count">{fmtNum(count)}</span>}
            {subtitle && <p>{subtitle}</p>}
          </div>
          {actions && <div className="sa-actions">{actions}</div>}
        </header>
      )}
      <div className="sa-panel-body" data-pad={pad || undefined}>
        {children}
      </div>
    </section>
  );
}

export interface StatTileProps {
  label: ReactNode;
  value: ReactNode;
  unit?: string;
  sub?: ReactNode;
  tone?: Tone;
  hint?: string;
  /** Makes a button of it. */
  onClick?(): void;
  /** It is the chosen one. */
  active?: boolean;
}

export function StatTile({
  label,
  value,
  unit,
  sub,
  tone,
  hint,
  onClick,
  active = false,
}: StatTileProps): ReactNode {
  const look = { className: 'sa-tile', title: hint, ...(tone && toned(tone)) };
  const content = (
    <>
      <span className="sa-tile-label">{label}</span>
      <strong>
        {value}
        {unit && <small> {unit}</small>}
      </strong>
      {sub && <span className="sa-tile-sub">{sub}</span>}
    </>
  );
  return onClick ? (
    <button type="button" {...look} aria-pressed={active} onClick={onClick}>
      {content}
    </button>
  ) : (
    <div {...look} data-active={active || undefined}>
      {content}
    </div>
  );
}

/** `children` is the one control that the label names. */
export function Field(props: { label: string; hint?: ReactNode; children: ReactNode }): ReactNode {
  const { label, hint, children } = props;
  const hintId = useId();
  return (
    <div className="sa-field" role="group" aria-describedby={hint ? hintId : undefined}>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the control is the child. */}
      <label>
        <span>{label}</span>
        {children}
      </label>
      {hint && <small id={hintId}>{hint}</small>}
    </div>
  );
}
