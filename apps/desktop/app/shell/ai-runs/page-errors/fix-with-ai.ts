// Gives what the open page's console has reported to an AI, to mend the page.
import type { ClientErrorEntry } from '#shared/telemetry/client-errors.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { openFile } from '../../open-page/open-file.ts';
import { addAILogEntry } from '../activity-log.ts';
import { aiWorkOnFile } from '../work-on-file.ts';
import { digestOf, fixAttempts, forgetPageErrors, mayFix } from './reported-errors.ts';

/** What two fixes haven't mended, a third won't. */
const MOST_FIXES = 2;
const MOST_LINES = 20;

export async function fixPageErrorsWithAi(): Promise<void> {
  const filePath = openFile.get()?.filePath;
  if (!filePath || !mayFix()) return;
  const digest = digestOf(filePath);
  const attempts = fixAttempts.get(filePath) ?? 0;
  if (digest.length === 0 || attempts >= MOST_FIXES) return;
  fixAttempts.set(filePath, attempts + 1);
  forgetPageErrors(filePath);
  const instruction = ['The console/runtime reported:', ...digest.slice(0, MOST_LINES).map(lineOf)].join('\n');
  const source = 'auto-repair';
  addAILogEntry({
    type: 'user',
    source,
    kind: source,
    content: t('pageError.fixWithAi'),
    context: { filePath },
  });
  await aiWorkOnFile(filePath, instruction, undefined, { editMode: 'fix-issues' });
}

function lineOf({ kind, message, source, line }: ClientErrorEntry): string {
  const where = source ? ` [${source}${typeof line === 'number' ? `:${line}` : ''}]` : '';
  return `- (${kind}) ${message}${where}`;
}
