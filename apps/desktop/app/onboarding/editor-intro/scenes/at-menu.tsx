// The menu that "@" opens on an empty line, as the scenes show it.
import type { ReactNode, Ref } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import { frameWord } from '../../scenes/frame-words.ts';
import type { Flow } from './flow.ts';
import { KindIcon } from './icons.tsx';
import { type Make, ROW_ICON, ROWS_OPEN } from './words.ts';

export interface AtMenuProps {
  t: Translate;
  make: Make;
  flow: Flow;
  /** It opens over the line. */
  above: boolean;
  menuRef: Ref<HTMLDivElement>;
  /** The row that is taken. */
  rowRef: Ref<HTMLDivElement>;
}

/**
 * Stays in the document while the menu is closed; only data-on changes, and `|| undefined` drops
 * the attribute when it is false.
 */
export function AtMenu({ t, make, flow, above, menuRef, rowRef }: AtMenuProps): ReactNode {
  const { filtered, hover, menuOn, pressRow } = flow;
  // The filtered rows win over the place of the menu. Before that, a menu above the line lists
  // just the first three of ROWS_OPEN.
  const rows = filtered ? make.rows : above ? ROWS_OPEN.slice(0, 3) : ROWS_OPEN;
  // The first row is marked until the pointer reaches the target in the filtered list, and the
  // mark then moves there.
  const active = filtered && hover ? make.target : rows[0];
  return (
    <div ref={menuRef} className="ei-menu" data-on={menuOn || undefined} data-above={above || undefined}>
      <p>{frameWord(t, 'toolDialogs.insertMenu.create')}</p>
      {rows.map((row) => {
        const label = frameWord(t, `toolDialogs.insertMenu.${row}`);
        // Before the list is filtered no row counts as the target, so rowRef has no element to
        // point at, even if the target's row is already listed.
        const isTarget = filtered && row === make.target;
        return (
          <div
            key={row}
            ref={isTarget ? rowRef : undefined}
            className="ei-row"
            data-active={row === active || undefined}
            data-pressed={(isTarget && pressRow) || undefined}
          >
            <span className="ei-tile">
              <KindIcon icon={ROW_ICON[row]} />
            </span>
            <span>
              {isTarget ? <b>{label}</b> : label}
              {isTarget && <small>{make.about}</small>}
            </span>
          </div>
        );
      })}
    </div>
  );
}
