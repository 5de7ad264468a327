// One found file in the thread: pressed, it opens; its folder and whoever is to get it are a press away.
import { Send } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import type { ThreadEnv } from '../../thread/thread-env.ts';
import { FolderChip } from '../answers/chips.tsx';
import { Marked } from '../words/marked.tsx';
import { whyDate, whyLine, withoutMarked } from '../words/why-line.ts';
import { PeoplePicker } from './people-picker.tsx';
import type { PickerData } from './picker-data.ts';
import { MineAvLine, MineThumb } from './row-looks.tsx';
import { SendLine } from './send-line.tsx';
import type { MineActs } from './use-mine-acts.ts';

export interface SearchRowProps {
  env: ThreadEnv;
  row: FindRow;
  /** What was searched for. */
  ask: string;
  acts: MineActs;
  canSend: boolean;
  picker: PickerData | null;
  /** Whom the search names. */
  named: string | null;
}

/**
 * The acts are shared by the whole list, so each row picks out its own part by ref: its press, its
 * question, its picker and whether it was held back.
 */
export function SearchRow({ env, row, ask, acts, canSend, picker, named }: SearchRowProps): ReactNode {
  const { t, locale, host } = env;
  // The row must be rendered only where the host has mine; nothing here checks it.
  const mine = host.mine!;
  const { ref, name, av } = row;
  const [isNone, setNone] = useState(false);
  const { sends, confirming, picking, heldBack } = acts;
  // Null means that nothing was sent from this row, or that it was cleared since. If a question is
  // open as well, SendLine shows the question and not this press.
  const press = sends.byRef.get(ref) ?? null;
  // Its n goes into the key of SendLine, so question 2 mounts afresh after question 1 and a first
  // press on the old question doesn't carry over to the new one.
  const asked = confirming?.ref === ref ? confirming : null;

  // Sits on the list item, so it catches keys that bubble up from whichever button of the row has
  // the focus.
  function onKeyDown(event: KeyboardEvent): void {
    const { key, metaKey, ctrlKey, altKey, target } = event;
    // Lowercasing lets S work with Shift or Caps Lock, while combinations such as Ctrl+S are left
    // to whoever else handles them.
    if (!canSend || key.toLowerCase() !== 's' || metaKey || ctrlKey || altKey) return;
    // A letter typed into a text field within the row has no button around it, so it stays text
    // and starts no sending.
    if (!(target instanceof HTMLElement) || !target.closest('button')) return;
    event.preventDefault();
    // The true marks the question as opened by a letter: SendLine then focuses its own line and
    // not the primary button.
    acts.sendTo(row, true);
  }

  return (
    <li data-ref={ref} onKeyDown={onKeyDown}>
      <div className="ms-row">
        <button type="button" className="ms-open" onClick={() => void acts.open(row)}>
          <MineThumb mine={mine} row={row} isNone={isNone} onNone={setNone} />
          <span className="sm-row-text">
            <strong dir="auto">
              <Marked line={name} ask={ask} />
            </strong>
            <small dir="auto">
              <Marked
                line={whyLine(t, locale, withoutMarked(row, ask))}
                ask={ask}
                date={whyDate(locale, row)}
              />
            </small>
            {av && <MineAvLine t={t} locale={locale} av={av} />}
          </span>
        </button>
        <FolderChip
          row={row}
          size="s"
          actions={{
            // The row's main button already opens the file, so the chip's file action does
            // nothing.
            file: () => {},
            // Reveals the file where the host can, else puts the folder's name in the search box;
            // the result is dropped, as nothing here depends on it.
            folder: (of, folder) => void acts.folder(of, folder),
            canReveal: mine.revealable === true,
          }}
        />
        {canSend && (
          <IconButton
            label={t('teammate.mine.send.to', { name })}
            data-act="send"
            aria-keyshortcuts="S"
            onClick={() => acts.sendTo(row)}
          >
            <Send size={16} />
          </IconButton>
        )}
      </div>
      {picking === ref && (
        <PeoplePicker
          t={t}
          picker={picker}
          typed={named}
          onPick={(to) => acts.pickPerson(ref, to)}
          onBack={() => acts.back(ref)}
        />
      )}
      {(press || asked) && (
        <SendLine
          key={asked ? `ask ${asked.n}` : press!.id}
          t={t}
          row={row}
          to={asked?.to ?? null}
          isByLetter={asked?.isByLetter}
          press={press}
          people={env.tm.state.people}
          isHeldBack={heldBack.has(ref)}
          onSend={(confirmed) => void acts.send(row, confirmed)}
          onBack={() => acts.back(ref)}
          onUndo={() => void acts.undo(ref)}
          onStop={() => sends.stop(ref)}
          onRetry={() => acts.retry(ref)}
          onNotPrivate={acts.notPrivate && (() => acts.notPrivate!(ref))}
          onNextTeam={acts.nextTeam}
        />
      )}
    </li>
  );
}
