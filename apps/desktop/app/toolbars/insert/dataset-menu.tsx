// The workspace's datasets: each leads to the page that shows its answers.
import { Database, Settings2 } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import type { DatasetSummary } from '#shared/responses/dataset-summary.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import type { Translate } from '../../core/words/translate.ts';
import { BarMenu } from '../bar/bar-menu.tsx';

/** What "openDatasetView" is sent with; null when there is no view and none can be made. */
export function datasetViewValue(dataset: DatasetSummary): string | null {
  const { id, kind, workspaceId, rawViewPageId, createdFromPageId, sourcePage } = dataset;
  // Comes before any page: booking "d" in workspace "w" gives "ensure:w:d" even when it has a raw
  // view page. Without a workspace it is treated like the other kinds.
  if (kind === 'booking' && workspaceId) return `ensure:${workspaceId}:${id}`;
  // The raw view page wins over the page that created the dataset, and the latter counts only
  // while the source page isn't marked deleted. With "p" and "c" the result is "pageId:p", with
  // "c" alone "pageId:c", and with "c" deleted null.
  const page = rawViewPageId || (sourcePage?.deleted ? '' : createdFromPageId);
  return page ? `pageId:${page}` : null;
}

export interface DatasetMenuProps {
  t: Translate;
  workspaceId: string | undefined;
  /**
   * Gets a string from datasetViewValue, never null, since rows without one are disabled.
   */
  onPick(value: string): void;
  /** Opens the list in which they are named, shared and deleted. */
  onManage?(): void;
}

/** By workspace. An answer that can't be used leaves the list as it was. */
const known = new Map<string, DatasetSummary[]>();

export function DatasetMenu({ t, workspaceId = '', onPick, onManage }: DatasetMenuProps): ReactNode {
  // A menu opened again starts with the last list read for its workspace and doesn't stand empty
  // while the new answer is on its way.
  const [datasets, setDatasets] = useState(known.get(workspaceId) ?? []);
  // Null until an answer has come, which holds back the notice for an empty list. After that it
  // chooses between "none there" and "couldn't be read".
  const [isRead, setRead] = useState<boolean | null>(null);
  useEffect(() => {
    let isHere = true;
    void readDatasets(workspaceId).then((read) => {
      // Runs before the isHere check, so an answer that arrives after the menu has closed still
      // serves the next opening.
      if (read) known.set(workspaceId, read);
      if (!isHere) return;
      // Compared by identity: an empty list from the service is another array and counts as read,
      // while NOBODY_ANSWERS doesn't.
      setRead(read !== null && read !== NOBODY_ANSWERS);
      if (read) setDatasets(read);
    });
    return () => {
      isHere = false;
    };
  }, [workspaceId]);
  return (
    <BarMenu aria-label={t('toolbar.datasets')}>
      {datasets.map((dataset) => {
        const value = datasetViewValue(dataset);
        // Undefined for a null value, which is why the title asks about null first.
        const makes = value?.startsWith('ensure:');
        return (
          <button
            key={dataset.id}
            type="button"
            role="menuitem"
            disabled={value === null}
            data-testid={`toolbar-dataset-row-${dataset.id}`}
            title={t(
              value === null
                ? 'toolbar.noDataViewForDataset'
                : makes
                  ? 'toolbar.openDataViewCreates'
                  : 'toolbar.openDataView',
            )}
            onClick={() => value !== null && onPick(value)}
          >
            <span className="eb-menu-ic" aria-hidden="true">
              <Database size={15} />
            </span>
            <span className="eb-menu-label">{dataset.name}</span>
            <small>{dataset.kind || t('toolbar.datasetKind.data')}</small>
          </button>
        );
      })}
      {!datasets.length && isRead !== null && (
        <p className="it-none">{t(isRead ? 'toolbar.noDatasets' : 'toolbar.datasetsUnread')}</p>
      )}
      {onManage && (
        <button type="button" role="menuitem" data-testid="toolbar-manage-datasets" onClick={onManage}>
          <span className="eb-menu-ic" aria-hidden="true">
            <Settings2 size={15} />
          </span>
          <span className="eb-menu-label">{t('toolbar.manageDatasets')}</span>
        </button>
      )}
    </BarMenu>
  );
}

/**
 * Must stay this one shared array and never be filled. As an array it is truthy, so unlike null it
 * replaces the rows and the remembered list with nothing.
 */
const NOBODY_ANSWERS: DatasetSummary[] = [];

/** Null for an answer that can't be used. */
async function readDatasets(workspaceId: string): Promise<DatasetSummary[] | null> {
  const query = workspaceId ? `?workspaceId=${encodeURIComponent(workspaceId)}` : '';
  try {
    const response = await fetch(apiUrl(`/datasets${query}`), {
      headers: credentialHeaders(),
      credentials: 'include',
    });
    // A refusal gives null, and the menu keeps the rows it has.
    if (!response.ok) return null;
    const list: unknown = await response.json();
    // Only the outer shape is checked; the entries are taken as they come.
    return Array.isArray(list) ? list : null;
  } catch {
    // Reached when the request itself fails or the body isn't JSON.
    return NOBODY_ANSWERS;
  }
}
