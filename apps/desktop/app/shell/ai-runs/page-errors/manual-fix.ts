// A fix of the open page's script that the person has asked for in words, watched to its end.
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { openFile } from '../../open-page/open-file.ts';
import { addAILogEntry } from '../activity-log.ts';
import { clearStatus } from '../run-status.ts';
import { isAnotherRunning } from '../run-steps.ts';
import { aiWorkOnFile } from '../work-on-file.ts';

const log = createLogger('page-errors');

/** The run reloads the page itself when it has changed it. */
export async function runManualScriptFix(instruction: string): Promise<void> {
  const filePath = openFile.get()?.filePath;
  if (!filePath || isAnotherRunning()) return;
  const waiting = showToast(t('pageError.fixing'), { kind: 'loading' });
  const end = await aiWorkOnFile(filePath, instruction, undefined, { editMode: 'fix-issues' });
  waiting.dismiss();
  // The notice says it, and once is enough.
  clearStatus();
  if (end.outcome === 'done') {
    log.info('[manual-fix] fixed');
    showToast(t('pageError.fixed'), { kind: 'success', durationMs: 5000 });
    return;
  }
  const why = end.message ?? '';
  log.warn('[manual-fix] failed', why.slice(0, 80));
  const failed = t('pageError.fixFailed');
  const source = 'auto-repair';
  addAILogEntry({ type: 'system', source, kind: source, content: why ? `${failed} (${why})` : failed });
  // Another page may be open by then, which the instruction says nothing about.
  const onClick = () => void (openFile.get()?.filePath === filePath && runManualScriptFix(instruction));
  showToast(failed, {
    kind: 'error',
    code: 'script_fix_failed',
    durationMs: 10_000,
    action: { label: t('pageError.retry'), onClick },
  });
}
