// A screen that has found a gap in what people know asks for a page that practises it, in the folder that they came from.
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { aiWorkOnFolder } from '../ai-runs/work-on-folder.ts';
import { accessibleFolders } from '../files/tree/accessible-folders.ts';
import { publishOverlay } from '../sharing/publish-doors.ts';

/**
 * Comes as the detail of a window event, so nothing is certain to be filled in. The folder and the
 * prompt are required; the slug only shapes the file's name.
 */
export interface RemediationRequest {
  folderId?: string;
  promptText?: string;
  /** May have a prefix, as in "math:fractions". */
  skillSlug?: string;
}

const log = createLogger('gap-remediate');

/**
 * Problems that are found here, and a run that fails, end in a log entry and a toast instead of an
 * error for the caller.
 */
export async function remediate(request: RemediationRequest | null): Promise<void> {
  const folderId = request?.folderId?.trim() ?? '';
  const prompt = request?.promptText?.trim() ?? '';
  // The log gets the first eight characters of the id and the prompt's length, not its words.
  const about = { folder: folderId.slice(0, 8), promptLength: prompt.length };
  if (!folderId || !prompt) {
    log.warn('[gap-remediate] ignoring handoff — missing folderId/promptText', {
      hasFolder: folderId !== '',
      promptLength: prompt.length,
    });
    showToast(t('closeTheGap.remediateError'), { kind: 'error' });
    return;
  }
  // An id that isn't among the accessible folders falls back on the folder of the open publish
  // overlay. This must be read before that overlay is closed below.
  const folderPath =
    accessibleFolders().flat.find(({ id }) => id === folderId)?.path ?? publishOverlay.get()?.folderPath.trim();
  if (!folderPath) {
    log.warn('[gap-remediate] could not resolve folder path from id', about.folder);
    showToast(t('closeTheGap.folderResolveError'), { kind: 'error' });
    return;
  }

  const newFileName = remediationFileName(request?.skillSlug);
  publishOverlay.close();
  log.info('[gap-remediate] starting remediation generation', { ...about, newFileName });
  try {
    await aiWorkOnFolder(folderPath, prompt, { editMode: 'insert-page', newFileName });
  } catch (error) {
    log.error('[gap-remediate] remediation generation failed to start', String(error).slice(0, 120));
    showToast(t('closeTheGap.remediateError'), { kind: 'error' });
  }
}

/**
 * Keeps what follows the last colon: "math:fractions" gives "remediation-fractions.html". Without
 * a colon lastIndexOf answers -1, so the cut starts at 0 and the whole slug stays.
 */
export function remediationFileName(skillSlug = ''): string {
  const skill = skillSlug.slice(skillSlug.lastIndexOf(':') + 1).toLowerCase();
  // Each run of other characters becomes one hyphen, so taking a single one off either end is
  // enough. A slug with no Latin letters or digits ends up empty and gets the fallback name.
  const slug = skill
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 40);
  return `remediation-${slug || 'practice'}.html`;
}
