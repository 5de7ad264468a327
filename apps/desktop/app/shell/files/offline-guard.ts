// Changes of files need the service. What is typed in a page does not: it is kept and saved later.
import { isLocalContext } from '../../core/host/host.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone } from '../../core/words/translate.ts';

/** True refuses the change, and the person knows why. The workspace on this computer needs no connection. */
export function guardOfflineMutation(): boolean {
  if (isLocalContext() || typeof navigator === 'undefined' || navigator.onLine !== false) return false;
  showToast(translateStandalone('fileOps.offline'), { kind: 'warning', code: 'offline' });
  return true;
}
