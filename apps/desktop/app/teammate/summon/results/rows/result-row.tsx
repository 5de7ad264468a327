// One found file in the panel's list.
import { Archive, AudioLines, File, FileText, Film, Image, Presentation, Sheet } from 'lucide-react';
import type { ReactNode } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import '../../../../core/kit/controls/controls.css';
import { relTimeShort } from '../../../../core/words/dates.ts';
import './result-row.css';
import { whenPointed } from '../../panel/list/pointed.ts';

export interface ResultRowProps {
  row: FindRow;
  id: string;
  locale: string;
  isChosen: boolean;
  onChoose(): void;
  onOpen(): void;
  /** Somebody stands in the input line who could have it. */
  send?: { label: string; onSend(): void };
}

const ICONS: Readonly<Record<string, typeof File>> = {
  image: Image,
  video: Film,
  audio: AudioLines,
  sheet: Sheet,
  slides: Presentation,
  archive: Archive,
  pdf: FileText,
  doc: FileText,
  text: FileText,
};

export function ResultRow({ row, id, locale, isChosen, onChoose, onOpen, send }: ResultRowProps): ReactNode {
  const { ref, name, folder, kind = '', modifiedAt, shotAt } = row;
  const Icon = ICONS[kind] ?? File;
  const when = Date.parse(shotAt ?? modifiedAt ?? '');
  return (
    <div
      id={id}
      className="sm-row"
      role="option"
      tabIndex={-1}
      aria-selected={isChosen}
      data-ref={ref}
      data-kind={kind}
      // A press that moves the list takes no letters from the input line.
      onMouseDown={(event) => event.preventDefault()}
      onMouseMove={isChosen ? undefined : whenPointed(onChoose)}
      onClick={onOpen}
    >
      <span className="sm-row-face">
        <Icon size={20} strokeWidth={1.75} aria-hidden="true" />
      </span>
      <span className="sm-row-text">
        <strong dir="auto">{name}</strong>
        <small>
          <bdi>{folder}</bdi>
        </small>
      </span>
      <time>{relTimeShort(when, locale)}</time>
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
