// One file in the list of a dock. Pressing it anywhere picks it, but for what opens the file or its folder.
import { type ReactNode, useId } from 'react';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { CheckLine } from '../../answers/check-line.tsx';
import type { ThreadEnv } from '../../thread-env.ts';
import './option-row.css';
import { onRowKey } from './row-keys.ts';
import { RowTile } from './row-tile.tsx';
import { WhereLine } from './where-line.tsx';

/**
 * A row keeps no choice of its own: it draws what `isPicked`, `isStop` and `isBusy` tell it, and
 * reports a press through `onPick`.
 */
export interface OptionRowProps {
  row: OfferCandidate;
  env: ThreadEnv;
  title: string;
  /** Why it is offered. */
  why?: string;
  askText: string;
  /** "checkbox" where several can go. */
  role: 'radio' | 'checkbox';
  isPicked: boolean;
  /** The keyboard reaches the list here. */
  isStop: boolean;
  isBusy: boolean;
  showsFaces?: boolean;
  /**
   * Runs on a click, Space or Enter. In a radio list it also runs when an arrow key moves to this
   * row, because `onRowKey` clicks the radio it has just focused.
   */
  onPick(): void;
}

/**
 * The role and both handlers sit on the inner element with the title. The view button in the tile
 * and the folder chip in the where line lie beside it, so a press on them doesn't bubble into
 * `pick`.
 */
export function OptionRow(props: OptionRowProps): ReactNode {
  const { row, env, title, why, askText, role, isPicked, isStop, isBusy, showsFaces, onPick } = props;
  const moreId = useId();
  // Clicks and keys both come through here, since `aria-disabled` on a div only announces the
  // state and blocks no event.
  const pick = (): void => {
    if (!isBusy) onPick();
  };
  // A missing list and an empty one both mean no private mark.
  const isPrivate = Boolean(row.sensitive?.length);
  return (
    <div className="tt-option" data-chosen={isPicked || undefined}>
      <RowTile row={row} title={title} env={env} askText={askText} showsFaces={showsFaces} />
      <div className="tt-option-words">
        <div
          className="tt-option-pick"
          role={role}
          aria-checked={isPicked}
          aria-disabled={isBusy || undefined}
          aria-describedby={moreId}
          tabIndex={isStop ? 0 : -1}
          data-testid="teammate-option"
          data-ref={row.ref}
          onClick={pick}
          onKeyDown={(event) => onRowKey(event, pick)}
        >
          <strong dir="auto">{title}</strong>
          {isPrivate && <span className="tt-private">{env.t('teammate.thread.looksPrivate')}</span>}
        </div>
        <div id={moreId} className="tt-option-more">
          <WhereLine row={row} parts={[row.name, row.folder ?? ''].filter(Boolean)} env={env} />
          {why && <span dir="auto">{why}</span>}
          <CheckLine row={row} />
        </div>
      </div>
      <span className="tt-option-mark" data-role={role} aria-hidden="true" />
    </div>
  );
}
