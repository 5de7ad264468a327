// The datasets that the person can use: they are opened, renamed, shared with others and deleted here.

import { CalendarClock, Database, FolderOpen, Pencil, Plus, Trash2, Users } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { pageName } from '#shared/exports/export-name.ts';
import { keyOf } from '#shared/frame/key-of.ts';
import type { DatasetSummary } from '#shared/responses/dataset-summary.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { QuietDialog, QuietPrimary, quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { EmptyState } from '../../core/kit/figures/figures.tsx';
import { ask } from '../../core/service/ask.ts';
import { errText, statusOf } from '../../core/service/network-error.ts';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { failureWords, isRefused } from '../../publishing/booking/requests.ts';
import { bookingViewWords } from '../../publishing/booking/view-words.ts';
import { DatasetCreator, type DatasetPlace } from './dataset-creator.tsx';
import { DatasetMembersModal } from './dataset-members-modal.tsx';
import './datasets.css';
import { useIsShown } from '../../core/service/use-is-shown.ts';
import { useProblem } from '../../core/service/use-problem.ts';

export interface DatasetOverlayProps {
  /** Where a new one goes; without a place none can be made. */
  place: DatasetPlace | null;
  /**
   * Without it the rows can't be opened: their buttons are disabled and the folder icon is left
   * out. Renaming, sharing and deleting still work.
   */
  onOpenPage?(pageId: string): Promise<void>;
  onClose(): void;
}

/**
 * Given to each request here. The failures are worded and shown by this component itself.
 */
const ONCE = { noRetry: true, silent: true };

/**
 * Lists the datasets and reloads them from the service after a rename, a deletion, a creation or a
 * booking's view, rather than editing the list locally. The creator and the members dialog are
 * opened on top of it, each by its own state.
 */
