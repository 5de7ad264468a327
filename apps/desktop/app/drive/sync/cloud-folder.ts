// The cloud folder of a sync, as this window reaches it.
import type { CloudFolder } from '#shared/files/sync/cloud-folder.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import { digestOf } from './file-content.ts';

/**
 * The token is read once, when the folder is made, and stands as an empty string if there is none;
 * a later sign-in needs a new call.
 */
export function cloudFolder(path: string): CloudFolder {
  return {
    origin: new URL(apiBase(), location.href).origin,
    path,
    token: getAuthToken() ?? '',
    // Credentials come after the caller's init, so the session's cookie goes along whatever init
    // says.
    fetch: (address, init) => fetch(address, { ...init, credentials: 'include' }),
    wait: (ms) => new Promise((done) => setTimeout(done, ms)),
    digestOf,
    offersWhole: true,
  };
}
