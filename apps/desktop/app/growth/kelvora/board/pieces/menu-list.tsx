// The rows of a menu of the console. It takes the focus when it opens, and the arrows move in it.
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { keyOf } from '#shared/frame/key-of.ts';
import { neighbour } from '../keyboard.ts';

export interface MenuRow {
  id: string;
  label: string;
  /** Left out for a row that is no choice. */
  isOn?: boolean;
  /** Others of its group may be on as well. */
  isOneOfMany?: boolean;
  /** It leads to further rows. */
  hasMore?: boolean;
  /** Above the first row of a group. */
  heading?: string;
}

export interface MenuListProps {
  name: string;
  rows: readonly MenuRow[];
  onPick(id: string): void;
}

export function MenuList({ name, rows, onPick }: MenuListProps): ReactNode {
  const list = useRef<HTMLDivElement>(null);
  const buttons = (): HTMLElement[] => [...list.current!.querySelectorAll<HTMLElement>('button')];
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when it opens.
  useLayoutEffect(() => {
    const all = buttons();
    (all.find((one) => one.ariaChecked === 'true') ?? all[0])?.focus();
  }, []);
  return (
    <div
      ref={list}
      role="menu"
      aria-label={name}
      onKeyDown={(event) => {
        const step = { ArrowDown: 1, ArrowUp: -1 }[String(keyOf(event.nativeEvent))] as 1 | -1 | undefined;
        if (!step) return;
        event.preventDefault();
        const all = buttons();
        const at = String(all.indexOf(document.activeElement as HTMLElement));
        const next = neighbour(
          all.map((_, i) => String(i)),
          at,
          step,
        );
        if (next !== null) all[Number(next)]?.focus();
      }}
    >
      {rows.map(({ id, label, isOn, isOneOfMany, hasMore, heading }) => (
        <div key={id} role="none">
          {heading && <small className="kl-light-heading">{heading}</small>}
          <button
            type="button"
            className="ds-menu-row"
            role={isOn === undefined ? 'menuitem' : isOneOfMany ? 'menuitemcheckbox' : 'menuitemradio'}
            aria-checked={isOn}
            onClick={() => onPick(id)}
          >
            <span>{label}</span>
            <i aria-hidden="true">{hasMore ? '›' : isOn ? '✓' : ''}</i>
          </button>
        </div>
      ))}
    </div>
  );
}
