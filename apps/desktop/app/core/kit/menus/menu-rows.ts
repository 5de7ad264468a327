// The rows that every menu of the drive is written in, and what becomes of them while a filter is typed or when the
// menu is a sheet on a phone.

import type { ReactNode } from 'react';
import { fold } from '#shared/text/fold.ts';

/** Which kind of row it is follows from the fields that are set. */
export interface DriveMenuItem {
  id?: string;
  label?: string;
  /** A second, quieter line. */
  hint?: string;
  icon?: ReactNode;
  badge?: string;
  onSelect?(): void;
  checked?: boolean;
  /** It is one of several choices, of which one is checked. */
  radio?: boolean;
  /** Attributes by which the row is found. */
  marks?: Record<`data-${string}`, string>;
  disabled?: boolean;
  /** Marks an action that takes something away. */
  danger?: boolean;
  separator?: boolean;
  /** The row is a heading with this text. */
  header?: string;
  banner?: ReactNode;
  /** The row is a text field that filters the rows after it. */
  filter?: { placeholder: string; noMatch(query: string): string };
  /** The row is a plain note that cannot be chosen. */
  note?: boolean;
  submenu?: DriveMenuItem[];
  /** The row's own action is that of its first child. */
  firstIsDefault?: boolean;
  indent?: boolean;
}

/** The rows that stay while a text is typed into the menu's filter. */
export function applyMenuFilter(rows: DriveMenuItem[], query: string): DriveMenuItem[] {
  const place = rows.findIndex((row) => row.filter);
  const wanted = fold(query).trim();
  if (place === -1 || !wanted) return rows;
  const matching = rows
    .slice(place + 1)
    .filter((row) => !row.separator && !row.header && !row.banner && fold(row.label ?? '').includes(wanted));
  const note = { id: '__no-match', note: true, label: rows[place]!.filter!.noMatch(query.trim()) };
  return [...rows.slice(0, place + 1), ...(matching.length > 0 ? matching : [note])];
}

/** The rows of a bottom sheet: children follow their row, indented. One that does nothing itself is their heading. */
export function flattenForSheet(rows: DriveMenuItem[]): DriveMenuItem[] {
  return rows.flatMap((row) => {
    const children = row.submenu ?? [];
    if (children.length === 0) return [row];
    if (!row.onSelect && !row.firstIsDefault)
      return [{ id: row.id, header: row.label }, ...children.map((child) => ({ ...child, indent: true }))];
    const { submenu: _, ...own } = row;
    const first = row.firstIsDefault ? children[0]! : null;
    const follow = first && !first.hint ? children.slice(1) : children;
    return [
      { ...own, disabled: Boolean(row.disabled || first?.disabled) },
      ...follow.map((child) => ({ ...child, indent: true })),
    ];
  });
}
