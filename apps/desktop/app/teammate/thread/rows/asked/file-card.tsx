// One file that came, or is about to: what it is, and what can be done with it.
import { type ReactNode, useId } from 'react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { formatBytes } from '#shared/teammate/words/format-bytes.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import type { FileSlot } from '../../../model/model-state.ts';
import type { ThreadEnv } from '../../thread-env.ts';
import { ProgressBar } from '../../transfers/progress-bar.tsx';
import { ReceiveProblemLine } from '../../transfers/transfer-lines.tsx';
import type { ArrivalItem } from '../../view-model/thread.ts';
import { errorLine } from './error-line.ts';
import { FileFace } from './file-face.tsx';
import { noteSeen } from './seen.ts';
import { systemViewer } from './use-look.ts';
import { useSave } from './use-save.ts';

export interface FileCardProps {
  env: ThreadEnv;
  item: ArrivalItem;
  /** Null until it is here. */
  file: ReceivedFile | null;
  /** Until then: on its way, or why it can't be had. Absent for a large one that nobody has fetched yet. */
  slot?: FileSlot;
  /** What else can be done with it. */
  children?: ReactNode;
}

/**
 * Reasons that are about room. They get a line that also says how many bytes are needed; other
 * reasons get their words from errorLine. Together with 'download' they are the ones that offer
 * another try.
 */
const NO_ROOM: Readonly<Record<string, string>> = {
  'too-big': 'browser-cant-hold',
  RECEIVER_DISK_FULL: 'no-room',
};

/**
 * `data-slot` is 'ready' with a file, the slot's own state without one, and 'waits' with neither.
 * Save is left out after an error and once the computer's viewer can open the file, and it is
 * disabled while the file is being received.
 */
export function FileCard({ env, item, file, slot: before, children }: FileCardProps): ReactNode {
  // A file that is here wins over its slot, so no old error or progress can stand beside it.
  const slot = file ? undefined : before;
  const { t, locale } = env;
  const { ask, target, from } = item;
  const { save, isBusy } = useSave(env, item);
  // Ties the name in the label to the button inside FileFace, so a press on the name looks at the
  // file, too.
  const lookId = useId();
  const header = slot?.state === 'receiving' ? slot.header : undefined;
  const known = file ?? header ?? { name: '', type: '' };
  // `||` and not `??`, as an empty name has to fall through as well: a nameless answer to "the
  // lease" is called "the lease", and a gift without text gets the general word.
  const name = known.name || ask.text || t('teammate.file.aFile');
  const size = file?.sizeBytes ?? target.delivery?.sizeBytes ?? 0;
  const reason = slot?.state === 'error' ? slot.reason : null;
  // A held file doesn't count as saved even if it has a path, so it keeps its Save button.
  const isSaved = Boolean(file?.savedPath && !file.isHeld);
  // Stays null on a host without a viewer, also for a saved file. Save is then still offered.
  const open = isSaved ? systemViewer(env, file) : null;
  const { host } = env;
  // May pass null, when the file isn't here yet. Save, the second try and the peek share this one
  // way.
  const saveIt = (): void => void save(file);
  return (
    <div className="tt-card" data-slot={file ? 'ready' : (slot?.state ?? 'waits')}>
      <FileFace
        env={env}
        file={file}
        kind={{ name, type: known.type }}
        from={t('teammate.file.from', { name: target.ownerName })}
        ask={ask}
        lookId={lookId}
        onLook={() => noteSeen(target.id)}
        onSave={saveIt}
      />
      <div className="tt-card-words">
        <strong>
          <label htmlFor={lookId}>
            <bdi>{name}</bdi>
          </label>
        </strong>
        <span className="tt-quiet">
          {[
            from && t('teammate.file.from', { name: from }),
            formatBytes(size, locale),
            isSaved && t('teammate.file.inDownloads'),
          ]
            .filter(Boolean)
            .join(' · ')}
        </span>
        {slot?.state === 'receiving' && <ProgressBar label={t('teammate.file.opening')} fraction={null} />}
        {reason &&
          (NO_ROOM[reason] ? (
            <ReceiveProblemLine env={env} problem={{ reason: NO_ROOM[reason], needBytes: size }} />
          ) : (
            <span className="tt-failed">{errorLine(env, reason, target.ownerName)}</span>
          ))}
        <div className="tt-card-acts">
          {open && (
            <Button look="outline" onClick={open}>
              {t('teammate.file.open')}
            </Button>
          )}
          {file?.canOpen && !isSaved && host.open && (
            <Button look="outline" onClick={() => void host.open!(file)}>
              {t('teammate.file.open')}
            </Button>
          )}
          {!reason && !open && (
            <Button look="outline" busy={isBusy} disabled={slot?.state === 'receiving'} onClick={saveIt}>
              {t('teammate.thread.save')}
            </Button>
          )}
          {(reason === 'download' || (reason && NO_ROOM[reason])) && (
            <Button look="outline" busy={isBusy} onClick={saveIt}>
              {t('teammate.file.again')}
            </Button>
          )}
          {children}
        </div>
      </div>
    </div>
  );
}
