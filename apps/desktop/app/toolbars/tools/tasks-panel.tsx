// Who has to do what, and until when, gathered from the lists of the open document.
import { type ReactNode, useEffect, useState } from 'react';
import type { TaskRow } from '#shared/documents/tool-commands.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import { onDocUi } from '../../editor/reports/frame-reports.ts';
import { pageState } from '../../editor/reports/page-state.ts';
import type { DocumentToolProps } from './document-tools.tsx';
import { ToolPanel } from './tool-panel.tsx';

/**
 * Only shows what the page gathers; nothing here changes a task. The page is asked through the
 * toolbar channel and answers with a report.
 */
export function TasksPanel({ onClose }: DocumentToolProps): ReactNode {
  const { t } = useTranslation();
  // Null until the first report, so the words for no tasks don't appear while the page is still
  // being asked.
  const [rows, setRows] = useState<readonly TaskRow[] | null>(null);
  const commands = useStore(pageState, (now) => now.commands);
  // biome-ignore lint/correctness/useExhaustiveDependencies: they come with the page.
  useEffect(() => {
    // Subscribed before the request, so the answer finds a listener. Reports without `tasks` are
    // passed over, and the returned `end` stops listening before the page is asked anew.
    const end = onDocUi(({ tasks }) => tasks && setRows(tasks));
    toEditorFrame('toolbar:action', { command: 'docTasks' });
    return end;
    // A page that is still loading is asked once it is there.
  }, [commands]);
  // Open tasks come first and done ones after, each group in the page's order. Before the first
  // report both lists are empty, so neither is drawn.
  const open = rows?.filter(({ done }) => !done) ?? [];
  const done = rows?.filter((row) => row.done) ?? [];
  return (
    <ToolPanel title={t('tools.tasks')} testId="tasks-panel" state={String(rows?.length)} onClose={onClose}>
      {rows?.length === 0 && <p className="tlp-empty">{t('tools.noTasks')}</p>}
      {[open, done].map(
        (list) =>
          list.length > 0 && (
            <ul key={String(list === done)} className="tlp-rows">
              {list.map((row) => (
                <li key={row.id} className="tlp-row" data-testid="task">
                  <p>{row.done ? <s>{row.text}</s> : row.text}</p>
                  <small>{[row.assignee, row.due, row.tab].filter(Boolean).join(' · ')}</small>
                </li>
              ))}
            </ul>
          ),
      )}
    </ToolPanel>
  );
}
