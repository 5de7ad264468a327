// For whoever reads saved files: copies them, publishes them, makes something of them. What was typed last is in them, or
// the person hears that it would be missing.
import { showToast } from '../../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { flushPendingSave } from './flush-save.ts';

/** True when all pages in the file or folder are saved. Otherwise the person has been told. */
export async function saveFirst(path: string): Promise<boolean> {
  const isSaved = await flushPendingSave({ of: path });
  if (!isSaved) showToast(t('save.wouldMissWords'), { kind: 'error', code: 'save_failed' });
  return isSaved;
}
