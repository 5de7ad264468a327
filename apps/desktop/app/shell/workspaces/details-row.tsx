// A label and its value, one of the rows that tell the details of a workspace.
import type { ReactNode } from 'react';
import { toBcp47 } from '../../core/words/locales.ts';
import './details-row.css';

/** Shows nothing without a value. */
export function Row({ label, value }: { label: string; value?: string | null }): ReactNode {
  if (!value) return null;
  return (
    <div className="ws-detail">
      <span>{label}</span>
      <span>{value}</span>
    </div>
  );
}

/** A day with its time, in the person's language; null for what is no date. */
export function formatDate(value: string | null | undefined, locale = 'en'): string | null {
  const date = value ? new Date(value) : null;
  if (!date || Number.isNaN(date.getTime())) return null;
  try {
    return new Intl.DateTimeFormat(toBcp47(locale), { dateStyle: 'medium', timeStyle: 'short' }).format(date);
  } catch {
    return date.toString();
  }
}
