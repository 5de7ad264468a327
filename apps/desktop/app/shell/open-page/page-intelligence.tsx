// Hands the open page to what is known and proposed about it: its copy, its errors, its name, and the ways to change it.
import { type ReactNode, useCallback, useEffect, useMemo, useRef } from 'react';
import type { PageIntelChange, PageIntelItem } from '#shared/documents/intelligence/items.ts';
import { isHtmlName, isInside } from '#shared/files/drive-path.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useStore } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { usePageCheckNotice } from '../../documents/checks/check-notice.ts';
import { summarizePageIssues } from '../../documents/checks/page-issues.ts';
import { usePageVerify } from '../../documents/checks/page-verify.ts';
import { PageIntelligence } from '../../documents/intelligence/page-intelligence.tsx';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { setSourceTitle } from '../../page-copy/page-title.ts';
import { sendPageChange } from '../ai-runs/page-change.ts';
import { mayReportPage, reportPage } from '../ai-runs/page-errors/report-page.ts';
import { dismissPageErrors, pageErrorReport } from '../ai-runs/page-errors/reported-errors.ts';
import { aiRunning } from '../ai-runs/run-status.ts';
import { freeNameAt, renameTo } from '../files/rename-item.ts';
import { livePageCopy } from './changes/page-copy.ts';
import { showEditedFile } from './changes/reload-page.ts';
import { pageEdited } from './saving/autosave.ts';
import { runSave } from './saving/run-save.ts';
import { showLinkedLook } from './writing-modes.ts';

export function OpenPageIntelligence({ filePath }: { filePath: string }): ReactNode {
  // A ref, because a deck may report its place often and nothing here has to render for it.
  // `place()` below reads the latest report, or null before the first one.
  const place = useRef<{ active: number; count: number }>(null);
  useEffect(
    () =>
      onFrameReport('deck:state', (state) => {
        place.current = state;
      }),
    [],
  );
  const report = useStore(pageErrorReport);
  const isBusy = useStore(aiRunning, ({ active }) => active);
  const { verify, verifyUpdatedPath, dismissReload } = usePageVerify(filePath);
  // The reload notice goes first, then the file is shown. The callback doesn't wait for the
  // outcome, and of the possible landings only "outvoted" is told to the person.
  const reload = useCallback(() => {
    dismissReload();
    void showEditedFile(filePath).then((landing) => {
      if (landing === 'outvoted') showToast(t('pageVerify.outvoted'), { kind: 'info' });
    });
  }, [dismissReload, filePath]);
  const check = { filePath, pageVerify: { verify }, verifyUpdatedPath, reload, dismissReload };
  const { notice, onReload, onDismiss } = usePageCheckNotice(check);
  // Gives null while an AI run is active or when the report belongs to another page. The report
  // itself stays in its store, so its errors show again once the run ends, unless it has been
  // replaced or dismissed by then.
  const errors = useMemo(() => {
    if (report?.filePath !== filePath || isBusy) return null;
    const issues = summarizePageIssues(report.errors);
    // A fix is offered only if both agree: the report as a whole is healable, and the summary
    // finds issues that AI can fix.
    return { ...issues, canFix: report.healable && issues.canFixWithAi };
  }, [report, filePath, isBusy]);
  return (
    <PageIntelligence
      filePath={filePath}
      readPage={readPage}
      place={() => place.current}
      errors={errors}
      forgetErrors={dismissPageErrors}
      verify={verify}
      notice={notice}
      onReload={onReload}
      onDismissNotice={onDismiss}
      onReport={mayReportPage() ? () => reportPage(filePath) : undefined}
      onAIEdit={editWithAi}
      onRename={rename}
      onLinkedLook={showLinkedLook}
    />
  );
}

/**
 * Asks for the live copy at each call, so it follows the page that is open then. Null stands for
 * no page as well as for a copy whose source isn't there yet.
 */
function readPage(): Document | null {
  return livePageCopy()?.copy.source.current?.doc ?? null;
}

/**
 * For the two repair jobs, true means only that the work was handed on: the module is still
 * loading when the answer is given. Other jobs pass on what `sendPageChange` answers.
 */
function editWithAi(prompt: string, { job }: PageIntelItem): boolean {
  if (job === 'page-error')
    void import('../ai-runs/page-errors/fix-with-ai.ts').then((fix) => fix.fixPageErrorsWithAi());
  else if (job === 'page-check')
    void import('../ai-runs/page-errors/manual-fix.ts').then((fix) => fix.runManualScriptFix(prompt));
  else return sendPageChange(prompt);
  return true;
}

/**
 * Renames the file or folder first, then writes the title into the page that was live when the
 * rename was asked for. The answer tells about the rename alone: a title that couldn't be set
 * still gives true.
 */
async function rename(change: Extract<PageIntelChange, { kind: 'rename' }>): Promise<boolean> {
  const { path, name, title } = change;
  // The ending is taken off, so "Plan.html" becomes "Plan", both for the free name and for a title
  // that was left empty.
  const plain = name.replace(/\.html?$/i, '');
  // Another page may be open before this one has its name.
  const page = livePageCopy();
  const newPath = await renameTo(path, freeNameAt(path, plain), !isHtmlName(path));
  const doc = page?.copy.source.current?.doc;
  // The order of these tests matters: the title is touched only after the rename has succeeded and
  // a source document is at hand. From there on, the changed title has to be saved.
  if (!newPath || !page || !doc || !setSourceTitle(doc, title || plain)) return newPath !== null;
  // The page is still the live one, so the title goes the way of any other edit.
  if (page === livePageCopy()) pageEdited(page);
  else {
    // The copy was left during the rename and may still hold the old path, which has to be right
    // before the save below. With "ws/F/Old" renamed to "ws/F/New", "ws/F/Old/index.html" keeps
    // its tail "/index.html" and becomes "ws/F/New/index.html".
    if (isInside(page.filePath, path)) page.filePath = newPath + page.filePath.slice(path.length);
    // Counts the title as a new edition before the save starts, since `pageEdited` isn't called
    // for a page that is no longer live.
    page.edition++;
    void runSave(page);
  }
  return true;
}
