// A file went without a question, because a folder's rule says so.
import { Zap } from 'lucide-react';
import type { ReactNode } from 'react';
import { W3AutoNote } from '../../extensions/layers.tsx';
import type { AutoItem } from '../../view-model/thread.ts';
import { Row, type RowProps } from '../row.tsx';

/**
 * Draws a middle row that tells which folder's rule sent the file, with a button to the share
 * sheet where the host can share folders.
 */
export function AutoNote({ item: { key, r, folder }, env, live }: RowProps<AutoItem>): ReactNode {
  const { t, host, openSheet, sentRecord } = env;
  // The item's own folder goes first, and the sent record is asked only if that is null or
  // undefined. With no name from either, the general wording is shown.
  const named = folder ?? sentRecord(r.target.id)?.folder;
  return (
    <Row k={key} side="middle" live={live} testId="teammate-auto">
      <div className="tw-auto">
        <Zap size={14} aria-hidden="true" />
        <W3AutoNote targetId={r.target.id} env={env}>
          <span>
            {named ? t('teammate.thread.autoBecause', { folder: named }) : t('teammate.thread.autoBecauseAny')}
          </span>{' '}
          {host.caps.shareFolders && (
            <button type="button" className="tt-link" onClick={() => openSheet('share')}>
              {t('teammate.thread.change')}
            </button>
          )}
        </W3AutoNote>
      </div>
    </Row>
  );
}
