// A page whose form still sends its answers the old way can be brought up to date by Vyr. The person is asked once.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { aiCallBlocked } from '../../core/ai/ai-gate.ts';
import { store, stored } from '../../core/host/device-storage.ts';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { FORM_DECLINED_KEY } from '../../core/session/kept-of-person.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { addAILogEntry } from '../ai-runs/activity-log.ts';
import { aiRunning, aiTarget } from '../ai-runs/run-status.ts';
import { EDIT_CALL } from '../creating/panel-calls.ts';
import { mayEdit, type OpenFile } from '../open-page/open-file.ts';

const UPGRADE_REQUEST = 'migrate this folder from legacy form to new reactive runtime';
/** A form that names no capture of its own and isn't left to the browser either. */
const LEGACY_FORM = /<form(?![^<>]*\sdata-(?:lx-form|lx-quiz|veska-rune-no-capture))[\s>]/i;

const log = createLogger('migration');
const checked = new Set<string>();

export async function offerLegacyFormUpgrade(file: OpenFile): Promise<void> {
  const { filePath, fileName, content } = file;
  if (!isHtmlName(filePath) || !content || !mayEdit(file) || checked.has(filePath)) return;
  if (aiRunning.get().active || aiTarget.get().path === filePath) return;
  checked.add(filePath);
  if (stored(FORM_DECLINED_KEY + filePath) || !LEGACY_FORM.test(content) || aiCallBlocked(EDIT_CALL)) return;

  const title = t('migration.legacyFormTitle');
  const isWanted = await showConfirmOverlay(t('migration.legacyFormBody'), {
    title,
    confirmLabel: t('migration.upgradeConfirm'),
    isUnasked: true,
  });
  if (!isWanted) return store(FORM_DECLINED_KEY + filePath, '1');
  if (aiRunning.get().active) return;
  log.info('[migration] user confirmed legacy-form upgrade', fileName);
  addAILogEntry({ type: 'system', source: 'folder-edit', content: title, context: { filePath } });
  const { aiWorkOnFile } = await import('../ai-runs/work-on-file.ts');
  await aiWorkOnFile(filePath, UPGRADE_REQUEST);
}
