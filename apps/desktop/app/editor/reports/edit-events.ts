// Tells the service that a person changed an element, by lengths and signatures and never by a word of the page.
import type { ElementEditEvent } from '#shared/frame/frame-channels.ts';
import { isBrowser, isLocalContext } from '../../core/host/host.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';

export function postElementEditEvent(filePath: string | null, payload: ElementEditEvent | undefined): void {
  if (!filePath || typeof payload !== 'object' || payload === null) return;
  // What happens in the workspace on this computer stays there.
  if (isLocalContext()) return;
  if (!getAuthToken() && !isBrowser()) return;
  const { eleId, source, editKind, beforeSig, afterSig, beforeLen, afterLen } = payload;
  void fetch(`${apiBase()}/ai/element-edit-event`, {
    method: 'POST',
    credentials: 'include',
    headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
    body: JSON.stringify({ filePath, eleId, source, editKind, beforeSig, afterSig, beforeLen, afterLen }),
  }).catch(() => {});
}
