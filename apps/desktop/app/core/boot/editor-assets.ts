// The addresses of the scripts that editing needs, with the version that gets them past old caches.
import { DEV_RELOAD_NONCE, EDITOR_ASSET_VERSION, EDITOR_SCRIPT_HASH } from '../settings.ts';

/** The path with its version. A page that was loaded from a file finds its scripts by their plain names. */
export function bustEditorAsset(path: string, page: { protocol: string; hostname: string } = location): string {
  if (page.protocol === 'file:') return path;
  return `${path}${path.includes('?') ? '&' : '?'}v=${versionTag(page.hostname)}`;
}

/** The consoles have no editor to get ready. */
export function shouldWarmEditorAssets(): boolean {
  try {
    const path = location.pathname;
    return !(path === '/sys-admin' || path.startsWith('/sys-admin/') || path.startsWith('/internal/kelvora'));
  } catch {
    return true;
  }
}

function versionTag(hostname: string): string {
  if (isLocalhostDev(hostname)) return `dev-${DEV_RELOAD_NONCE}`;
  return EDITOR_SCRIPT_HASH ? `${EDITOR_ASSET_VERSION}-${EDITOR_SCRIPT_HASH}` : EDITOR_ASSET_VERSION;
}

/** A development server on this computer: what it serves changes without a new version. */
function isLocalhostDev(hostname: string): boolean {
  return DEV_RELOAD_NONCE !== '' && /^(?:localhost|127\.0\.0\.1|\[::1\])$/.test(hostname);
}
