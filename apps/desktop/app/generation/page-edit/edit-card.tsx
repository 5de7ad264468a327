// Above the bar: what Vyr is doing with the page, how long it will take, and what has come of it.
import { Square, X } from 'lucide-react';
import type { ReactNode } from 'react';
import type { EditCounts } from '#shared/page/making/page-edit-job.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { AiMark } from '../../core/kit/marks/ai-mark.tsx';
import { useNow } from '../../core/kit/use-now.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { formatEtaShort } from '../status/clocks.ts';
import type { ShownEdit } from './edit-run.ts';
import { Check } from './scan.tsx';
import { progressOf, remainingOf, stepsFor } from './steps.ts';
import './page-edit.css';

export interface PageEditCardProps {
  edit: ShownEdit;
  onStop(): void;
  onClose(): void;
  /** Opens the page's earlier versions, where it has any. */
  onHistory?(): void;
}

/**
 * Only `queued` and `running` show the steps and a stop button. Any other status gets a single
 * line from `wordsFor` and a close button, so a status added later counts as ended here until it
 * is listed in `isRunning`.
 */
export function PageEditCard({ edit, onStop, onClose, onHistory }: PageEditCardProps): ReactNode {
  const { t } = useTranslation();
  const { view, prompt, slide } = edit;
  const isRunning = view.status === 'queued' || view.status === 'running';
  return (
    <section
      className="pet-card"
      data-status={view.status}
      data-testid="page-edit-card"
      data-lx-floats="page-edit"
      aria-label={t('pageEdit.title')}
    >
      <AiMark size={18} tone="brand" state={isRunning ? 'working' : 'idle'} />
      <div className="pet-words">
        <p className="pet-prompt" title={prompt}>
          {prompt}
        </p>
        {isRunning ? (
          <>
            {slide !== undefined && <p>{t('pageEdit.slideOnly', { slide })}</p>}
            <Progress edit={edit} />
          </>
        ) : (
          <p role="status">{wordsFor(edit, t)}</p>
        )}
      </div>
      {view.status === 'done' && view.edits > 0 && onHistory && (
        <Button onClick={onHistory}>{t('pageEdit.history')}</Button>
      )}
      {isRunning ? (
        <IconButton label={t('pageEdit.stop')} testId="page-edit-stop" onClick={onStop}>
          <Square size={12} fill="currentColor" aria-hidden="true" />
        </IconButton>
      ) : (
        <IconButton label={t('common.close')} onClick={onClose}>
          <X size={16} aria-hidden="true" />
        </IconButton>
      )}
    </section>
  );
}

/**
 * Both the time left and the bar are reckoned from the same `now`, so the two can't contradict
 * each other within one render.
 */
function Progress({ edit: { view, sawLookup } }: { edit: ShownEdit }): ReactNode {
  const { t } = useTranslation();
  const now = useNow();
  // The kind `none` leaves the item out and `left` carries milliseconds, so 90000 goes to
  // `formatEtaShort` as 90. Any other kind is itself the end of a text key.
  const left = remainingOf(view, now);
  return (
    <>
      <ol className="pet-steps">
        {stepsFor(view, sawLookup).map(({ key, state }) => (
          <li key={key} data-state={state} aria-current={state === 'active' ? 'step' : undefined}>
            {state === 'done' && <Check />}
            {t(`pageEdit.step.${key}`)}
          </li>
        ))}
        {left.kind !== 'none' && (
          <li className="pet-left">
            {left.kind === 'left'
              ? t('pageEdit.left.about', { time: formatEtaShort(left.ms / 1000) })
              : t(`pageEdit.left.${left.kind}`)}
          </li>
        )}
      </ol>
      <progress value={progressOf(view, now)} aria-label={t('aiStatus.progress')} />
    </>
  );
}

/**
 * Codes that have a text of their own. `wordsFor` shows the text of `failed` for a code that isn't
 * listed, so a new code needs both an entry here and its words.
 */
const ERRORS = [
  ...['busy', 'cancelled', 'cut', 'damaged', 'device', 'empty', 'failed', 'gone', 'no_match', 'not_saved'],
  ...['outside', 'page', 'too_large', 'unavailable', 'unreadable', 'unsaved'],
];
/**
 * The order here is the order in which the counts are read out after the words for done.
 */
const COUNTS: readonly (keyof EditCounts)[] = [
  'updatedPlaces',
  'recalculatedCells',
  'translated',
  'linkFailed',
];

/**
 * The order of the checks matters: each one narrows `view`, and the counts are read only once it
 * is known to be done.
 */
function wordsFor({ view, landing, slide }: ShownEdit, t: Translate): string {
  if (view.status === 'stopped') return t('pageEdit.stopped');
  if (view.status === 'failed') {
    return t(`pageEdit.error.${ERRORS.includes(view.error) ? view.error : 'failed'}`);
  }
  if (view.status !== 'done') return '';
  // Without an edit there is nothing to count, so the job's note stands alone; an empty or absent
  // note falls back to the general words.
  if (view.edits === 0) return view.note || t('pageEdit.nothing');
  if (landing === 'outvoted') return t('pageEdit.outvoted');
  // A count of zero or an absent one gives an empty list, which `flatMap` drops. With
  // `updatedPlaces` 1 and `translated` 3 the keys are `pageEdit.updatedPlaces_one` and
  // `pageEdit.translated_other`.
  const counts = COUNTS.flatMap((name) => {
    const count = view[name];
    return count ? t(`pageEdit.${name}_${count === 1 ? 'one' : 'other'}`, { count }) : [];
  });
  return [slide === undefined ? t('pageEdit.done') : t('pageEdit.doneSlide', { slide }), ...counts].join(' ');
}
