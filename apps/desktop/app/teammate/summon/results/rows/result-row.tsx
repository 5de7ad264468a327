// One found file in the panel's list.
import { Pin } from 'lucide-react';
import type { MouseEvent, ReactNode } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import '../../../../core/kit/controls/controls.css';
import type { Translate } from '../../../../core/words/translate.ts';
import { whenPointed } from '../../panel/list/pointed.ts';
import { Marked } from '../../words/marked.tsx';
import './result-row.css';
import { RowFace } from './row-face.tsx';
import { WhyWords } from './why-words.tsx';

export interface ResultRowProps {
  t: Translate;
  row: FindRow;
  id: string;
  mine: MineHost | undefined;
  /** What was searched for: its words are marked. */
  ask: string;
  isChosen: boolean;
  /** One of several that the person has picked. */
  isPicked?: boolean;
  /** It stands on the first page. */
  isPinned?: boolean;
  onChoose(): void;
  onPress(event: MouseEvent): void;
  onMenu?(event: MouseEvent): void;
  /** A press may become a drag out of the window. */
  onGrab?: (() => void) | undefined;
  /** Somebody stands in the input line who could have it. */
  send?: { label: string; onSend(): void };
}

export function ResultRow(props: ResultRowProps): ReactNode {
  const { t, row, id, mine, ask, isChosen, isPicked, isPinned, onChoose, onPress, onMenu, onGrab, send } =
    props;
  const { ref, name, kind } = row;
  return (
    <div
      id={id}
      className="sm-row"
      role="option"
      tabIndex={-1}
      aria-selected={isPicked ?? isChosen}
      data-chosen={isChosen || undefined}
      data-ref={ref}
      data-kind={kind}
      draggable={onGrab !== undefined}
      // A press that moves the list takes no letters from the input line.
      onMouseDown={(event) => (onGrab && event.button === 0 ? onGrab() : event.preventDefault())}
      onMouseMove={isChosen ? undefined : whenPointed(onChoose)}
      onClick={onPress}
      onContextMenu={onMenu}
    >
      <RowFace row={row} mine={mine} />
      <span className="sm-row-text">
        <strong dir="auto">
          <Marked line={name} ask={ask} />
          {isPinned && <Pin size={13} role="img" aria-label={t('teammate.w3.finds.pinned')} />}
        </strong>
        <small dir="auto">
          <WhyWords row={row} ask={ask} />
        </small>
      </span>
      {send && (
        // By key, the chosen file is sent from below the list.
        <span
          className="ds-button sm-row-send"
          data-look="outline"
          aria-hidden="true"
          onClick={(event) => {
            event.stopPropagation();
            send.onSend();
          }}
        >
          {send.label}
        </span>
      )}
    </div>
  );
}
