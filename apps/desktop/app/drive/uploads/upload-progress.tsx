// How uploads get on: a line that says it, a bar, and by name what could not be sent.

import { CircleAlert, CircleCheck, CloudOff, Upload } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { sendWindowEvent, UPLOAD_WAKE_EVENT } from '../../core/window-events.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { readableUploadError } from './upload-errors.ts';
import type { UploadJob } from './upload-jobs.ts';
import type { UploadSummary } from './upload-summary.ts';
import './uploads.css';

interface UploadProgressProps {
  summary: UploadSummary;
  children?: ReactNode;
}

/** More names than these say nothing more. */
const MOST_SHOWN = 100;

/** `children` are buttons beside the line. */
export function UploadProgress({ summary, children }: UploadProgressProps): ReactNode {
  const { t } = useTranslation();
  const { current, failed, stopped, isOver, percent } = summary;
  // Only the job in hand can be waiting for the line: `summaryOf` leaves pending jobs out of
  // `current`, and once all is over there is none, hence the `?.`.
  const isWaiting = current?.status === 'reconnecting';
  // A stopped file counts against it just as a failed one does: three sent and one stopped get the
  // look `failed`, though `stateText` then speaks of stopping.
  const isAllDone = isOver && failed.length + stopped.length === 0;
  // Waiting has to be asked first. A reconnecting job also leaves `isOver` false, so the other way
  // round a lost connection would show as sending.
  const Icon = isWaiting ? CloudOff : !isOver ? Upload : isAllDone ? CircleCheck : CircleAlert;
  // Asks the same questions in the same order as `Icon`; a new state has to go into both, or sign
  // and look disagree.
  const look = isWaiting ? 'waiting' : !isOver ? 'sending' : isAllDone ? 'done' : 'failed';
  return (
    <div className="up-progress" data-look={look}>
      <div className="up-state">
        <Icon size={18} aria-hidden="true" />
        <p role="status">{stateText(summary, t)}</p>
        {isWaiting && (
          <Button look="plain" testId="uploads-now" onClick={() => sendWindowEvent(UPLOAD_WAKE_EVENT)}>
            {t('upload.tryNow')}
          </Button>
        )}
        {children}
      </div>
      {!isOver && (
        <>
          <div
            className="up-bar"
            role="progressbar"
            aria-label={t('upload.progress')}
            aria-valuenow={percent}
            aria-valuemin={0}
            aria-valuemax={100}
          >
            <i style={{ transform: `scaleX(${percent / 100})` }} />
          </div>
          <p className="up-current" title={current?.file.name}>
            {isWaiting ? t('upload.waitingHint') : current?.file.name}
          </p>
        </>
      )}
      {failed.length > 0 && (
        <ul className="up-failed" aria-label={t('upload.notSent')}>
          {failed.slice(0, MOST_SHOWN).map((job) => (
            <li key={job.id}>
              <b title={nameOf(job)}>{nameOf(job)}</b>
              <span>{reasonOf(job, t)}</span>
            </li>
          ))}
          {failed.length > MOST_SHOWN && <li>{t('upload.more', { count: failed.length - MOST_SHOWN })}</li>}
        </ul>
      )}
    </div>
  );
}

/** A refusal without words has only its number. */
function reasonOf({ error }: UploadJob, t: Translate): string {
  const reason = readableUploadError(error);
  // Anchored at both ends, so a bare `HTTP 503` gives way to general words, while a reason with
  // any text of its own is shown as it is.
  return /^HTTP \d+$/.test(reason) ? t('upload.refused') : reason;
}

/** Inside an uploaded folder, the path below it: many files are called the same. */
function nameOf({ file, destPath, intendedFolderPath }: UploadJob): string {
  // The added slash keeps `ws/Fairs` from passing as below `ws/Fair`. A file directly in the
  // folder isn't below it either and shows its bare name.
  const isBelow = intendedFolderPath && destPath.startsWith(`${intendedFolderPath}/`);
  // With `ws/Fair` intended and `ws/Fair/maps` as destination, the slice starts at 8, after the
  // slash, and gives `maps/a.txt`.
  return isBelow ? `${destPath.slice(intendedFolderPath.length + 1)}/${file.name}` : file.name;
}

function stateText({ total, done, current, failed, stopped, isOver }: UploadSummary, t: Translate): string {
  if (current?.status === 'reconnecting') return t('upload.waiting');
  // Failed files count as dealt with: two done and one failed of five make the next one number 4
  // of 5.
  if (!isOver) return t('upload.sending', { current: Math.min(done + failed.length + 1, total), total });
  // Failures go before stops: where there are both, the line tells of the failures alone.
  if (failed.length > 0)
    return t(failed.length === 1 ? 'upload.failedOne' : 'upload.failedMany', { count: failed.length });
  if (stopped.length > 0) return t('upload.stopped', { done, total });
  return t(done === 1 ? 'upload.doneOne' : 'upload.doneMany', { count: done });
}