export function DatasetOverlay({ place, onOpenPage, onClose }: DatasetOverlayProps): ReactNode {
  const { t, locale } = useTranslation();
  // Null means not loaded yet and shows the spinner; an empty list means the loading has ended.
  const [datasets, setDatasets] = useState<readonly DatasetSummary[] | null>(null);
  const [error, setError] = useProblem();
  const isShown = useIsShown();
  // The id of the row being worked on. Any value blocks further actions through act, but just the
  // matching row is marked as busy.
  const [busyId, setBusyId] = useState<string | null>(null);
  // Holds the draft name with its row's id, so one row at most is in naming mode. Starting on
  // another row discards the earlier draft.
  const [renaming, setRenaming] = useState<{ id: string; name: string } | null>(null);
  // The row whose delete question is open. Asking about another row moves the question there.
  const [deleting, setDeleting] = useState<string | null>(null);
  const [isCreating, setCreating] = useState(false);
  // Keeps the dataset as it was when clicked, so a reload of the list doesn't close the members
  // dialog or change its title.
  const [sharing, setSharing] = useState<DatasetSummary | null>(null);

  // The texts change with the language only.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `t` is a new function at each render.
  const load = useCallback(async (): Promise<void> => {
    setError('');
    try {
      const list = await ask('GET /datasets', {}, ONCE);
      // An answer that isn't a list counts as no datasets, because the rendering below calls map
      // on it.
      setDatasets(Array.isArray(list) ? list : []);
    } catch (failure) {
      // The overlay may have been closed while the request ran; its failure then matters to
      // nobody.
      if (!isShown()) return;
      // A failed reload keeps the rows already shown. A failed first load turns null into an empty
      // list, which ends the spinner, and the message for an empty list stays hidden as long as
      // there is an error.
      setDatasets((last) => last ?? []);
      if (statusOf(failure) === 403) setError(t('datasetOverlay.forbidden'));
      else if (isRefused(failure)) setError(t('datasetOverlay.errLoadStatus', { status: failure.status }));
      else setError(errText(failure, t('datasetOverlay.errLoad')));
    }
  }, []);
  // The void matters: an effect may return a cleanup function or nothing, not a promise.
  useEffect(() => void load(), [load]);

  // Shared course of renaming, opening a booking and deleting: mark the row, run the steps, word a
  // failure by its key, free the row. The steps in run stop at the first failure, so whatever
  // follows a refused request is skipped.
  const act = async (id: string, key: 'errRename' | 'errOpen' | 'errDelete', run: () => Promise<void>) => {
    // Enter in the name field gets past the disabled buttons, so the check is needed here too.
    if (busyId) return;
    setError('');
    setBusyId(id);
    try {
      await run();
    } catch (failure) {
      setError(failureWords(failure, t, `datasetOverlay.${key}Status`, `datasetOverlay.${key}`));
    }
    // Reached after success and failure alike, since the catch above doesn't rethrow.
    setBusyId(null);
  };
  const rename = async (): Promise<void> => {
    // The draft is trimmed: " Praise " is sent as "Praise". A name of spaces sends nothing and
    // leaves the field open.
    const name = renaming?.name.trim();
    if (!renaming || !name) return;
    await act(renaming.id, 'errRename', async () => {
      await ask('PATCH /datasets/:dataset', { dataset: renaming.id }, { body: { name }, ...ONCE });
      // Comes after the request, so a refused name stays in the field and can be corrected.
      setRenaming(null);
      await load();
    });
  };
  const open = async (dataset: DatasetSummary): Promise<void> => {
    if (!onOpenPage) return;
    const { id, name, kind, workspaceId, rawViewPageId } = dataset;
    setError('');
    // Other kinds carry the page's id in the summary and need no request. When it is empty or
    // absent, a message names the dataset instead.
    if (kind !== 'booking') {
      if (rawViewPageId) await onOpenPage(rawViewPageId);
      else setError(t('datasetOverlay.noView', { name }));
      return;
    }
    // A booking's page is asked for at each opening, whatever the summary says, because the
    // service makes it if need be. The row is busy until the page has opened.
    await act(id, 'errOpen', async () => {
      const route = 'POST /workspaces/:workspace/booking-datasets/:dataset/ensure-view';
      const body = bookingViewWords();
      const view = await ask(route, { workspace: workspaceId ?? '', dataset: id }, { ...ONCE, body });
      // Takes pageId first and falls back to rawViewPageId. An empty text counts as absent, as the
      // test is for a truthy value.
      const pageId = view?.pageId || view?.rawViewPageId;
      // Ends the steps without throwing, so this message stays and act still frees the row.
      if (!pageId) return setError(t('datasetOverlay.noPageId'));
      // Not awaited, so that refreshing the list doesn't delay the opening.
      void load();
      await onOpenPage(pageId);
    });
  };
  // Called from the confirming button, not from the bin icon, which merely opens the question. If
  // the service refuses, the question stays open beside the message.
  const remove = (dataset: DatasetSummary) =>
    act(dataset.id, 'errDelete', async () => {
      await ask('DELETE /datasets/:dataset', { dataset: dataset.id }, ONCE);
      setDeleting(null);
      await load();
    });

  // An absent count and a count of zero differ: without a count the kind is named, with "data" for
  // all but bookings, while 0 gives the rows_other text. A count of 1 takes rows_one, and 1200
  // takes rows_other with the number formatted for the locale.
  const countOf = (rows: number | undefined, kind: string | undefined): string =>
    rows === undefined
      ? t(`datasetOverlay.kind.${kind === 'booking' ? 'booking' : 'data'}`)
      : t(`datasetOverlay.rows_${rows === 1 ? 'one' : 'other'}`, { count: formatNumber(rows, locale) });

  // Draws a row either as a name field or as the full set of buttons. While its name is edited, a
  // row can't be opened, shared or deleted.
  const row = (dataset: DatasetSummary): ReactNode => {
    const { id, name, kind, _count, sourcePage } = dataset;
    const rows = _count?.rows;
    const Icon = kind === 'booking' ? CalendarClock : Database;
    const isBusy = busyId === id;
    if (renaming?.id === id) {
      return (
        <li key={id}>
          <input
            className={quietInputClass}
            aria-label={t('datasetOverlay.newName')}
            dir="auto"
            // biome-ignore lint/a11y/noAutofocus: the person has just asked to write here.
            autoFocus
            value={renaming.name}
            onChange={({ target }) => setRenaming({ id, name: target.value })}
            onKeyDown={(event) => {
              // Other keys go on to the field as usual. Enter has to be caught here because the
              // input stands in no form that would submit it.
              if (keyOf(event) !== 'Enter') return;
              event.preventDefault();
              void rename();
            }}
          />
          <Button onClick={() => setRenaming(null)}>{t('common.cancel')}</Button>
          <Button look="primary" busy={isBusy} onClick={() => void rename()}>
            {t('common.save')}
          </Button>
        </li>
      );
    }
    return (
      <li key={id} aria-busy={isBusy || undefined}>
        <button
          type="button"
          className="dso-open"
          disabled={!onOpenPage || busyId !== null}
          onClick={() => void open(dataset)}
        >
          <Icon size={18} aria-hidden="true" />
          <span>
            <b dir="auto">{name}</b>
            <small>
              {[countOf(rows, kind), sourcePage && pageName(sourcePage.filePath)].filter(Boolean).join(' · ')}
            </small>
          </span>
          {onOpenPage && <FolderOpen size={16} aria-hidden="true" />}
        </button>
        <IconButton
          label={t('datasetOverlay.rename', { name })}
          disabled={busyId !== null}
          onClick={() => setRenaming({ id, name })}
        >
          <Pencil size={16} />
        </IconButton>
        <IconButton label={t('datasetOverlay.members', { name })} onClick={() => setSharing(dataset)}>
          <Users size={16} />
        </IconButton>
        <IconButton
          label={t('datasetOverlay.delete', { name })}
          disabled={busyId !== null}
          aria-expanded={deleting === id}
          onClick={() => setDeleting(id)}
        >
          <Trash2 size={16} />
        </IconButton>
        {deleting === id && (
          <div className="dso-question" role="group" aria-label={t('datasetOverlay.delete', { name })}>
            <p>{t('datasetOverlay.deleteQuestion', { name })}</p>
            <Button onClick={() => setDeleting(null)}>{t('common.cancel')}</Button>
            <Button look="danger" busy={isBusy} onClick={() => void remove(dataset)}>
              {t('datasetOverlay.deleteConfirm')}
            </Button>
          </div>
        )}
      </li>
    );
  };

  // The two further dialogs are siblings of the list's dialog, not children, so closing one of
  // them returns to the list with its state intact.
  return (
    <>
      <QuietDialog
        title={t('datasetOverlay.title')}
        subtitle={t('datasetOverlay.lede')}
        width={620}
        testId="datasets"
        // Escape in the name's field only ends the naming.
        onClose={() => (renaming ? setRenaming(null) : onClose())}
        footer={
          place && (
            <QuietPrimary className="dso-new" onClick={() => setCreating(true)}>
              <Plus size={16} aria-hidden="true" />
              {t('datasetOverlay.create')}
            </QuietPrimary>
          )
        }
      >
        {error && (
          <p className="dsm-error" role="alert">
            {error}
          </p>
        )}
        {!datasets && (
          <p role="status">
            <span className="ds-spinner" aria-hidden="true" />
            <span className="ds-hidden-text">{t('common.loading')}</span>
          </p>
        )}
        {datasets && datasets.length > 0 && <ul className="dso-list">{datasets.map(row)}</ul>}
        {datasets?.length === 0 && !error && (
          <EmptyState art="inbox" title={t('datasetOverlay.none')}>
            {t('datasetOverlay.noneNote')}
          </EmptyState>
        )}
      </QuietDialog>
      {isCreating && place && (
        <DatasetCreator
          place={place}
          onClose={() => setCreating(false)}
          onCreated={() => {
            // The creator is removed at once and the list fetched afterwards; the new row appears
            // when that answer arrives.
            setCreating(false);
            void load();
          }}
        />
      )}
      {sharing && (
        <DatasetMembersModal datasetId={sharing.id} name={sharing.name} onClose={() => setSharing(null)} />
      )}
    </>
  );
}
