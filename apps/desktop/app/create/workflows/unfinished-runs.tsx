// The workflows that wait for the person, where they look for something to begin with.
import { ChevronRight, ListChecks } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import type { WorkflowRun } from '#shared/service/workflows.ts';
import { createLogger } from '../../core/log/logger.ts';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { listRecentRuns } from './ask-workflows.ts';
import { statusBadge, statusLabel } from './run-status.ts';
import './workflows.css';

/**
 * Asked of the service as the limit; the list is not cut again here.
 */
const MOST = 3;
const log = createLogger('workflows');

/** Nothing without one. */
export function UnfinishedRuns({ onOpen }: { onOpen(runId: string): void }): ReactNode {
  const { t } = useTranslation();
  const [runs, setRuns] = useState<readonly WorkflowRun[]>([]);
  const isOneOpen = useStore(openOverlays, (open) => open.has('workflow'));
  useEffect(() => {
    // Nothing is read while a workflow is open. When it closes, the effect runs again, so a run
    // that was finished there drops out of the list.
    if (isOneOpen) return;
    let isWanted = true;
    // A reply that is not an array counts as an empty list. A failed read is only logged, and the
    // runs already shown stay.
    listRecentRuns({ status: ['PENDING', 'RUNNING', 'PAUSED'], limit: MOST }).then(
      (found) => isWanted && setRuns(Array.isArray(found) ? found : []),
      () => log.debug('[workflows] the list could not be read'),
    );
    // A reply that comes after the component is gone, or after a workflow was opened, is dropped
    // instead of replacing the list.
    return () => {
      isWanted = false;
    };
  }, [isOneOpen]);
  // Also the case until the first reply, so no empty section flashes up.
  if (!runs.length) return null;
  return (
    <section className="wf-unfinished" aria-label={t('workflow.unfinished')}>
      <h2>{t('workflow.unfinished')}</h2>
      {runs.map(({ id, title, status }) => (
        <button key={id} type="button" onClick={() => onOpen(id)}>
          <ListChecks size={18} aria-hidden="true" />
          <span className="wf-name">{title}</span>
          <span style={statusBadge(status)}>{statusLabel(status, t)}</span>
          <ChevronRight size={16} aria-hidden="true" />
        </button>
      ))}
    </section>
  );
}
