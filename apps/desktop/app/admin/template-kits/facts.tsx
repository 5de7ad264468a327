import { Fragment, type ReactNode } from 'react';

/** Long values are cut, and shown whole as a tip. */
export function Facts({ rows }: { rows: readonly (readonly [label: string, value: string])[] }): ReactNode {
  return (
    <dl className="sat-facts">
      {rows.map(([label, value]) => (
        <Fragment key={label}>
          <dt>{label}</dt>
          <dd title={value}>{value || '—'}</dd>
        </Fragment>
      ))}
    </dl>
  );
}

/** Whatever a kit says of itself, as a text. */
export function secondaryText(value: unknown): string {
  if (value === null || value === undefined) return '';
  if (typeof value === 'string' || typeof value === 'number') return String(value);
  const { display, body } = value as { display?: unknown; body?: unknown };
  if (typeof display !== 'string') return JSON.stringify(value);
  return typeof body === 'string' && body !== display ? `${display} / ${body}` : display;
}
